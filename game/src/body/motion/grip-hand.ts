// grip-hand.ts: one hand of a grip.

import type { Vector3 } from 'three';
import type { Hold } from '../ragdoll/ragdoll';
import type { Particle } from '../shape/body-def';

export interface GripHand {
  readonly i: Particle; // fingertips
  readonly a: Vector3; // anchor, m; in the mover's frame when `local`
  readonly local: boolean;
  reach: boolean; // still on its way there
  rt: number; // s
  readonly hold: Hold & Record<'t' | 'v', number[]>; // what the ragdoll gets, written anew each substep
}

/** A hand on a ledge has to get there first; one on a car is there already. */
export function gripHand(i: Particle, anchor: Vector3, local: boolean): GripHand {
  const hold = { i, t: [0, 0, 0], v: [0, 0, 0], f: 0, share: 0 };
  return { i, a: anchor.clone(), local, reach: !local, rt: 0, hold };
}
