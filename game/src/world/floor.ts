// floor.ts: the height on which a map's people walk. Most floors lie at 0; a station's platform lies higher, and the
// track beside it is ground that they can only fall to.

import { WALK_UNDER } from './queries';
import type { World } from './world';

export const STEP = 0.42; // m: the highest ledge that is stepped onto without a jump
const LOWER = 0.45; // m, deeper than a step: ground beside the floor

export const walkFloor = ({ walk }: Pick<World, 'walk'>): number => walk?.y ?? 0;

/** What heights count from at a point: the walking floor, or the lower ground beside it. What stands on it doesn't count. */
export function floorAt(W: Pick<World, 'walk' | 'inHole' | 'groundAt'>, x: number, z: number): number {
  const floor = walkFloor(W);
  if (floor === 0 || W.inHole(x, z)) return floor;
  const ground = W.groundAt(x, z, floor);
  return ground < floor - LOWER ? ground : floor;
}

/** Where somebody put at a point stands. Seen from under a low ceiling: a metro car's roof is no ground. */
export function groundUnder(W: World, x: number, z: number): number {
  return W.groundAt(x, z, walkFloor(W) + WALK_UNDER);
}
