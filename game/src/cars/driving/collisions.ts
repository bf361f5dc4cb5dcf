// collisions.ts: cars that run into each other part, and share momentum and damage.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import { chance } from '../../core/random';
import type { Car } from '../car';
import { liesOn } from './on-roof';
import { type Contact, lieOf } from './outline';
import { overlap, overlaps, rectangle } from './overlap';
import { isParked } from './parked';
import { MOST_SPIN, TURNS } from './pulls';
import { rollAlong } from './rollover-start';
import { HIT_PAUSE, THROWS } from './walls';

const BOUNCE = 0.12;
export const HARMLESS = 2; // m/s
const TRIPS_FROM = 7; // m/s of slide
const SQUEEZES = 0.05; // m in a substep, at most, out from below a vehicle

const lieA = rectangle();
const lieB = rectangle();
const velocityA = new Vector3();
const velocityB = new Vector3();
const touchA: Contact = { lx: 0, lz: 0, nlx: 0, nlz: 0, wx: 0, wz: 0 };
const touchB: Contact = { lx: 0, lz: 0, nlx: 0, nlz: 0, wx: 0, wz: 0 };

/** Once a substep, after all have moved. */
export function collideCars(cars: readonly Car[]): void {
  for (let i = 0; i < cars.length; i++) {
    const A = cars[i];
    for (let j = i + 1; j < cars.length; j++) {
      const B = cars[j];
      if (touching(A, B) && !liesOn(A, B)) collide(A, B);
    }
  }
}

function touching(A: Car, B: Car): boolean {
  if (isParked(A) && isParked(B)) return false;
  lieOf(A, lieA);
  lieOf(B, lieB);
  const dx = lieB.x - lieA.x;
  const dz = lieB.z - lieA.z;
  const reach =
    Math.sqrt(lieA.halfLength ** 2 + lieA.halfWidth ** 2) +
    Math.sqrt(lieB.halfLength ** 2 + lieB.halfWidth ** 2);
  if (dx * dx + dz * dz > reach * reach) return false;
  return overlaps(lieA, lieB);
}

/**
 * m in a substep by which another leaves it. Who rolls, or is a motorbike, may lie deep inside: it came down there, or
 * the other on it.
 */
const mostApart = ({ tumble, spec }: Car): number =>
  spec.moto ? SQUEEZES : tumble ? THROWS : Number.POSITIVE_INFINITY;

function collide(A: Car, B: Car): void {
  const { nx, nz } = overlap;
  const depth = Math.min(overlap.depth, mostApart(A), mostApart(B));
  const both = A.mass + B.mass;
  shift(A, (-depth * B.mass) / both);
  shift(B, (depth * A.mass) / both);
  A.vel(velocityA);
  B.vel(velocityB);
  const closing = (velocityA.x - velocityB.x) * nx + (velocityA.z - velocityB.z) * nz;
  if (closing <= 0) return;
  const J = ((1 + BOUNCE) * closing) / (1 / A.mass + 1 / B.mass); // N s
  A.push((-nx * J) / A.mass, (-nz * J) / A.mass);
  B.push((nx * J) / B.mass, (nz * J) / B.mass);
  A._contact(lieB.x, lieB.z, nx, nz, touchA);
  B._contact(lieA.x, lieA.z, -nx, -nz, touchB);
  turn(A, touchA, -J);
  turn(B, touchB, J);
  if (closing >= HARMLESS && (A._hitCD <= 0 || B._hitCD <= 0)) dentBoth(A, B, closing);
  tripByChance(A);
  tripByChance(B);
}

/** Along the last overlap, by so many metres. */
export function shift(car: Car, by: number): void {
  const dx = overlap.nx * by;
  const dz = overlap.nz * by;
  car.pos.x += dx;
  car.pos.z += dz;
  if (car.tumble) {
    car.tumble.C.x += dx; // where it rolls on from
    car.tumble.C.z += dz;
  }
  car._syncMover();
}

/** An impulse of J N s towards B, beside the middle. */
export function turn(car: Car, { wx, wz }: Contact, J: number): void {
  const { pos, spec } = car;
  const torque = ((wz - pos.z) * overlap.nx - (wx - pos.x) * overlap.nz) * J;
  car.spinV = clamp(car.spinV + (torque / spec.iYaw) * TURNS, -MOST_SPIN, MOST_SPIN);
}

function dentBoth(A: Car, B: Car, closing: number): void {
  A._hitCD = B._hitCD = HIT_PAUSE;
  const y = Math.min(A.spec.hitY, B.spec.hitY) + 0.05;
  dent(A, touchA, y, B.mass / (A.mass + B.mass), closing);
  dent(B, touchB, y, A.mass / (A.mass + B.mass), closing);
}

/** `share` of the two masses is the other's. */
export function dent(
  car: Car,
  { lx, lz, nlx, nlz }: Contact,
  y: number,
  share: number,
  closing: number,
): void {
  const depth = (2 * 0.0017 * closing ** 2 * Math.sqrt(share)) / car.spec.stiff;
  car.crash(lx, y, lz, -nlx, 0, -nlz, depth, closing);
}

export function tripByChance(car: Car): void {
  if (car.tumble || car.spec.moto) return;
  const { x, y } = car.slide;
  const v = Math.sqrt(x * x + y * y);
  if (v > TRIPS_FROM && chance(clamp((v - TRIPS_FROM) / 12, 0, 0.45))) rollAlong(car);
}
