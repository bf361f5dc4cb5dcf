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

const BESIDE = 2; // m that it keeps from a car as it swims round it

/** On the far side of a car its goal lies round the nearer end. False: it is at that door's side already. */
export function goRound({ p, goal }: Shark, { inv, mat, spec }: Car, door: DoorState | null): boolean {
  if (!door) return false;
  at.copy(p).applyMatrix4(inv);
  const { sg } = door.d;
  if (at.x * sg > spec.wid / 2) return false;
  const { y } = goal;
  const end = at.z < 0 ? -1 : 1;
  goal.set(sg * (spec.wid / 2 + BESIDE), 0, end * (spec.len / 2 + BESIDE)).applyMatrix4(mat);
  goal.y = y;
  return true;
}

/** The middle of the leaf as it stands, in the world. */
export function doorPoint(car: Car, { d, M }: DoorState, out: Vector3): Vector3 {
  return out.fromArray(d.box.c).applyMatrix4(M).applyMatrix4(car.mat);
}
