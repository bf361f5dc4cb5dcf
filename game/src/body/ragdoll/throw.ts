// throw.ts: throws a whole body, as a machine does.

import { S } from '../../core/settings';
import type { FloorPoint, Point } from '../../world/course';
import { KICK } from './forces';
import type { Ragdoll } from './ragdoll';

const STRAIGHT: FloorPoint = { x: 0, z: 0 };

/**
 * Adds `velocity`, m/s, and for each metre that a part lies above the height `level` also `tumble`, so that the body turns
 * over as it flies.
 */
export function throwBody(
  rag: Ragdoll,
  velocity: Point,
  tumble = STRAIGHT,
  level = rag.x[3 * rag.def.ROOT + 1],
): void {
  const { x, px, def } = rag;
  const h = S.body.lightness / S.sim.physicsHz;
  // Also what rides on a bone: an impulse on it would go to both ends, which have theirs already.
  for (let o = 0; o < 3 * def.NP; o += 3) {
    const over = x[o + 1] - level;
    px[o] -= h * (velocity.x + over * tumble.x);
    px[o + 1] -= h * velocity.y;
    px[o + 2] -= h * (velocity.z + over * tumble.z);
  }
  rag.wake();
  rag._kick = KICK;
}
