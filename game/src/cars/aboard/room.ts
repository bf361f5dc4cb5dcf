// room.ts: the box of a cabin, and what becomes of a body that runs against it.

import { Vector3 } from 'three';
import type { Ragdoll } from '../../body/ragdoll/ragdoll';
import type { Car } from '../car';
import { REAR_WINDOW } from '../escape/openings';
import type { CarSpec } from '../specs/spec';
import { hullHalf } from '../water/hull';

/** Where the centre of a sphere may be, in the car's frame. */
export interface Room {
  x: number; // to either side
  y0: number;
  y1: number;
  z0: number;
  z1: number;
}

const LINING = 0.06; // m of roof
const FOOTWELL = 0.45; // m under the dashboard

/** A point of the car's frame: whether it is in there, or in the walls. */
export function isInCabin({ spec: { cab, y1 } }: Car, { x, y, z }: Vector3): boolean {
  if (!cab || y < cab.floor - 0.1 || y > y1) return false;
  return Math.abs(x) < cab.hw + 0.1 && z > cab.z0 - 0.1 && z < cab.z1 + FOOTWELL + 0.1;
}

function roomFor({ spec, roofCrush }: Car, r: number, out: Room): void {
  const { cab, y1, car } = spec;
  if (!cab) return;
  out.x = cab.hw - r;
  out.y0 = cab.floor + r;
  out.y1 = y1 - LINING - roofCrush - r;
  out.z0 = cab.z0 + r;
  out.z1 = cab.z1 - r + (car ? FOOTWELL : 0);
}

/** The same at the point `l`: over the doors and the dashboard windows and roof lean inwards. */
export function roomAt(car: Car, l: Vector3, r: number, out: Room): void {
  roomFor(car, r, out);
  const { spec, hull } = car;
  if (!hull || !spec.cab || l.y < spec.cab.floor + OVER_ARCHES) return;
  const half = hullHalf(hull, l.z, l.y + UPPER * r);
  if (half > PAST_IT) out.x = Math.min(out.x, half - PANE - r);
  out.z0 = Math.max(out.z0, behindAt(spec, l.y, r));
  out.z1 = Math.min(out.z1, aheadAt(spec, l.y, r));
}

const OVER_ARCHES = 0.45; // m: the hull's width knows wheel arches too, which reach into the cabin below
const UPPER = 0.7; // of a sphere's radius, up to where a wall that leans inwards touches it
const PAST_IT = 0.4; // m: so narrow is only what lies beyond the windscreen or the rear window
const PANE = 0.015; // m

function aheadAt({ shield }: CarSpec, y: number, r: number): number {
  if (!shield) return Number.POSITIVE_INFINITY;
  const ya = shield[0]; // unpacked, it would cost memory for each part of a body in each round
  const za = shield[1];
  return y < ya
    ? Number.POSITIVE_INFINITY
    : za + ((y - ya) / (shield[2] - ya)) * (shield[3] - za) - SLANT * r;
}

const SLANT = 2; // x a radius: a sphere under a pane that lies so flat touches it from far behind

function behindAt({ windows }: CarSpec, y: number, r: number): number {
  const { o, Y, Z, v0 } = windows[REAR_WINDOW];
  if (y < o.y + v0 * Y.y) return Number.NEGATIVE_INFINITY;
  return o.z - ((y - o.y) * Z.y + r + PANE) / Z.z;
}

const HURTS = 6; // m/s: hands slap the wall more softly
const MOST = 30; // m/s, however long the game stood still

/** m/s of the whole body against the unit vector n: a limb, or whoever is pressed to the wall by others, counts by that. */
function inward(
  { x, px, def: { MASS, NP }, detached }: Ragdoll,
  nx: number,
  ny: number,
  nz: number,
  h: number,
) {
  let mass = 0;
  let moved = 0;
  for (let i = 0, o = 0; i < NP; i++, o += 3) {
    if (detached[i]) continue;
    mass += MASS[i];
    moved -= MASS[i] * ((x[o] - px[o]) * nx + (x[o + 1] - px[o + 1]) * ny + (x[o + 2] - px[o + 2]) * nz);
  }
  return Math.max(0, moved / mass / h);
}

const at = new Vector3();

/**
 * Puts a particle back to a point `l` of the car's frame. The push itself gives no speed: the body keeps the share `keeps`
 * of what it had, and none of it downwards.
 */
export function setBack(car: Car, rag: Ragdoll, i: number, l: Vector3, h: number, keeps: number): void {
  const { x, px } = rag;
  const o = 3 * i;
  const { x: ax, y: ay, z: az } = at.copy(l).applyMatrix4(car.mat);
  const nx = ax - x[o];
  const ny = ay - x[o + 1];
  const nz = az - x[o + 2];
  const vx = x[o] - px[o];
  const vy = x[o + 1] - px[o + 1];
  const vz = x[o + 2] - px[o + 2];
  const n = Math.sqrt(nx * nx + ny * ny + nz * nz);
  let v = n > 1e-6 && h > 0 ? Math.min(MOST, -(vx * nx + vy * ny + vz * nz) / n / h) : 0;
  if (v > HURTS) v = Math.min(v, 1.6 * inward(rag, nx / n, ny / n, nz / n, h) + 2);
  if (v > HURTS && v > rag.hitImpact) {
    rag.hitImpact = v;
    rag.hitPart = i;
  }
  x[o] = ax;
  x[o + 1] = ay;
  x[o + 2] = az;
  px[o] = ax - keeps * vx;
  px[o + 1] = ay - Math.max(0, keeps * vy);
  px[o + 2] = az - keeps * vz;
}
