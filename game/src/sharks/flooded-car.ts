// flooded-car.ts: cars that stand in the sea, and the door between a shark and who is in one.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { groundTo } from '../body/creature/points';
import type { Car } from '../cars/car';
import type { DoorState } from '../cars/doors/door-state';
import type { Shark } from './shark';

const at = new Vector3();

export function wetCar(s: Shark, c: Creature): Car | null {
  const car = c.ride?.car ?? c.inCab;
  if (!car) return null;
  const { x, y, z } = car.pos;
  return s.game.world.inHole(x, z) && y + car.spec.y0 < s.sea ? car : null;
}

export function preyDoor(car: Car, c: Creature): DoorState | null {
  if (c.ride) return car._exitDoor(c.ride.sl);
  let nearest: DoorState | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const door of car.doorSt) {
    doorPoint(car, door, at);
    const away = groundTo(c, at.x, at.z);
    if (away >= least) continue;
    least = away;
    nearest = door;
  }
  return nearest;
}

/** The middle of the leaf as it stands, in the world. */
export function doorPoint(car: Car, { d, M }: DoorState, out: Vector3): Vector3 {
  return out.fromArray(d.box.c).applyMatrix4(M).applyMatrix4(car.mat);
}
