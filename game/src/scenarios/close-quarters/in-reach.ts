// in-reach.ts: from where the player's hands get at a piece of evidence.

import { Vector3 } from 'three';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import type { FloorPoint } from '../../world/course';

export const REACH = 1.9; // m from the eye

const eye = new Vector3();
const way = new Vector3();
const normal = new Vector3();

/** No wall, shut door or pane between, at the height of the eyes: furniture is lower, and windows are open there. */
export function isInRoom({ world, doors }: Game, from: FloorPoint, to: FloorPoint): boolean {
  eye.set(from.x, S.player.eyeHeight, from.z);
  const far = way.set(to.x - from.x, 0, to.z - from.z).length();
  way.divideScalar(far || 1);
  const wall = world.raycast(eye.x, eye.y, eye.z, way.x, 0, way.z, far, normal);
  return wall >= far && !doors?.raycast(eye, way, far);
}
