// riders.ts: people whom a scenario puts into its vehicles.

import type { Human } from '../body/human/human';
import type { WorldSeat } from '../cars/aboard/records';
import type { Car } from '../cars/car';
import type { CarSeat } from '../cars/specs/spec';

/** Somebody new in that seat, who never tires of it. */
export function addRider(
  car: Car,
  seat: CarSeat,
  spawn: (x: number, z: number, heading: number, y?: number) => Human,
): Human {
  const { x, z, floorY } = car.seatWorld<WorldSeat>(seat, { x: 0, y: 0, z: 0, fx: 0, fz: 1, by: null });
  const h = spawn(x, z, car.heading, floorY);
  h.sitInCar(car, seat);
  h.brain.sitFor = Number.POSITIVE_INFINITY;
  return h;
}
