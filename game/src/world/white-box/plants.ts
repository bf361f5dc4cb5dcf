// plants.ts: pot plants indoors and trees seen through windows.

import type { Kit } from '../kit';
import type { World } from '../world';
import { PALE } from './palette';

const LEAVES = 5;

/** Stands at the height y0; the pot stops people, stem and leaves don't. */
export function plant(W: World, k: Kit, x: number, z: number, h = 1.1, y0 = 0): void {
  W._box(x, y0 + 0.2, z, 0.4, 0.4, 0.4, PALE.pot);
  for (let i = 0; i < LEAVES; i++) {
    const [r, out, up] = i === 0 ? [0.25, 0, 0.95] : [0.2, 0.14, 0.7];
    const a = 1.3 * i;
    const color = i % 2 === 0 ? PALE.leaf : PALE.green;
    k.sphere(r, color, x + out * Math.cos(a), y0 + 0.4 + up * h, z + out * Math.sin(a), 10);
  }
  k.cyl(0.02, 0.6 * h, 0x6b5a3e, x, y0 + 0.4 + 0.3 * h, z);
}

export function tree(k: Kit, x: number, z: number): void {
  k.cyl(0.12, 2.4, 0x7a6448, x, 1.2, z);
  k.sphere(1.1, PALE.green, x, 3, z, 12);
  k.sphere(0.8, PALE.leaf, x + 0.5, 3.5, z + 0.3, 10);
}
