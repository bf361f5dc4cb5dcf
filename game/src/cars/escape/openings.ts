// openings.ts: which doors and windows of a wreck let somebody through, and where they are.

import { Vector3 } from 'three';
import { REAR } from '../aboard/doors';
import type { Car } from '../car';
import type { DoorState } from '../doors/door-state';
import type { CarSpec, SeatSlot } from '../specs/spec';

const WIDE = 0.6; // rad
const DOWN = -0.6; // height of a direction that faces the ground

export const WINDSCREEN = 0;
export const REAR_WINDOW = 1;

const dir = new Vector3();

/** Height of the car's own upward axis: 1 on its wheels, 0 on its side, -1 on its roof. */
export const upright = ({ mat }: Car): number => mat.elements[5];

/** Nobody steps out of it as always. */
export const isTilted = (car: Car): boolean => upright(car) < 0.7;

/** Nobody stays in a seat of it. */
export const isFlipped = (car: Car): boolean => upright(car) < 0.45;

/** How far a direction of the car's frame points upwards. */
export const risesAlong = ({ mat: { elements: m } }: Car, x: number, y: number, z: number): number =>
  m[1] * x + m[5] * y + m[9] * z;

export const isFront = (z: number): boolean => z >= REAR;

// ---- doors

export const letsOut = ({ off, latched, a }: DoorState): boolean => !!off || (!latched && a > WIDE);

export const doorUsable = (car: Car, { d }: DoorState): boolean => risesAlong(car, d.sg, 0, 0) >= DOWN;

export const gapMiddle = ({ d: { gap } }: DoorState): number => (gap[0] + gap[1]) / 2;

// ---- windows

const FITS = 0.25; // m of height: nobody gets through a quarter light

export function windowUsable(car: Car, window: number): boolean {
  const { Z, v0, v1 } = car.spec.windows[window];
  return v1 - v0 > FITS && risesAlong(car, Z.x, Z.y, Z.z) >= DOWN;
}

/** Little enough of its glass is left, or it is down. Laminated glass hangs together. */
export function passable(car: Car, window: number): boolean {
  const most = window === WINDSCREEN ? 0.8 : window === REAR_WINDOW ? 0.55 : 0.7;
  return (car.winDrop[window] ?? 0) > 0.6 || car.glassLeft(window) < most;
}

const BESIDE = 1; // m along the car

/** Whether somebody in that seat can strike it. */
export function inReach({ windows }: CarSpec, window: number, { x, z }: SeatSlot): boolean {
  if (window === WINDSCREEN) return isFront(z);
  if (window === REAR_WINDOW) return !isFront(z);
  const { o, X, Z, u0, u1 } = windows[window];
  const middle = o.z + (X.z * (u0 + u1)) / 2;
  return (Math.abs(x) < 0.15 || x * Z.x > 0) && Math.abs(middle - z) <= BESIDE;
}

/** A point of the opening, at shares of its width and height, in the car's frame. */
export function windowPoint(
  { windows }: CarSpec,
  window: number,
  fu: number,
  fv: number,
  out: Vector3,
): Vector3 {
  const { o, X, Y, u0, u1, v0, v1 } = windows[window];
  return out
    .copy(o)
    .addScaledVector(X, u0 + fu * (u1 - u0))
    .addScaledVector(Y, v0 + fv * (v1 - v0));
}

/** Its outward normal in the world. One vector for all. */
export const outwards = ({ spec, mat }: Car, window: number): Vector3 =>
  dir.copy(spec.windows[window].Z).transformDirection(mat);
