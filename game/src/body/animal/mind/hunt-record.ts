// hunt-record.ts: what an animal remembers of the prey or foe that it is after. Seconds of world time.

import { FRACTION } from '../../../core/maths';
import { AttackState } from '../../biting/attack';
import type { Creature } from '../../creature/creature';

export class Hunt extends AttackState {
  override clawT = FRACTION;
  target: Creature | null = null; // prey
  scanT = FRACTION; // until it looks for prey again
  snapT = FRACTION; // until a small one may snap again
  eatT = FRACTION; // left of the meal
  growlT = 2; // until the next growl
}
