// floor.ts: the height on which a map's people walk. Most floors lie at 0; a station's platform lies higher, and the
// track beside it is ground that they can only fall to. Only custom maps have hills.

import type { Seat } from './course';
import { WALK_UNDER } from './queries';
import type { World } from './world';

export const STEP = 0.42; // m: the highest ledge that is stepped onto without a jump
const LOWER = 0.45; // m, deeper than a step: ground beside the floor

export const walkFloor = ({ walk }: Pick<World, 'walk'>): number => walk?.y ?? 0;

/** The same at a point: on a map with hills it is the ground there. */
export const levelAt = (W: Pick<World, 'walk' | 'hills'>, x: number, z: number): number =>
  W.hills ? W.hills.at(x, z) : walkFloor(W);

/** What heights count from at a point: the walking floor, or the lower ground beside it. What stands on it doesn't count. */
export function floorAt(
  W: Pick<World, 'walk' | 'hills' | 'inHole' | 'groundAt'>,
  x: number,
  z: number,
): number {
  if (W.hills) return W.hills.at(x, z);
  const floor = walkFloor(W);
  if (floor === 0 || W.inHole(x, z)) return floor;
  const ground = W.groundAt(x, z, floor);
  return ground < floor - LOWER ? ground : floor;
}

/**
 * Where somebody put at a point stands. Seen from `over` m above the floor, under a low ceiling: a metro car's roof is no
 * ground.
 */
export function groundUnder(W: World, x: number, z: number, over = WALK_UNDER): number {
  return W.groundAt(x, z, levelAt(W, x, z) + over);
}

const AHEAD = 0.45; // m

/** Where somebody stands who gets up from a seat: under a bed's edge lies its frame. */
export function floorBefore(W: Pick<World, 'groundAt'>, { x, y, z, fx, fz, ex, ez }: Seat): number {
  const floor = W.groundAt(x + (ex ?? AHEAD * fx), z + (ez ?? AHEAD * fz), y - 0.1);
  return Number.isFinite(floor) ? floor : 0;
}
