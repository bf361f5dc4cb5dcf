// take-over.ts: somebody else gets a person out of a car.

import type { Human } from '../../body/human/human';
import type { Car } from '../car';
import { release } from './bus-jobs';
import { endEscape } from './enrol';

/** Nobody fights their own way out once they are taken hold of. */
export function takeOver(car: Car, c: Human): void {
  release(c);
  endEscape(car, c);
  const k = car.riders.findIndex((rider) => rider.c === c);
  if (k >= 0) car._unseat(k);
  c.onBus = null;
}
