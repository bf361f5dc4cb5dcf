// limb-ik.ts: two-bone limbs that reach for a point, the rolling foot, and the easing that all movement shares.

import { Vector3 } from 'three';
import { P, REST, restDist } from '../skeleton/particles';

/** m, rest lengths of a person's limbs. */
export const LIMB_LEN = {
  thigh: restDist(P.HIP_L, P.KNEE_L),
  shin: restDist(P.KNEE_L, P.ANK_L),
  upper: restDist(P.SHO_L, P.ELB_L),
  fore: restDist(P.ELB_L, P.WRI_L),
  hand: restDist(P.WRI_L, P.HAND_L),
};

/** m, from the shoulder to the wrist of a stretched arm. */
export const REACH = LIMB_LEN.upper + LIMB_LEN.fore;

/** m, height of the ankle over a flat foot's ground. */
export const ANKLE_H = REST[3 * P.ANK_L + 1];

// The foot touches the ground here, from the ankle: y up, z forward, m.
const HEEL_Y = -0.05;
const HEEL_Z = -0.055;
export const TOE_Y = -0.055;
export const TOE_Z = 0.175;

const dir = new Vector3();
const bend = new Vector3();

/**
 * A limb of lengths a and b from `root` to `target`, its middle joint bulging toward `pole`. Never quite straight
 * and never folded flat: a target out of reach gets the nearest end on the line to it. `outEnd` may be `target`.
 */
export function ik(
  root: Vector3,
  target: Vector3,
  a: number,
  b: number,
  pole: Vector3,
  outMid: Vector3,
  outEnd: Vector3,
): void {
  dir.subVectors(target, root);
  let d = dir.length();
  if (d < 1e-5) {
    dir.set(0, -1, 0);
    d = 1e-5;
  } else dir.divideScalar(d);
  d = clamp(d, Math.abs(a - b) + 0.001, a + b - 0.0001);

  // Law of cosines: the angle at the root between the limb's first bone and the line to its end.
  const ca = (a * a + d * d - b * b) / (2 * a * d);
  const sa = Math.sqrt(Math.max(0, 1 - ca * ca));

  bend.copy(pole).addScaledVector(dir, -pole.dot(dir));
  if (bend.lengthSq() < 1e-8) bend.set(0, 0, 1).addScaledVector(dir, -dir.z);
  bend.normalize();

  outEnd.copy(root);
  outMid
    .copy(root)
    .addScaledVector(dir, a * ca)
    .addScaledVector(bend, a * sa);
  outEnd.addScaledVector(dir, d);
}

/**
 * Where the ankle is when the foot that stands flat on `pos` rolls by `pitch` (positive: toes down) about its toe
 * or its heel.
 */
export function footAnkle(pos: Vector3, yaw: number, pitch: number, toe: boolean, out: Vector3): void {
  const fx = Math.sin(yaw);
  const fz = Math.cos(yaw);
  const py = toe ? TOE_Y : HEEL_Y;
  const pz = toe ? TOE_Z : HEEL_Z;
  const c = Math.cos(pitch);
  const s = Math.sin(pitch);
  const ry = py * c - pz * s;
  const back = pz - (pz * c + py * s);
  out.set(pos.x + fx * back, pos.y + ANKLE_H + py - ry, pos.z + fz * back);
}

export const clamp = (x: number, lo: number, hi: number): number => Math.max(lo, Math.min(hi, x));

// Numbers that are handed to a function which V8 does not inline are boxed on the heap, and Vector3.set is too long
// for a busy caller. These two are always inlined; Math.hypot would cost 60 bytes a call.

export function setXYZ(v: Vector3, x: number, y: number, z: number): void {
  v.x = x;
  v.y = y;
  v.z = z;
}

/** Length of a vector in a plane. */
export const flat = (x: number, y: number): number => Math.sqrt(x * x + y * y);

/** 0..1 with a soft start and a soft end. */
export function smooth(x: number): number {
  const t = clamp(x, 0, 1);
  return t * t * (3 - 2 * t);
}

/** The same between x = a and x = b. */
export const sstep = (a: number, b: number, x: number): number => smooth((x - a) / (b - a));

/** The same angle in -pi..pi. */
export const wrapPi = (a: number): number => Math.atan2(Math.sin(a), Math.cos(a));

/** Progress 0..1 of a hand or foot that goes from rest to rest with the least jerk. */
export const minJerk = (s: number): number => s * s * s * (10 + s * (-15 + 6 * s));

/** Share of the way that a value nearing its goal at `rate` (1/s) covers in dt seconds. */
export const approach = (rate: number, dt: number): number => 1 - Math.exp(-rate * dt);
