// textures.ts: an avatar's textures: those who wear one file share them.

import { type Material, type Mesh, Texture } from 'three';

/** Where an avatar's materials can hold one. */
export const TEX_SLOTS = [
  'map',
  'shadeMultiplyTexture',
  'normalMap',
  'emissiveMap',
  'matcapTexture',
  'rimMultiplyTexture',
  'shadingShiftTexture',
  'outlineWidthMultiplyTexture',
  'uvAnimationMaskTexture',
  'alphaMap',
  // Materials that aren't drawn like toys have these, too
  'roughnessMap',
  'metalnessMap',
  'aoMap',
] as const;
type Slot = (typeof TEX_SLOTS)[number];

export function textureIn(material: Material, slot: Slot): Texture | null {
  const texture: unknown = Reflect.get(material, slot);
  return texture instanceof Texture ? texture : null;
}

interface Shared {
  tex: Map<string, Texture>; // by mesh, material and slot
  refs: number; // avatars that wear them
}

const shared = new Map<string, Shared>();

/** The first copy's textures serve all that come after it. */
export function shareTextures(meshes: readonly Mesh[], key: string): void {
  const entry = shared.get(key) ?? { tex: new Map<string, Texture>(), refs: 0 };
  shared.set(key, entry);
  entry.refs++;
  for (const [m, { material }] of meshes.entries()) {
    const materials = Array.isArray(material) ? material : [material];
    for (const [i, each] of materials.entries()) {
      for (const slot of TEX_SLOTS) {
        const own = textureIn(each, slot);
        if (own) Reflect.set(each, slot, share(entry, `${m}:${i}:${slot}`, own));
      }
    }
  }
}

function share({ tex }: Shared, id: string, own: Texture): Texture {
  const known = tex.get(id);
  if (!known) {
    own.userData.quvShared = true;
    tex.set(id, own);
    return own;
  }
  if (known !== own) free(own);
  return known;
}

export function releaseTextures(key: string): void {
  const entry = shared.get(key);
  if (!entry) return;
  entry.refs--;
  if (entry.refs > 0) return;
  for (const texture of entry.tex.values()) free(texture);
  shared.delete(key);
}

/** Pictures that were decoded off the page's thread stay in memory until they are closed. */
function free(texture: Texture): void {
  texture.dispose();
  if (isBitmap(texture.image)) texture.image.close();
}

const isBitmap = (image: unknown): image is ImageBitmap =>
  typeof ImageBitmap !== 'undefined' && image instanceof ImageBitmap;

// ---- colours

/** The colour at (u, v), each part 0 to 1. The array is the sampler's own. */
export type Sampler = (u: number, v: number) => readonly [r: number, g: number, b: number];

const SIZE = 64; // px, of the copy that is read
const samplers = new WeakMap<Texture, Sampler | null>();

/** Null when its pixels can't be read. */
export function texSampler(texture: Texture): Sampler | null {
  let sampler = samplers.get(texture);
  if (sampler === undefined) {
    sampler = makeSampler(texture);
    samplers.set(texture, sampler);
  }
  return sampler;
}

function makeSampler({ image }: Texture): Sampler | null {
  const pixels = pixelsOf(image);
  if (!pixels) return null;
  const colour: [number, number, number] = [0, 0, 0];
  const texel = (at: number) => Math.min(SIZE - 1, Math.floor((at - Math.floor(at)) * SIZE));
  return (u, v) => {
    const o = 4 * (SIZE * texel(v) + texel(u));
    for (let k = 0; k < 3; k++) colour[k] = pixels[o + k] / 255;
    return colour;
  };
}

function pixelsOf(image: unknown): Uint8ClampedArray | null {
  try {
    if (!isBitmap(image) && !(image instanceof HTMLImageElement)) return null;
    const canvas = document.createElement('canvas');
    canvas.width = canvas.height = SIZE;
    const pen = canvas.getContext('2d', { willReadFrequently: true });
    pen?.drawImage(image, 0, 0, SIZE, SIZE);
    return pen?.getImageData(0, 0, SIZE, SIZE).data ?? null;
  } catch {
    return null;
  }
}
