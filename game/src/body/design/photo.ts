// photo.ts: any picture as a photo to be taped over a designed person's face, kept in the page's storage.

import { CanvasTexture, DoubleSide, MeshStandardMaterial, SRGBColorSpace, Texture } from 'three';
import { store, stored } from '../../core/stored';
import { setYoxi } from './record';

const KEY = 'quv.yoxi.photo';
const SIZE = 256; // px
const QUALITY = 0.85;

let photo: string | null | undefined; // a data URL; undefined until the storage has been read
let material: MeshStandardMaterial | null = null;

export function getYoxiPhoto(): string | null {
  if (photo === undefined) photo = stored(KEY);
  return photo;
}

/** Takes the middle of the picture and puts it on. False when it can't be read: then all stays as it was. */
export async function importYoxiPhoto(file: Blob): Promise<boolean> {
  let picture: ImageBitmap;
  try {
    picture = await createImageBitmap(file);
  } catch {
    return false;
  }
  const canvas = cropped(picture);
  picture.close();
  photo = canvas.toDataURL('image/jpeg', QUALITY);
  material = null; // who wears the old one keeps it
  yoxiPhotoMat(canvas);
  store(KEY, photo);
  setYoxi({ mask: 1 });
  return true;
}

function cropped(picture: ImageBitmap): HTMLCanvasElement {
  const { width, height } = picture;
  const side = Math.min(width, height);
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = SIZE;
  const context = canvas.getContext('2d');
  if (!context) return canvas;
  context.fillStyle = '#fff'; // paper, where the picture is transparent
  context.fillRect(0, 0, SIZE, SIZE);
  context.drawImage(picture, (width - side) / 2, (height - side) / 2, side, side, 0, 0, SIZE, SIZE);
  return canvas;
}

export function clearYoxiPhoto(): void {
  photo = null;
  material = null;
  try {
    localStorage.removeItem(KEY);
  } catch {
    // nothing was kept
  }
  setYoxi({ mask: 0 });
}

/** Null without a photo. `canvas`: the photo itself, where it needn't be read back. */
export function yoxiPhotoMat(canvas?: HTMLCanvasElement): MeshStandardMaterial | null {
  const url = getYoxiPhoto();
  if (!url) return null;
  if (material) return material;
  const map = canvas ? new CanvasTexture(canvas) : loaded(url, takeOff);
  map.colorSpace = SRGBColorSpace;
  const paper = new MeshStandardMaterial({ map, roughness: 0.92, metalness: 0, side: DoubleSide });
  material = paper;
  return material;

  /** What is stored is no picture: whoever wears it shows the face, and nobody else puts it on. */
  function takeOff(): void {
    paper.visible = false;
    if (photo === url) photo = null;
  }
}

function loaded(url: string, onFail: () => void): Texture {
  const image = new Image();
  const texture = new Texture(image);
  image.onload = () => {
    texture.needsUpdate = true;
  };
  image.onerror = onFail;
  image.src = url;
  return texture;
}
