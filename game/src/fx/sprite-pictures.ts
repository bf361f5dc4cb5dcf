// sprite-pictures.ts: the two shapes of particles: white pictures that carry their form as opacity. Computed once.

import { DataTexture, LinearFilter, LinearMipmapLinearFilter } from 'three';
import { smooth } from '../core/maths';
import { randomizer } from '../core/random';

/** A soft blob, taller than wide, with the ragged edge of flames. */
export const tongue = once(() => paint(128, flameOpacity(gridNoise())));

export const softDisc = once(() => paint(64, discOpacity));

function once<T>(make: () => T): () => T {
  let made: T | undefined;
  return () => {
    made ??= make();
    return made;
  };
}

/** `opacity`: 0..1 at the pixel in column x and row y, row 0 at the top. */
function paint(side: number, opacity: (x: number, y: number) => number): DataTexture {
  const data = new Uint8Array(4 * side * side).fill(255);
  for (let y = 0; y < side; y++) {
    const row = side * (side - 1 - y); // textures begin at the bottom
    for (let x = 0; x < side; x++) data[4 * (row + x) + 3] = Math.round(255 * opacity(x, y));
  }
  const texture = new DataTexture(data, side, side);
  texture.magFilter = LinearFilter;
  texture.minFilter = LinearMipmapLinearFilter;
  texture.generateMipmaps = true;
  texture.needsUpdate = true;
  return texture;
}

function discOpacity(x: number, y: number): number {
  const r = Math.hypot(x + 0.5 - 32, y + 0.5 - 32) / 32;
  return r < 0.5 ? 1 - 0.9 * r : Math.max(0, 1.1 * (1 - r));
}

const flameOpacity = (noise: (x: number, y: number) => number) => (x: number, y: number) => {
  const dx = (x - 64) / 64;
  const dy = (y - 64) / 64;
  const r = Math.hypot(dx, 0.85 * dy + 0.12);
  const n = 0.6 * noise(x / 12, y / 12) + 0.4 * noise(x / 5, y / 5);
  const a = Math.max(0, 1 - r * (0.85 + 0.55 * n));
  return Math.min(1, 1.6 * a * a);
};

const GRID = 16;

/** Smoothly blended random values on a grid that repeats. */
function gridNoise(): (x: number, y: number) => number {
  const values = Float64Array.from({ length: GRID * GRID }, randomizer(3));
  const at = (x: number, y: number) => values[(y % GRID) * GRID + (x % GRID)];
  return (x, y) => {
    const [i, j] = [Math.floor(x), Math.floor(y)];
    const [u, v] = [smooth(x - i), smooth(y - j)];
    const top = at(i, j) * (1 - u) + at(i + 1, j) * u;
    const bottom = at(i, j + 1) * (1 - u) + at(i + 1, j + 1) * u;
    return top * (1 - v) + bottom * v;
  };
}
