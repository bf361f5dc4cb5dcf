// maths.ts: the small sums in which bodies, minds and their movements are written.

import { MathUtils, type Vector3 } from 'three';

const { degToRad, radToDeg } = MathUtils;

export const clamp = (x: number, lo: number, hi: number): number => Math.max(lo, Math.min(hi, x));

export const clamp01 = (x: number): number => clamp(x, 0, 1);

/** 0..1 with a soft start and a soft end. */
export function smooth(x: number): number {
  const t = clamp01(x);
  return t * t * (3 - 2 * t);
}

/** The same between x = a and x = b. */
export const smoothstep = (a: number, b: number, x: number): number => smooth((x - a) / (b - a));

/** The same angle in -pi..pi. */
export const wrapPi = (a: number): number =>
  a <= Math.PI && a >= -Math.PI ? a : Math.atan2(Math.sin(a), Math.cos(a));

/** Share of the way that a value nearing its goal at `rate` (1/s) covers in dt seconds. */
export const approach = (rate: number, dt: number): number => 1 - Math.exp(-rate * dt);

const SPRING_STEP = 1 / 120; // s: in one step of 1/30 s a spring would swallow half of a kick

/** Into how many equal steps a frame of dt seconds is cut, so that a kick feels the same at every frame rate. */
export const springSteps = (dt: number): number => Math.ceil(dt / SPRING_STEP);

/** A vertical field of view, in degrees, magnified `zoom` times. */
export function zoomedFov(fov: number, zoom: number): number {
  return zoom === 1 ? fov : radToDeg(2 * Math.atan(Math.tan(degToRad(fov) / 2) / zoom));
}

/**
 * Zero, for a field that will hold fractions. V8 stores a field that begins as a whole number as one: at its first fraction
 * the class changes shape and all code compiled for it is thrown away. Now and then an old loop stayed in use and failed
 * at every call, and a body's step cost up to twice as much for as long as the page was open.
 */
export const FRACTION = -0;

// For hot paths. A function that V8 doesn't inline gets its fractions boxed, each on the heap; large callers don't
// inline Vector3.set, but always these two. Math.hypot would cost 60 bytes a call.

export function setXYZ(v: Vector3, x: number, y: number, z: number): void {
  v.x = x;
  v.y = y;
  v.z = z;
}

/** In place of `Vector3.toArray`, which meets arrays of so many kinds that it boxes each number for them. */
export function toRow(v: Readonly<Vector3>, row: Float32Array | Float64Array, at: number): void {
  row[at] = v.x;
  row[at + 1] = v.y;
  row[at + 2] = v.z;
}

/** Length of a vector in a plane. */
export const flat = (x: number, y: number): number => Math.sqrt(x * x + y * y);
