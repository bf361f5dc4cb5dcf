// openings.ts: gives what the model has of openings, bins and seats the state that it needs in flight.

import { Vector3 } from 'three';
import type { Aisle } from '../world/aisle';
import type { BoxSpec } from '../world/course';
import type {
  BinRecord,
  DoorRecord,
  PassengerSeat,
  PilotSeat,
  WindowRecord,
  WindshieldRecord,
} from '../world/maps/airliner/model/records';
import { AB } from '../world/maps/airliner/outline';
import type { Bin, Box0, OpeningState, Post } from './records';

const UP_AISLE = 0.36; // m before a seat, where people stand who are about to sit down
const BACK = 0.34; // m behind its seat that a seat's back ends
const BACK_TOP = 1.09; // m
const LEAN = 0.13; // rad

export function opening<R extends WindowRecord | WindshieldRecord | DoorRecord>(record: R): R & OpeningState {
  const { ax, sgn, inner, cu, cy, boxRef } = record;
  const alongX = ax === 'x';
  return Object.assign(record, {
    ...blocked(boxRef),
    n: alongX ? new Vector3(sgn, 0, 0) : new Vector3(0, 0, sgn),
    pc: alongX ? new Vector3(inner, cy, cu) : new Vector3(cu, cy, inner),
    layers: 3,
    hits: 0,
    broken: false,
    crackIdx: [],
  });
}

export function bin(record: BinRecord): Bin {
  return Object.assign(record, { ...blocked(record.boxRef), solid: true, vel: 0, hp: 3, bent: 0, bags: [] });
}

/** The world has numbered its boxes by now. */
function blocked({ index, min, max }: BoxSpec): { bi: number; box0: Box0 } {
  return { bi: index, box0: [...min, ...max] };
}

/** By way of the aisle, and with the seat in front to brace against. */
export function seatPassenger(seat: PassengerSeat, _i: number, all: readonly PassengerSeat[]): PassengerSeat {
  const ahead = all.find(({ x, z }) => Math.abs(z - seat.z) < 0.05 && x - seat.x >= 0.5 && x - seat.x <= 1.1);
  return Object.assign(seat, {
    via: { x: seat.x + UP_AISLE, z: 0 },
    snapLate: true,
    lean: LEAN,
    brace: ahead ? { d: ahead.x - seat.x - BACK, top: BACK_TOP } : null,
  });
}

/** The only way along the cabin, from behind the last row to before the first. */
export function aisleBetween(seats: readonly PassengerSeat[]): Aisle {
  const rows = seats.map(({ x }) => x);
  return { z: 0, x0: Math.min(...rows) - BACK, x1: Math.max(...rows) + UP_AISLE };
}

const cockpitEntry = () => ({ x: AB.X1 + 0.8, z: 0 });

export function seatPilot(seat: PilotSeat): PilotSeat {
  const out = { x: seat.x - 0.5, z: 0.15 * seat.z }; // behind and between the two
  return Object.assign(seat, { snap: 1, lean: LEAN, via: cockpitEntry(), eye: 0.95, fly: true, out });
}

export function standingPost({ x, z, pilot }: PilotSeat): Post {
  const place = { x: x - 0.35, y: 0, z: 0.2 * z, fx: 1, fz: 0, by: null };
  return { ...place, stand: true, snap: 0.45, pilot, via: cockpitEntry() };
}
