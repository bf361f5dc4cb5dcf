// limb-ik.ts: two-bone limbs that reach for a point, and the foot that rolls.

import type { Vector3 } from 'three';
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

/**
 * A limb of lengths a and b from `root` to `target`, its middle joint bulging toward `pole`. Never quite straight
 * and never folded flat: a target out of reach gets the nearest end on the line to it. `outEnd` may be `target`. In plain
 * numbers: it places every limb of every pose.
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
  let x = target.x - root.x;
  let y = target.y - root.y;
  let z = target.z - root.z;
  let d = Math.sqrt(x * x + y * y + z * z);
  if (d < 1e-5) {
    x = z = 0;
    y = -1;
    d = 1e-5;
  } else {
    x /= d;
    y /= d;
    z /= d;
  }
  d = clamp(d, Math.abs(a - b) + 0.001, a + b - 0.0001);

  // Law of cosines: the angle at the root between the limb's first bone and the line to its end.
  const ca = (a * a + d * d - b * b) / (2 * a * d);
  const sa = Math.sqrt(Math.max(0, 1 - ca * ca));

  // The way that the joint bulges: the pole, across the line to the end.
  let along = pole.x * x + pole.y * y + pole.z * z;
  let bx = pole.x - along * x;
  let by = pole.y - along * y;
  let bz = pole.z - along * z;
  if (bx * bx + by * by + bz * bz < 1e-8) {
    along = z;
    bx = -along * x;
    by = -along * y;
    bz = 1 - along * z;
  }
  const out = (a * sa) / Math.sqrt(bx * bx + by * by + bz * bz);
  const on = a * ca;
  const fromX = root.x;
  const fromY = root.y;
  const fromZ = root.z;
  outMid.x = fromX + on * x + out * bx;
  outMid.y = fromY + on * y + out * by;
  outMid.z = fromZ + on * z + out * bz;
  outEnd.x = fromX + d * x;
  outEnd.y = fromY + d * y;
  outEnd.z = fromZ + d * z;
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
