// fall-reflexes.ts: what a conscious person does while falling and lying.

import type { Creature } from '../creature/creature';

export interface ReflexState {
  t: number; // s since the fall began
}

/** Once per physics substep: the hands that hold on. */
export function euPreStep(_c: Creature): void {}
