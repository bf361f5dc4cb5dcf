// footprint.ts: the ground that a vehicle takes up, for whoever walks round it.

import type { Car } from '../../cars/car';
import { FRACTION } from '../../core/maths';

/** A rectangle that turns with the vehicle's heading. */
export interface Footprint {
  x: number; // its middle, in the world
  z: number;
  hw: number; // m, half its width
  hl: number; // m, half its length
}

/** Shared by all vehicles: use it at once. */
const print: Footprint = { x: FRACTION, z: FRACTION, hw: FRACTION, hl: FRACTION };

/** On its side or roof a vehicle lies beside the point that it stood on, and is as wide as it was high. */
export function footprint(car: Car): Footprint {
  const { wid, len, y1 } = car.spec;
  if (car.tumble) return shadow(car, 0, y1, -len / 2, len / 2);
  print.x = car.pos.x;
  print.z = car.pos.z;
  print.hw = wid / 2;
  print.hl = len / 2;
  return print;
}

/** Whether somebody at that height is above it: on a bridge, or on the quay beside a sunken one. */
export const isBelow = ({ pos, spec, tumble }: Car, y: number): boolean =>
  y > pos.y + (tumble ? spec.len : spec.y1);

/** With the doors that stand open beside it. */
export function openPrint(car: Car): Footprint {
  const around = footprint(car);
  const { doorSt, heading, pos, tumble } = car;
  if (tumble) return around;
  const c = Math.cos(heading);
  const s = Math.sin(heading);
  const body = around.hw;
  let left = body;
  let right = body;
  for (let n = 0; n < doorSt.length; n++) {
    const { d, mv, off } = doorSt[n];
    if (!mv.active || off || d.gull) continue;
    const x = (mv.pos.x - pos.x) * c - (mv.pos.z - pos.z) * s; // of the leaf's middle: its edge is twice as far out
    if (x > 0) left = Math.max(left, 2 * x - body);
    else right = Math.max(right, -2 * x - body);
  }
  const aside = (left - right) / 2;
  around.hw = (left + right) / 2;
  around.x += aside * c;
  around.z -= aside * s;
  return around;
}

/** Of a car that rolled over, up to its bonnet: on its side there is room to stand before its windscreen. */
export function bodyPrint(car: Car): Footprint {
  const { len, y1, hoodY = y1 } = car.spec;
  return car.tumble ? shadow(car, 0, hoodY, -len / 2, len / 2) : footprint(car);
}

/** Of what is higher than that; null where `bodyPrint` is all of it. */
export function cabinPrint(car: Car): Footprint | null {
  const { cabin, y1, hoodY = y1 } = car.spec;
  return car.tumble && cabin ? shadow(car, hoodY, y1, cabin[0], cabin[1]) : null;
}

/** What a box as wide as the car, between two heights and two places along it, covers seen from above. */
function shadow({ spec, pos, mat, heading }: Car, y0: number, y1: number, z0: number, z1: number): Footprint {
  const { elements: e } = mat;
  const s = Math.sin(heading);
  const c = Math.cos(heading);
  const hx = spec.wid / 2;
  const hy = (y1 - y0) / 2;
  const hz = (z1 - z0) / 2;
  const up = (y0 + y1) / 2;
  const ahead = (z0 + z1) / 2;
  print.x = pos.x + up * e[4] + ahead * e[8];
  print.z = pos.z + up * e[6] + ahead * e[10];
  print.hw =
    hx * Math.abs(e[0] * c - e[2] * s) +
    hy * Math.abs(e[4] * c - e[6] * s) +
    hz * Math.abs(e[8] * c - e[10] * s);
  print.hl =
    hx * Math.abs(e[0] * s + e[2] * c) +
    hy * Math.abs(e[4] * s + e[6] * c) +
    hz * Math.abs(e[8] * s + e[10] * c);
  return print;
}
