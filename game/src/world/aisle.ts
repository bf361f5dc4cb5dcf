// aisle.ts: the way between rows of seats, on a map where it is too narrow for the grid of nav.ts. One steps out into it
// and leaves it at the row to which one goes.

import { clamp } from '../core/maths';

/** It runs along x. */
export interface Aisle {
  readonly z: number;
  readonly x0: number; // between these stand the rows
  readonly x1: number;
}

export const IN_AISLE = 0.12; // m off its middle: from there on nobody who turns along it meets the seats
const HALF = 0.3; // m from its middle to the seats: who was pushed aside in it goes on, not back to the middle first
const SAME_ROW = 0.25; // m

/** Whether nobody needs the aisle to get from a to b, or is in it already. */
export function isBeside({ z, x0, x1 }: Aisle, ax: number, az: number, bx: number, bz: number): boolean {
  if (Math.abs(ax - bx) < SAME_ROW || Math.max(ax, bx) < x0 || Math.min(ax, bx) > x1) return true;
  return Math.abs(az - z) < IN_AISLE && Math.abs(bz - z) < IN_AISLE;
}

/** As x, z, x, z ..., ending with b itself. */
export function wayByAisle({ z, x0, x1 }: Aisle, ax: number, az: number, bx: number, bz: number): number[] {
  const way: number[] = [];
  if (Math.abs(az - z) >= HALF) way.push(clamp(ax, x0, x1), z);
  if (Math.abs(bz - z) >= HALF) way.push(clamp(bx, x0, x1), z);
  way.push(bx, bz);
  return way;
}
