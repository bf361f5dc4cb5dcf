// repeating.ts: places in a world that repeats along x and z.

import type { Vector3 } from 'three';

/** How far to go from v to the copy of it that lies nearest to `to`. Halfway, that is the lower one. */
export const toCopy = (v: number, to: number, period: number): number =>
  -period * Math.floor((v - to) / period + 0.5);

/** Moves p there. */
export function nearestCopy(p: Vector3, to: Readonly<{ x: number; z: number }>, period: number): Vector3 {
  p.x += toCopy(p.x, to.x, period);
  p.z += toCopy(p.z, to.z, period);
  return p;
}

/** Each point of a flat list (x, y, z, x ...) by itself. `n`: how many numbers of it count. */
export function nearestCopies(
  list: Float32Array,
  to: Readonly<{ x: number; z: number }>,
  period: number,
  n = list.length,
): void {
  for (let o = 0; o < n; o += 3) {
    list[o] += toCopy(list[o], to.x, period);
    list[o + 2] += toCopy(list[o + 2], to.z, period);
  }
}
