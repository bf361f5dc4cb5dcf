// dents.ts: dents in the body, which shorten the car's collider, and blows on its panes.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { Car } from '../car';

const LEAST = 0.003; // m
const BANDS = 5; // side by side, across the car
const MIDDLE = 2;
const TALL = 0.9; // m of the body's ends that meet others

const front = new Float64Array(BANDS);
const rear = new Float64Array(BANDS);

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

/** The middle one of five bands counts: a corner that is pushed in shortens nothing, a nose does. */
function shorten({ deform, spec, ext }: Car): void {
  const { P, loftV } = deform;
  const { y0, wid, len, maxCrush } = spec;
  front.fill(-9);
  rear.fill(9);
  for (let i = 0; i < 3 * loftV; i += 3) {
    const y = P[i + 1];
    if (y < y0 || y > y0 + TALL) continue;
    const band = clamp(Math.floor((P[i] / wid + 0.5) * BANDS), 0, BANDS - 1);
    front[band] = Math.max(front[band], P[i + 2]);
    rear[band] = Math.min(rear[band], P[i + 2]);
  }
  const least = len / 2 - maxCrush;
  ext.f = clamp(front.sort()[MIDDLE], least, len / 2);
  ext.b = clamp(-rear.sort()[MIDDLE], least, len / 2);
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
