// vec.ts: vectors that the skeleton's frames are worked out with, changed in place: they run for every body every
// frame and allocate nothing. Each is written out in plain numbers, since calls between them would box a number each.

import type { Particle } from '../shape/body-def';

/** Float64Array, since a module's own number variables would be boxed at every write. */
export type Vec = Float64Array;

export const vec = (): Vec => new Float64Array(3);

/** v = position(a) - position(b) */
export function between(v: Vec, x: Float32Array, a: Particle, b: Particle): Vec {
  v[0] = x[3 * a] - x[3 * b];
  v[1] = x[3 * a + 1] - x[3 * b + 1];
  v[2] = x[3 * a + 2] - x[3 * b + 2];
  return v;
}

/** v += position(a) - position(b) */
export function plusBetween(v: Vec, x: Float32Array, a: Particle, b: Particle): Vec {
  v[0] += x[3 * a] - x[3 * b];
  v[1] += x[3 * a + 1] - x[3 * b + 1];
  v[2] += x[3 * a + 2] - x[3 * b + 2];
  return v;
}

export function load(v: Vec, from: Float32Array, o: number): Vec {
  v[0] = from[o];
  v[1] = from[o + 1];
  v[2] = from[o + 2];
  return v;
}

export function set(v: Vec, x: number, y: number, z: number): void {
  v[0] = x;
  v[1] = y;
  v[2] = z;
}

export function copy(v: Vec, from: Vec): void {
  v[0] = from[0];
  v[1] = from[1];
  v[2] = from[2];
}

export function scale(v: Vec, k: number): void {
  v[0] *= k;
  v[1] *= k;
  v[2] *= k;
}

export function addScaled(v: Vec, w: Vec, k: number): void {
  v[0] += k * w[0];
  v[1] += k * w[1];
  v[2] += k * w[2];
}

export function dot(a: Vec, b: Vec): number {
  return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

export function cross(out: Vec, a: Vec, b: Vec): void {
  const x = a[1] * b[2] - a[2] * b[1];
  const y = a[2] * b[0] - a[0] * b[2];
  const z = a[0] * b[1] - a[1] * b[0];
  out[0] = x;
  out[1] = y;
  out[2] = z;
}

export function length(v: Vec): number {
  return Math.sqrt(v[0] * v[0] + v[1] * v[1] + v[2] * v[2]);
}

/** A zero vector stays zero. */
export function normalize(v: Vec): void {
  const k = 1 / (Math.sqrt(v[0] * v[0] + v[1] * v[1] + v[2] * v[2]) || 1);
  v[0] *= k;
  v[1] *= k;
  v[2] *= k;
}

/** Takes away the part of v along a unit vector. */
export function across(v: Vec, unit: Vec): void {
  const k = v[0] * unit[0] + v[1] * unit[1] + v[2] * unit[2];
  v[0] -= k * unit[0];
  v[1] -= k * unit[1];
  v[2] -= k * unit[2];
}
