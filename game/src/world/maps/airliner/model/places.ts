// places.ts: where people sit and stand aboard, and where the lamps hang.

import { Euler, type Object3D, Quaternion, Vector3 } from 'three';
import type { Point, Seat } from '../../../course';
import type { Part } from './nodes';
import type { CrewPost, LampMark, PassengerSeat, PilotSeat, Side } from './records';

const PILOTS = ['CAPT', 'FO'];
const LETTERS = 'CBADEF'; // aisle, middle and window on the left, then on the right

export const sideOf = (z: number): Side => (z < 0 ? -1 : 1);

/** Of a row in an id, from 0; -1 without a number. */
export const rowOf = (id: string): number => Number(/\d+/.exec(id)?.[0] ?? 0) - 1;

/** 0 or 1 for the captain's and the first officer's, -1 for anybody else's. */
export const pilotOf = (id: string): number => PILOTS.indexOf(id);

export const placeOf = (node: Object3D): Vector3 => node.getWorldPosition(new Vector3());

const headingOf = (node: Object3D): number =>
  new Euler().setFromQuaternion(node.getWorldQuaternion(new Quaternion()), 'YXZ').y;

function seatAt({ id, node }: Part): Seat & { id: string } {
  const { x, y, z } = placeOf(node);
  return { x, y, z, fx: 1, fz: 0, by: null, belt: true, id };
}

export const passengerSeats = (seats: readonly Part[]): PassengerSeat[] =>
  seats.filter(({ id }) => pilotOf(id) < 0).map(passengerSeat);

function passengerSeat(part: Part): PassengerSeat {
  const seat = seatAt(part);
  const [, row, letter] = /^(\d+)([A-F])$/.exec(part.id) ?? [];
  const place = row ? { row: Number(row) - 1, col: LETTERS.indexOf(letter) % 3 } : { row: -1, col: 0 };
  return { ...seat, ...place, side: sideOf(seat.z) };
}

export const pilotSeats = (seats: readonly Part[]): PilotSeat[] =>
  seats
    .filter(({ id }) => pilotOf(id) >= 0)
    .map((part) => ({ ...seatAt(part), pilot: pilotOf(part.id) }))
    .sort((a, b) => a.pilot - b.pilot);

export function crewPost({ node }: Part): CrewPost {
  const { x, z } = placeOf(node);
  return { x, z, heading: headingOf(node) };
}

export function spawnAt({ node }: Part): Point & { yaw: number } {
  const { x, y, z } = placeOf(node);
  return { x, y, z, yaw: headingOf(node) };
}

export const lampMark = ({ id, node }: Part): LampMark => ({ id, p: placeOf(node) });
