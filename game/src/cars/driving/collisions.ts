// collisions.ts: cars that run into each other part, and share momentum and damage.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import { chance } from '../../core/random';
import type { Car } from '../car';
import type { Contact } from './outline';
import { MOST_SPIN } from './pulls';
import { rollAlong } from './rollover-start';
import { HIT_PAUSE } from './walls';

const BOUNCE = 0.12;
const TURNS = 0.6; // share of the torque that turns a car
const HARMLESS = 2; // m/s
const TRIPS_FROM = 7; // m/s of slide

const centerA = new Vector3();
const centerB = new Vector3();
const velocityA = new Vector3();
const velocityB = new Vector3();
const axesA = [0, 1, 1, 0];
const axesB = [0, 1, 1, 0];
const touchA: Contact = { lx: 0, lz: 0, nlx: 0, nlz: 0, wx: 0, wz: 0 };
const touchB: Contact = { lx: 0, lz: 0, nlx: 0, nlz: 0, wx: 0, wz: 0 };
const overlap = { depth: 0, nx: 0, nz: 0 }; // the way from A to B

/** Once a substep, after all have moved. */
export function collideCars(cars: readonly Car[]): void {
  for (let i = 0; i < cars.length; i++) {
    for (let j = i + 1; j < cars.length; j++) if (overlaps(cars[i], cars[j])) collide(cars[i], cars[j]);
  }
}

function overlaps(A: Car, B: Car): boolean {
  A._center(centerA);
  B._center(centerB);
  const dx = centerB.x - centerA.x;
  const dz = centerB.z - centerA.z;
  const reach =
    Math.sqrt(A._ha() ** 2 + (A.spec.wid / 2) ** 2) + Math.sqrt(B._ha() ** 2 + (B.spec.wid / 2) ** 2);
  if (dx * dx + dz * dz > reach * reach) return false;
  if (Math.abs(A.pos.y - B.pos.y) > Math.max(A.spec.y1, B.spec.y1)) return false;
  A._axes(axesA);
  B._axes(axesB);
  overlap.depth = Number.POSITIVE_INFINITY;
  return (
    alongAxis(A, B, axesA[0], axesA[1], dx, dz) &&
    alongAxis(A, B, axesA[2], axesA[3], dx, dz) &&
    alongAxis(A, B, axesB[0], axesB[1], dx, dz) &&
    alongAxis(A, B, axesB[2], axesB[3], dx, dz)
  );
}

function alongAxis(A: Car, B: Car, ax: number, az: number, dx: number, dz: number): boolean {
  const d = dx * ax + dz * az;
  const depth = reachOf(A, axesA, ax, az) + reachOf(B, axesB, ax, az) - Math.abs(d);
  if (depth <= 0) return false;
  if (depth >= overlap.depth) return true;
  const way = d < 0 ? -1 : 1;
  overlap.depth = depth;
  overlap.nx = way * ax;
  overlap.nz = way * az;
  return true;
}

function reachOf(car: Car, axes: readonly number[], ax: number, az: number): number {
  const ahead = Math.abs(axes[0] * ax + axes[1] * az);
  const aside = Math.abs(axes[2] * ax + axes[3] * az);
  return car._ha() * ahead + (car.spec.wid / 2) * aside;
}

function collide(A: Car, B: Car): void {
  const { depth, nx, nz } = overlap;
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
  A._contact(centerB.x, centerB.z, nx, nz, touchA);
  B._contact(centerA.x, centerA.z, -nx, -nz, touchB);
  turn(A, touchA, -J);
  turn(B, touchB, J);
  if (closing >= HARMLESS && (A._hitCD <= 0 || B._hitCD <= 0)) dentBoth(A, B, closing);
  tripByChance(A);
  tripByChance(B);
}

function shift(car: Car, by: number): void {
  car.pos.x += overlap.nx * by;
  car.pos.z += overlap.nz * by;
  car._syncMover();
}

/** An impulse of J N s towards B, beside the middle. */
function turn(car: Car, { wx, wz }: Contact, J: number): void {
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
function dent(car: Car, { lx, lz, nlx, nlz }: Contact, y: number, share: number, closing: number): void {
  const depth = (2 * 0.0017 * closing ** 2 * Math.sqrt(share)) / car.spec.stiff;
  car.crash(lx, y, lz, -nlx, 0, -nlz, depth, closing);
}

function tripByChance(car: Car): void {
  if (car.tumble || car.spec.moto) return;
  const { x, y } = car.slide;
  const v = Math.sqrt(x * x + y * y);
  if (v > TRIPS_FROM && chance(clamp((v - TRIPS_FROM) / 12, 0, 0.45))) rollAlong(car);
}
