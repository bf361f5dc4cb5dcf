// seats.ts: everybody goes back to a seat once it is calm.

import type { Human } from '../../body/human/human';
import type { Seat } from '../../world/course';
import type { Airbus } from '../airliner';

export function homes(_a: Airbus, _dt: number): void {}

export function atPost(_a: Airbus, _h: Human): boolean {
  return false;
}

export function seatFree(_s: Seat, _c: Human): boolean {
  return false;
}

export function freeSeat(
  _a: Airbus,
  _c: Human,
  _x: number,
  _z: number,
  _r: number,
  _pilot: boolean,
): Seat | null {
  return null;
}
