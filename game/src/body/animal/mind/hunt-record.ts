// hunt-record.ts: what an animal remembers of the prey or foe that it is after. Seconds of world time.

import { type AttackState, newAttack } from '../../biting/attack';
import type { Creature } from '../../creature/creature';

export interface Hunt extends AttackState {
  target: Creature | null; // prey
  scanT: number; // until it looks for prey again
  snapT: number; // until a small one may snap again
  eatT: number; // left of the meal
  growlT: number; // until the next growl
}

export const newHunt = (): Hunt => ({
  ...newAttack(),
  ...{ clawT: 0, target: null, scanT: 0, snapT: 0, eatT: 0, growlT: 2 },
});
