// dents.ts: dents in the body, which shorten the car's collider, and blows on its panes.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { Car } from '../car';
import { breakLightsNear } from './broken-lamps';

const LEAST = 0.003; // m
const BANDS = 5; // side by side, across the car
const MIDDLE = 2;
const CORNERS = [0, BANDS - 1];
const SHALLOW = 0.03; // m, of no account at a corner
const TALL = 0.9; // m of the body's ends that meet others

const front = new Float64Array(BANDS);
const rear = new Float64Array(BANDS);
const at = new Vector3();

/** At a point of the car's frame along the unit vector d. The farthest way that the metal went, m. */
export function dentLocal(
  car: Car,
  { x, y, z }: Vector3,
  dx: number,
  dy: number,
  dz: number,
  depth: number,
  rad: number,
): number {
  if (depth < LEAST || !car.deform) return 0;
  const moved = car.deform.dent(x, y, z, dx, dy, dz, depth, rad, car.spec.maxCrush);
  shorten(car);
  return moved;
}

/**
 * Something as wide as from x0 to x1 has pushed in an end of the car: 1 front, -1 rear. Its corners give way like its
 * middle, or they would stand in the wall as soon as the car touches it again.
 */
export function pressEnd(car: Car, end: 1 | -1, x0: number, x1: number): void {
  if (!car.deform) return;
  const { wid, hitY, dentR, maxCrush } = car.spec;
  measure(car);
  const ends = end > 0 ? front : rear;
  for (const band of CORNERS) {
    const x = ((band + 0.5) / BANDS - 0.5) * wid;
    const z = ends[band];
    const depth = end * (z - ends[MIDDLE]);
    if (x < x0 || x > x1 || depth < SHALLOW) continue;
    car.deform.dent(x, hitY, z, 0, 0, -end, depth, dentR + depth, maxCrush);
    breakLightsNear(car, at.set(x, hitY, z), 0.6 * dentR);
  }
  shorten(car);
}

/** The middle one of five bands counts: a corner that is pushed in shortens nothing, a nose does. */
function shorten(car: Car): void {
  const { len, maxCrush } = car.spec;
  measure(car);
  const least = len / 2 - maxCrush;
  car.ext.f = clamp(front.sort()[MIDDLE], least, len / 2);
  car.ext.b = clamp(-rear.sort()[MIDDLE], least, len / 2);
}

/** How far each band reaches. */
function measure({ deform: { P, loftV }, spec: { y0, wid } }: Car): void {
  front.fill(-9);
  rear.fill(9);
  for (let i = 0; i < 3 * loftV; i += 3) {
    const y = P[i + 1];
    if (y < y0 || y > y0 + TALL) continue;
    const band = clamp(Math.floor((P[i] / wid + 0.5) * BANDS), 0, BANDS - 1);
    front[band] = Math.max(front[band], P[i + 2]);
    rear[band] = Math.min(rear[band], P[i + 2]);
  }
}

const FROM = 0.3; // m outside
const REACH = 0.6;

const from = new Vector3();
const way = new Vector3();

/** A blunt blow of E J from outside on a window, at shares of its width and height. */
export function glassBlow(car: Car, window: number, fu: number, fv: number, E: number): void {
  const frame = car.spec.windows[window];
  if (!frame) return;
  const { o, X, Y, Z, u0, u1, v0, v1 } = frame;
  from
    .copy(o)
    .addScaledVector(X, u0 + (u1 - u0) * fu)
    .addScaledVector(Y, v0 + (v1 - v0) * fv)
    .addScaledVector(Z, FROM)
    .applyMatrix4(car.mat);
  way.copy(Z).negate().transformDirection(car.mat);
  car.game.doors?.hitCarGlass(car, from, way, REACH, E);
}
