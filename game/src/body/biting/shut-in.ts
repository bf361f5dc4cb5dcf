// shut-in.ts: who sits in a car is safe from those outside for as long as its doors are shut.

import { Vector3 } from 'three';
import type { Creature } from '../creature/creature';
import { chestOf } from '../creature/points';

const from = new Vector3();
const way = new Vector3();

/** Whether the doors of a car keep `c` from somebody. Who is in the same one is kept from nobody. */
export function isShutIn(v: Creature, c: Creature): boolean {
  const { rideCar } = v.rag;
  const car = rideCar && rideCar !== c.rag.rideCar ? v.game.cars.find((each) => each === rideCar) : null;
  if (!car || car.doorSt.length === 0) return false;
  if (!car.doorSt.some((door) => car.doorIsOpen(door))) return true;
  chestOf(c, from);
  chestOf(v, way).sub(from);
  const d = way.length() || 1;
  return car.game.rayVehicles?.([car], from, way.divideScalar(d), d - 0.1) !== null;
}
