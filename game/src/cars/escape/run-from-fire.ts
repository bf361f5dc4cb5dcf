// run-from-fire.ts: who has got out of a burning wreck doesn't stay beside it until its tank bursts.

import type { Human } from '../../body/human/human';
import type { Car } from '../car';

const RUNS = 5; // s

/** For whoever is on their feet: somebody who lies keeps low while danger is near. */
export function runFromFire({ burn, pos }: Car, { brain }: Human): void {
  if (!burn) return;
  brain.danger.copy(pos);
  brain.dangerT = Math.max(brain.dangerT, RUNS);
}
