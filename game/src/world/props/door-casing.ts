// door-casing.ts: the flat trim round a doorway, on both faces of its wall.

import type { Kit } from '../kit';

const WIDE = 0.07; // m
const DEEP = 0.012; // m

/** An opening from x0 to x1 in a wall around the plane zc. With `axis` 'z' the wall runs along Z and zc is an x. */
export function doorCasing(
  k: Kit,
  x0: number,
  x1: number,
  zc: number,
  h: number,
  wallT: number,
  color = 0xf2efe8,
  axis: 'x' | 'z' = 'x',
  y0 = 0,
): void {
  const bar = (long: number, high: number, along: number, y: number, across: number): void => {
    if (axis === 'x') k.box(long, high, DEEP, color, along, y, across);
    else k.box(DEEP, high, long, color, across, y, along);
  };
  for (const s of [-1, 1]) {
    const face = zc + s * (wallT / 2 + DEEP / 2);
    for (const jamb of [x0 - WIDE / 2, x1 + WIDE / 2]) bar(WIDE, h + WIDE, jamb, y0 + (h + WIDE) / 2, face);
    bar(x1 - x0 + 2 * WIDE, WIDE, (x0 + x1) / 2, y0 + h + WIDE / 2, face);
  }
}
