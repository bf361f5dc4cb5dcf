// sphere.ts: whether a hand or a ray comes near a handle.

import type { Vector3 } from 'three';

/** m along the ray to where it passes closest, less than r m from the centre c; -1 when it doesn't within `reach`. */
export function passes(o: Vector3, d: Vector3, reach: number, { x, y, z }: Vector3, r: number): number {
  const [dx, dy, dz] = [x - o.x, y - o.y, z - o.z];
  const t = dx * d.x + dy * d.y + dz * d.z;
  return t < 0 || t > reach + r || dx * dx + dy * dy + dz * dz - t * t >= r * r ? -1 : t;
}
