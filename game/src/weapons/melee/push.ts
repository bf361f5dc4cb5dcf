// push.ts: how a blow pushes a body, so that a light joint doesn't fly off alone.

import type { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Particle } from '../../body/shape/body-def';
import { S } from '../../core/settings';

const FASTEST = 15; // m/s that the push alone gives a particle: a fingertip would fly off at 267

/** J N s along the unit vector `way`, and a little upward. What the particle can't take up goes to the rest of its piece. */
export function pushPart({ rag, def }: Creature, part: Particle, way: Vector3, J: number): void {
  const h = 1 / S.sim.physicsHz;
  const piece = pieceOf(rag, part);
  const mass = piece.reduce((sum, i) => sum + def.MASS[i], 0);
  if (rag.detached[part] !== 0) {
    knockAway(rag, piece, part, way, J / (mass + J / STRIKES));
    return;
  }
  const own = Math.min(J, FASTEST * def.MASS[part]);
  rag.impulse(part, own * way.x, own * (way.y + 0.1), own * way.z, h);
  rag.wake();
  for (const i of piece) {
    const share = ((J - own) * def.MASS[i]) / mass;
    rag.impulse(i, share * way.x, share * (way.y + 0.1), share * way.z, h);
  }
}

const STRIKES = 6; // m/s that a fist, a foot or a bat gives a light thing
const TURNS = 2; // x as fast goes what is struck of it: it tumbles
const HOP = 0.2; // of the speed

/** A severed piece skids off. Blows come from above, mostly: pressed into the floor, it would shoot up as high as a house. */
function knockAway(
  rag: Creature['rag'],
  piece: readonly Particle[],
  part: Particle,
  way: Vector3,
  speed: number,
): void {
  for (const i of piece) {
    const J = (i === part ? TURNS : 1) * speed * rag.def.MASS[i];
    rag.impulse(i, J * way.x, J * HOP, J * way.z, 1 / S.sim.physicsHz);
  }
}

/** Everything free that still hangs together with the particle. */
export function pieceOf({ detached, attached }: Creature['rag'], part: Particle): Particle[] {
  const piece: Particle[] = [];
  for (let i = 0; i < detached.length; i++) {
    if (detached[i] === detached[part] && !attached[i]) piece.push(i);
  }
  return piece;
}
