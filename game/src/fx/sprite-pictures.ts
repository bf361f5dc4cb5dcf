// sprite-pictures.ts: the two shapes of particles: white pictures that carry their form as opacity. Computed once.

import { DataTexture, LinearFilter, LinearMipmapLinearFilter, RepeatWrapping } from 'three';
import { smooth } from '../core/maths';
import { once } from '../core/once';
import { randomizer } from '../core/random';

/** Billows that repeat on all sides, 0..1 about the middle. */
export const turbulence = once(() => {
  const texture = paint(128, billows(gridNoise()));
  texture.wrapS = texture.wrapT = RepeatWrapping;
  return texture;
});

/** A puff with soft, uneven edges. */
export const puff = once(() => paint(128, puffOpacity(gridNoise())));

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

const puffOpacity = (noise: (x: number, y: number) => number) => {
  const torn = billows((x, y) => noise(x / 3, y / 3));
  return (x: number, y: number) => {
    const r = Math.hypot(x + 0.5 - 64, y + 0.5 - 64) / 64;
    const soft = r < 0.5 ? 1 - 0.9 * r : Math.max(0, 1.1 * (1 - r));
    return Math.min(1, soft * (0.35 + 1.3 * smooth(1.6 * torn(x, y) - 0.3 + 0.4 * (0.5 - r))));
  };
};

const billows = (noise: (x: number, y: number) => number) => (x: number, y: number) =>
  0.55 * noise(x / 8, y / 8) + 0.3 * noise(x / 4, y / 4) + 0.15 * noise(x / 2, y / 2);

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
