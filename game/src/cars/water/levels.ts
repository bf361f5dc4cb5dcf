// levels.ts: how high water stands in and round a cabin, in m of the car's frame at the cabin's middle. That frame leans, so
// the front of a car that sinks by its nose is deeper than its middle.

import type { Car } from '../car';

export const ASHORE = -9; // the outside level far from any pool
export const EMPTY = 0.05; // under the floor: no water at all

const LEANS = 0.3; // of the car's up axis at least: on its side no level has a place in its frame

/** `pool`: its level in the world; null ashore. */
export function findLevels(car: Car, pool: number | null): void {
  const e = car.mat.elements; // column by column
  const { bilge } = car;
  const up = Math.max(LEANS, e[5]);
  bilge.slx = -e[1] / up;
  bilge.slz = -e[9] / up;
  car.oLy = pool === null ? ASHORE : (pool - e[13] - e[9] * bilge.zc) / up;
}

/** How much higher than at the cabin's middle water stands at (x, z). */
export const rise = ({ slx, slz, zc }: Car['bilge'], x: number, z: number): number =>
  slx * x + slz * (z - zc);

/** Whether the cabin's water has a surface of its own: it fills, or stands ashore with water in it. */
export function hasSurface({ spec: { cab, car: sealed, y1 }, wLy, oLy }: Car): boolean {
  if (!cab || !sealed || wLy <= cab.floor - 0.03) return false;
  if (wLy >= y1 - 0.025 && oLy >= wLy) return false;
  return Math.abs(oLy - wLy) > 0.02;
}
