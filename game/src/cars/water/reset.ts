// reset.ts: a car as dry as on its first day.

import { uniform } from '../../core/random';
import type { Car } from '../car';
import { ASHORE, EMPTY } from './levels';

/** Its battery works again, too. */
export function dry(car: Car): void {
  const { spec, bilge, game } = car;
  car.sub = car.flood = car.churn = 0;
  car.afloat = car.cabWet = car.shorted = false;
  car.wLy = spec.cab ? spec.cab.floor - EMPTY : 0;
  car.oLy = ASHORE;
  car.cabWY = Number.NEGATIVE_INFINITY;
  bilge.wet = bilge.draining = false;
  bilge.inflow = bilge.jetN = bilge.dripT = bilge.wetT = 0;
  bilge.shortAt = uniform(20, 40);
  for (const hole of bilge.holes) if (hole) hole.seenT = Number.NEGATIVE_INFINITY; // its glass is new
  if (bilge.pours) game.audio.pour(car, null, 0);
  bilge.pours = false;
}
