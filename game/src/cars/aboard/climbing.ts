// climbing.ts: who has come round on the floor of a small cabin climbs out of an open door, or back onto a seat.

import { Vector3 } from 'three';
import { rootOf } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import type { Car } from '../car';
import { nearest } from './doors';
import { layOutside } from './exits';
import { isOpen } from './gaps';
import { isFree } from './seats';

const l = new Vector3();

/** True when `aboard[k]` is no longer there. */
export function climbOut(car: Car, c: Human, k: number): boolean {
  const { z } = rootOf(c, l).applyMatrix4(car.inv);
  const doors = car.doorSt.filter((st) => isOpen(car, st));
  const door = nearest(doors, ({ d }) => Math.abs((d.gap[0] + d.gap[1]) / 2 - z));
  if (door) {
    car._unboard(k);
    layOutside(car, c, door);
    return true;
  }
  const seats = car.seats.filter((sl) => !sl.driver && isFree(car, sl));
  const seat = nearest(seats, (sl) => Math.abs(sl.z - z));
  if (!seat) return false;
  car._unboard(k);
  c.sitInCar(car, seat);
  return true;
}
