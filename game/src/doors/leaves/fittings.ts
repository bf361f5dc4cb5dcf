// fittings.ts: what is screwed onto door leaves.

import type { KitColor } from '../../world/kit';
import { LOCK_Y } from '../kinds';
import { FACES, type Finish, type LeafKit } from './leaf-kit';

export const BRUSHED: Finish = { rough: 0.32, metal: 0.85 };

/** A lever handle on both faces, and the keyhole below it. */
export function lever(k: LeafKit, w: number, tk: number, metal: KitColor, dark: KitColor): void {
  const x = w - 0.075;
  for (const s of FACES) {
    const z = (out: number) => s * (tk / 2 + out);
    k.rod(0.028, 0.012, metal, x, LOCK_Y, z(0.006), 16);
    k.rod(0.009, 0.05, metal, x, LOCK_Y, z(0.03), 10);
    k.rbox(0.12, 0.018, 0.02, 0.007, metal, w - 0.12, LOCK_Y, z(0.055));
    k.rod(0.012, 0.008, dark, x, LOCK_Y - 0.08, z(0.004), 10);
  }
}

/** Two hinges, and the tongue of the latch. */
export function hinges(k: LeafKit, w: number, h: number, tk: number, metal: KitColor): void {
  for (const y of [0.25, h - 0.25]) {
    k.box(0.012, 0.1, 0.8 * tk, metal, -0.004, y, 0);
    k.cyl(0.008, 0.11, metal, -0.006, y, tk / 2, 0, 0, 0, 8);
  }
  k.box(0.012, 0.024, 0.016, metal, w + 0.004, LOCK_Y, 0);
}
