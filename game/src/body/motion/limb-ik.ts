// limb-ik.ts: two-bone limbs that reach for a point, and the foot that rolls.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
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

/** Progress 0..1 of a hand or foot that goes from rest to rest with the least jerk. */
export const minJerk = (s: number): number => s * s * s * (10 + s * (-15 + 6 * s));
