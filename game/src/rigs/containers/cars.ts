// cars.ts: boxes and cars push each other aside, and a box on a roof presses it flat.

import { Vector3 } from 'three';
import type { Car } from '../../cars/car';
import { flattenRoof } from '../../cars/damage/flat-roof';
import { type Blow, strikeCar } from '../../cars/damage/struck-by-box';
import { chance } from '../../core/random';
import type { ContainerBody } from './body';
import type { Containers } from './containers';
import { impulse } from './solver';

const CAR_ROOF_F = 40000; // N that a roof bears
const FLATTEST = 0.62; // of the body's height: so far it can be pressed in
const STAYS = 0.003; // m: what sleeps doesn't wake for less
const BELOW = 0.2; // m over its underside: lower points are under the car
const ROOF_FIRST = 0.15; // m: from so much deeper a point still comes out through the roof

/** Something heavy on a car: from the solver, or from what hangs on the crane. */
export interface CarPress {
  readonly o: Car;
  readonly a: { readonly mass: number }; // kg that press
  readonly p: Readonly<Vector3>; // where
  readonly jn: number; // N s in this substep
  readonly vn0: number; // m/s, below 0 while they near each other
}

const at = new Vector3();
const arm = new Vector3();
const along = new Vector3();

/** Once a substep: those that stand beside each other. */
export function pushCars(C: Containers): void {
  for (const car of C.game.cars) {
    for (const b of C.list) {
      if (b.holdBy || (b.asleep && car.mover.still)) continue;
      const blow = strikeCar(car, b.mover, true);
      if (blow) giveWay(C, b, car, blow);
    }
  }
}

function giveWay(C: Containers, b: ContainerBody, car: Car, { nx, nz, way, J, x, y, z, dents }: Blow): void {
  along.set(nx, 0, nz);
  if (!b.asleep || way > STAYS) {
    b.pos.addScaledVector(along, way);
    C.wake(b);
  }
  if (J <= 0) return;
  C.wake(b);
  C._inertia(b);
  at.set(x, y, z);
  impulse(b, arm.subVectors(at, b.pos), along, J);
  const share = car.mass / (car.mass + b.mass);
  if (dents) C.dent(b, at, along, Math.min(0.4, 0.0037 * dents * dents * Math.sqrt(share)), 0.9);
}

// ---- a point and a car's body

/** How deep it is in a car that is `grown` m larger, m; 0 outside. Writes the way out. */
export function inCar(car: Car, p: Readonly<Vector3>, outN: Vector3, grown = 0): number {
  const { spec, ext, mat, inv, roofCrush } = car;
  at.copy(p).applyMatrix4(inv);
  const ey = grown + spec.y1 - roofCrush - at.y;
  const ex = grown + spec.wid / 2 - Math.abs(at.x);
  const ez = grown + Math.min(ext.f - at.z, at.z + ext.b);
  if (ey <= 0 || ex <= 0 || ez <= 0 || at.y < spec.y0 + BELOW) return 0;
  const roof = ey <= Math.min(ex, ez) + ROOF_FIRST;
  if (roof) outN.set(0, 1, 0);
  else if (ex < ez) outN.set(Math.sign(at.x), 0, 0);
  else outN.set(0, 0, ext.f - at.z < at.z + ext.b ? 1 : -1);
  outN.transformDirection(mat);
  return roof ? ey : Math.min(ex, ez);
}

// ---- the roof

const ALONG = 4; // points on each side of it, but one

/** Writes one of the points along the roof's sides, `over` m above it; false when there is none left. */
export function roofEdge({ spec, ext, mat, roofCrush }: Car, i: number, out: Vector3, over: number): boolean {
  const along = (i >> 1) / ALONG;
  const side = i & 1 ? 0.5 : -0.5;
  out.set(side * spec.wid, over + spec.y1 - roofCrush, along * (ext.f + ext.b) - ext.b).applyMatrix4(mat);
  return along <= 1;
}

const deepest = ({ spec }: Car): number => FLATTEST * (spec.y1 - spec.y0);

/** Whether its roof can still be pressed in. */
export const yields = (car: Car): boolean => car.roofCrush < deepest(car) - STAYS;

/** A drop flattens it at once, a steady weight beyond what it bears little by little. In a substep of h s. */
export function pressCar({ o: car, a, p, jn, vn0 }: CarPress, h: number): void {
  const v = -vn0;
  const drop = v > 1.5 ? Math.min(0.5, 0.03 * v * Math.sqrt(a.mass / 3000)) : 0;
  const weight = Math.max(0, Math.min(0.02, (jn / h - CAR_ROOF_F) / 4e6));
  const grown = Math.min(drop + weight, deepest(car) - car.roofCrush);
  if (grown <= 0) return;
  car.roofCrush += grown;
  car._roofAcc += grown;
  if (car._roofAcc <= 0.04 && v <= 3) return;
  at.copy(p).applyMatrix4(car.inv);
  car.crash(at.x, Math.min(at.y, car.spec.y1), at.z, 0, -1, 0, 1.6 * car._roofAcc, Math.max(v, 8));
  car._roofAcc = 0;
  flattenRoof(car);
  if (car.roofCrush > 0.25) for (const wheel of car.dmg.w) if (chance(0.3)) wheel.flat = 1;
  if (car.roofCrush > 0.18) {
    for (const { c } of car.riders) c._applyImpact(8 + 40 * car.roofCrush, c.def.HEAD);
  }
}
