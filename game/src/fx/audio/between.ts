// between.ts: what lies between a sound and the ear: a wall, or the surface of the water.

import { Vector3 } from 'three';
import type { Audio } from './audio';
import type { Spot } from './chain';

const NEAR = 1.5; // m, closer than this no wall fits between
const FAR = 120; // m

const normal = new Vector3();

export const distanceTo = ({ lis }: Audio, { x, y, z }: Spot): number =>
  Math.sqrt((x - lis.x) ** 2 + (y - lis.y) ** 2 + (z - lis.z) ** 2);

/** `d` m lie between the listener and `pos`. A wall that the source itself touches doesn't count. */
export function behindWall({ world, lis }: Audio, { x, y, z }: Spot, d: number): boolean {
  if (!world || d <= NEAR || d >= FAR) return false;
  const k = 1 / d;
  const hit = world.raycast(
    lis.x,
    lis.y,
    lis.z,
    (x - lis.x) * k,
    (y - lis.y) * k,
    (z - lis.z) * k,
    d - 0.3,
    normal,
  );
  return hit < d - 0.35;
}

/** One of the two is under water, the other in the air. */
export function acrossSurface({ world, lis }: Audio, { x, y, z }: Spot): boolean {
  return world !== null && world.waterDepth(x, y, z) > 0 !== lis.under;
}
