// shelter.ts: what stands between an explosion and those whom it would reach.

import { Vector3 } from 'three';
import type { Game } from '../../game';
import { machineBefore } from '../../world/in-flight';
import { wallBefore } from '../../world/sight';

/** x the pressure that comes round a wall, a machine or a door. */
export const SHIELDED = 0.15;

const NEAR = 0.3; // m: the target itself

const way = new Vector3();

/** Whether a wall, a machine or a door hides a point d m away. Glass is no shelter. */
export function isShielded({ world, doors }: Game, centre: Vector3, target: Vector3, d: number): boolean {
  const reach = d - NEAR;
  if (reach <= 0) return false;
  way.copy(target).sub(centre).divideScalar(d);
  if (wallBefore(world, centre, way, reach) || machineBefore(world, centre, way, reach)) return true;
  return doors?.occludes(centre, way, reach) ?? false;
}
