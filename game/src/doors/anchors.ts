// anchors.ts: where a panel is held, as bits of its cells.

import { HINGE_ZONE, LOCK_Y } from './kinds';

export const LOWER = 1; // hinge
export const UPPER = 2;
export const LOCK = 4;
export const FRAME_HELD = 8;

export const HINGE_AT = 0.25; // m from the leaf's bottom and top

/** What holds a leaf of w by h m at that point; hits there wear it. */
export function leafZone({ w, h }: { w: number; h: number }, u: number, v: number): number {
  if (u < HINGE_ZONE && Math.abs(v - HINGE_AT) < 0.2) return LOWER;
  if (u < HINGE_ZONE && Math.abs(v - (h - HINGE_AT)) < 0.2) return UPPER;
  if (u > w - 0.2 && Math.abs(v - LOCK_Y) < 0.17) return LOCK;
  return 0;
}
