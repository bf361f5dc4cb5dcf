// sight.ts: whether a straight look through the static world is free.

import { Vector3 } from 'three';
import type { World } from './world';

const normal = new Vector3();

/** Whether a wall stands within the first `d` m along the unit vector `way`. Windows don't count, nor do doors and cars. */
export function wallBefore(
  world: World,
  from: Readonly<Vector3>,
  way: Readonly<Vector3>,
  d: number,
): boolean {
  return world.look(from.x, from.y, from.z, way.x, way.y, way.z, d, normal) < d;
}
