// same-chances.ts: chance begins anew, as it always began.

import { randomizer } from '../../game/src/core/random';
import { state as ofBlood } from '../../game/src/fx/blood/chances';

const began = ofBlood.slice();

export function sameChances(): void {
  Math.random = randomizer(2147);
  ofBlood.set(began);
}
