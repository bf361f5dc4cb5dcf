// step-parts.ts: what a car's substep begins with, however it moves.

import type { Car } from '../car';

/** What riders and the drawing compare the new pose with. */
export function beginStep(car: Car): void {
  car.prevPos.copy(car.pos);
  car.prevHeading = car.heading;
  car._steer0 = car.steer;
  car._m0.copy(car.mat);
  for (const wheel of car.sp) wheel.was = wheel.rel;
  car.vel(car._vPre);
}

/** Until then no contact does damage again. */
export function coolDown(car: Car, h: number): void {
  if (car._hitCD > 0) car._hitCD -= h;
}

/** Whether a wheel stood on something after the last substep. */
export function touches({ sp }: Car): boolean {
  return sp[0].ground || sp[1].ground || sp[2].ground || sp[3].ground;
}

/** It is parked no more: let go in the air, it falls at once. */
export function liftWheels(car: Car): void {
  car._lifts.fill(0);
  car._still = 0;
  for (const wheel of car.sp) wheel.ground = false;
}
