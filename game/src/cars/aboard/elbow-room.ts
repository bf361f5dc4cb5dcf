// elbow-room.ts: whether somebody else is where a person is to be put.

import type { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { flat } from '../../core/maths';
import type { Game } from '../../game';

const APART = 0.45; // m between two bodies
const ABOVE = 1.5; // m between their roots, from which one is over the other

/** `at`: in the world. */
export function spotTaken({ creatures }: Game, c: Creature, at: Vector3): boolean {
  for (const { rag, def } of creatures) {
    const o = 3 * def.ROOT;
    if (rag === c.rag || Math.abs(rag.x[o + 1] - at.y) > ABOVE) continue;
    if (flat(rag.x[o] - at.x, rag.x[o + 2] - at.z) < APART) return true;
  }
  return false;
}
