// drawn-texture.ts: signs, labels and screens are textures that the game draws itself.

import { CanvasTexture, SRGBColorSpace } from 'three';

export type Pen = CanvasRenderingContext2D;

/**
 * A canvas to draw on, or null without a page. It stays in plain memory: from the graphics card its pixels would first
 * have to come back at every upload, and a driver that draws with the processor compiles 0.35 s for the first stroke.
 */
export function blankCanvas(width: number, height: number): Pen | null {
  if (typeof document === 'undefined') return null;
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(width);
  canvas.height = Math.round(height);
  return canvas.getContext('2d', { willReadFrequently: true });
}

/** What `draw` draws, in px. Null without a page. */
export function drawnTexture(
  width: number,
  height: number,
  draw: (pen: Pen) => void,
  anisotropy = 4,
): CanvasTexture | null {
  const pen = blankCanvas(width, height);
  if (!pen) return null;
  draw(pen);
  return textureOf(pen, anisotropy);
}

export function textureOf({ canvas }: Pen, anisotropy = 4): CanvasTexture {
  const texture = new CanvasTexture(canvas);
  texture.colorSpace = SRGBColorSpace;
  texture.anisotropy = anisotropy;
  return texture;
}
