// doors.ts: by which door somebody leaves a car, and where one stands outside it.

import type { Vector3 } from 'three';
import type { Car } from '../car';
import type { DoorState } from '../doors/door-state';
import type { SeatSlot } from '../specs/spec';
import { isOpen } from './gaps';

export const REAR = -0.3; // m along the car: seats and doors behind it are rear ones
const MIDDLE = 0.15; // m, of the middle seat

/** From that seat. People cross to another door only when each of their own is jammed. */
export function exitDoor(car: Car, sl: SeatSlot): DoorState | null {
  const { doorSt, spec } = car;
  const open = (st: DoorState) => isOpen(car, st);
  if (spec.bus) return nearest(doorSt.filter(open), (st) => Math.abs(st.d.zc - sl.z));
  const free = (st: DoorState) => !car.doorJammed(st);
  const own = seatDoors(car, sl.x, sl.z, false);
  return own.find(open) ?? own.find(free) ?? doorSt.find(open) ?? doorSt.find(free) ?? own[0] ?? null;
}

/** The first of those that cost least. */
export function nearest<T>(list: readonly T[], cost: (item: T) => number): T | null {
  let best: T | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const item of list) {
    const c = cost(item);
    if (c >= least) continue;
    least = c;
    best = item;
  }
  return best;
}

/** Best first. `desperate`: also those across the car. */
export function seatDoors(car: Car, x: number, z: number, desperate: boolean): DoorState[] {
  const doors = car.doorSt.filter(({ d }) => d.bus === undefined);
  const side = Math.abs(x) < MIDDLE ? 0 : Math.sign(x);
  const beside = ({ d }: DoorState) => side === 0 || d.sg === side;
  const rear = z < REAR;
  const own = doors.filter((st) => st.d.zc < REAR === rear && beside(st));
  if (own.length === 0) own.push(...doors.filter(beside));
  if (desperate && rear && side !== 0) {
    own.push(...doors.filter((st) => st.d.zc < REAR && !beside(st)));
  }
  if (side === 0) own.sort((a, b) => Number(isAjar(b)) - Number(isAjar(a)) || away(a, z) - away(b, z));
  return own;
}

const isAjar = ({ off, latched, a }: DoorState): boolean => off !== null || (!latched && a > 0.5);
const away = ({ d }: DoorState, z: number): number => Math.abs(d.zc - z);

/** In the car's frame: never within the reach of a leaf. */
export function outsideSpot({ spec }: Car, { d }: DoorState, out: Vector3): Vector3 {
  const half = spec.wid / 2;
  const middle = (d.gap[0] + d.gap[1]) / 2;
  if (d.bus !== undefined) return out.set(d.sg * (half + 0.6), 0, middle);
  if (d.gull) return out.set(d.sg * (half + 0.45), 0, middle);
  // Between the open front door and the body; behind the tail of an open rear one
  return d.zc < REAR ? out.set(d.sg * (half + 0.7), 0, -0.98) : out.set(d.sg * (half + 0.53), 0, 0.05);
}
