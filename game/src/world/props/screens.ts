// screens.ts: panels that glow with a picture. Screens with the same picture and size share one texture.

import { Mesh, MeshStandardMaterial, PlaneGeometry, type Texture } from 'three';
import { blankCanvas, textureOf } from '../../core/drawn-texture';

export const SCREEN_URL = 'models/texture/laptop_screen.png';

/** Upright and facing +Z until its owner turns it. `px`: width of the texture. */
export function screen(
  wide: number,
  high: number,
  px: number,
  url: string,
): Mesh<PlaneGeometry, MeshStandardMaterial> {
  const map = screenTex(url, wide / high, px);
  const look = { color: 0x0a0a0a, roughness: 0.18, metalness: 0, emissive: 0xffffff, emissiveIntensity: 0.9 };
  const panel = new Mesh(
    new PlaneGeometry(wide, high),
    new MeshStandardMaterial({ ...look, map, emissiveMap: map }),
  );
  panel.material.userData.progKey = '-screen'; // keeps the step that blood adds here off other things
  panel.receiveShadow = true;
  return panel;
}

const _screens = new Map<string, Texture>();

/** Black until its picture is there, and for good when there is none. Without a page there is no texture. */
function screenTex(url: string, aspect: number, px: number): Texture | null {
  const key = `${url} ${aspect.toFixed(2)} ${px}`;
  const known = _screens.get(key);
  if (known) return known;
  const pen = blankCanvas(px, px / aspect);
  if (!pen) return null;
  const { canvas } = pen;
  pen.fillRect(0, 0, canvas.width, canvas.height);
  const texture = textureOf(pen);
  _screens.set(key, texture);
  const picture = new Image();
  picture.onload = () => {
    const { width, height } = picture;
    const w = Math.min(width, height * aspect);
    const h = Math.min(height, width / aspect);
    pen.drawImage(picture, (width - w) / 2, (height - h) / 2, w, h, 0, 0, canvas.width, canvas.height);
    texture.needsUpdate = true;
  };
  picture.src = url;
  return texture;
}
