// paint.ts: the colours of the crane, and the bars of which most of it is made.

import type { Kit, KitColor } from '../../world/kit';

export const YELLOW = 0xd8b23a;
export const WHITE = 0xd9d6cf;
export const GREY = 0x8e9396;
export const DARK = 0x3b3e42;
export const STEEL = 0x6f7880;

export type Corner = readonly [x: number, y: number, z: number];

/** A square bar between two points. */
export function strut(k: Kit, a: Corner, b: Corner, thick: number, color: KitColor = YELLOW): void {
  k.seg(...a, ...b, thick, color);
}
