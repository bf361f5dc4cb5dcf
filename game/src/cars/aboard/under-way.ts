// under-way.ts: when nobody gets out of a vehicle.

import { flat } from '../../core/maths';
import type { Car } from '../car';
import { isCarried } from '../driving/pulls';
import { altitude } from '../rocket-kit/flight';

const STANDS = 2.5; // m/s
const STEP = 0.5; // m down from a car that has been set on the ground, but is still held

/** It hangs from the crane, flies, falls or drives. */
export const moves = (car: Car): boolean =>
  flat(flat(car.speed, car.vy), flat(car.slide.x, car.slide.y)) > STANDS ||
  (isCarried(car) && altitude(car, car.game.world) > STEP);

/** The same, unless it burns: then they jump. */
export const isUnderWay = (car: Car): boolean => !car.burn && moves(car);
