// iron-weight.ts: an iron ball on a short chain that is locked on a body part, and what they measure.

import type { Mesh } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Particle } from '../body/shape/body-def';

export const LINKS = 8;
export const LINK = 0.06; // m between neighbours, from the body part to the ball's middle
export const BALL_R = 0.09; // m
export const LINK_R = 0.012; // m
const BALL_M = 25; // kg
const LINK_M = 0.18; // kg

export const radiusOf = (k: number): number => (k === LINKS ? BALL_R : LINK_R);
export const invMassOf = (k: number): number => (k === LINKS ? 1 / BALL_M : 1 / LINK_M);

export class IronWeight {
  /** Points 0 to 7 are the links, 8 is the ball. m */
  readonly p = new Float64Array(3 * (LINKS + 1));
  readonly pp = new Float64Array(3 * (LINKS + 1)); // one substep earlier
  readonly p0 = new Float64Array(3 * (LINKS + 1)); // at the start of the substep
  readonly at = new Float64Array(3); // the body part, when the chain last moved
  readonly nb: Particle | -1; // the limb goes on there

  constructor(
    readonly c: Creature,
    readonly i: Particle,
    readonly cuff: Mesh,
    readonly ball: Mesh,
  ) {
    const limb = c.def.PICK_CAPSULES.find(([a, b]) => a !== b && (a === i || b === i));
    this.nb = limb ? limb[limb[0] === i ? 1 : 0] : -1;
  }
}

/** Remembers where the body part is. */
export function keepPlace({ at, c, i }: IronWeight): void {
  for (let axis = 0; axis < 3; axis++) at[axis] = c.rag.x[3 * i + axis];
}
