// lying-poses.ts: the key poses of a body on the floor: face down, turning over, pressed up on its hands.

import { Vector3 } from 'three';
import type { Particle } from '../shape/body-def';
import { P, REST } from '../skeleton/particles';
import {
  emptyPose,
  layFoot,
  MAIN,
  mirrorPose,
  type Pose,
  placeArm,
  placeLeg,
  put,
  restOnFloor,
  rotX,
  rotZ,
  SIDES,
  type Side,
  sided,
  tipHead,
  UPPER,
  type Vec,
} from './pose-builder';

/** The standing body tipped onto its face: head toward +Z, the insteps flat on the floor. */
export const prone = emptyPose();
for (let i = 0; i < MAIN; i++) put(prone, i, REST[3 * i], 0.15 - REST[3 * i + 2], REST[3 * i + 1] - 1);
for (const side of SIDES) {
  const o = 3 * sided(P.ANK_L, side);
  const [ax, ay, az] = prone.subarray(o, o + 3);
  put(prone, sided(P.HEEL_L, side), ax, ay + 0.05, az + 0.03);
  put(prone, sided(P.TOE_L, side), ax + 0.01 * side, 0.04, az - 0.16);
}
const HIP_Y = prone[3 * P.HIP_L + 1];
const HIP_Z = prone[3 * P.HIP_L + 2];

const EVERYTHING: readonly Particle[] = Array.from({ length: MAIN }, (_, i) => i);

/** Lying turned about the long axis: 0 on the face, pi on the back, pi/2 on the right side, -pi/2 on the left. */
function rolledPose(theta: number): Pose {
  const a = prone.slice();
  rotZ(a, EVERYTHING, 0, 0.14, theta);
  restOnFloor(a);
  return a;
}

// ---- from the back to the front

interface Turning {
  turned: number; // rad, from lying on the face
  ankle: Vec; // of the upper leg
  knee: Vec; // the direction it bends in
  toes: Vec; // theirs
  wrist: Vec; // of the upper arm
  under: number; // m, height of the lower one
}

/**
 * Over the right side. The left foot stands on the floor and pushes, then the knee drops across the other leg and
 * rests on the floor in front, and the hand beside it. Directions: +X is the way that the body rolls.
 */
const OVER_RIGHT: readonly Turning[] = [
  {
    turned: 0.75 * Math.PI,
    ankle: [0, 0.085, -0.5],
    knee: [0.25, 1, 0],
    toes: [0.2, 0, -1],
    wrist: [0.2, 0.34, 0.4],
    under: 0.2,
  },
  {
    turned: 0.5 * Math.PI,
    ankle: [0.2, 0.055, -0.55],
    knee: [1, -0.35, 0],
    toes: [1, 0, -0.8],
    wrist: [0.36, 0.045, 0.4],
    under: 0.045,
  },
  {
    turned: 0.25 * Math.PI,
    ankle: [0.2, 0.055, -0.8],
    knee: [1, -0.3, 0],
    toes: [0.6, 0, -1],
    wrist: [0.3, 0.045, 0.4],
    under: 0.045,
  },
];

function overRight({ turned, ankle, knee, toes, wrist, under }: Turning): Pose {
  const a = rolledPose(turned);
  placeLeg(a, 1, ...ankle, new Vector3(...knee));
  layFoot(a, 1, new Vector3(...toes));
  placeArm(a, 1, ...wrist, new Vector3(0.3, 1, -0.5), 0.3, 0, 1);
  // The lower arm lies ahead too, or the body would come down on it.
  const o = 3 * P.SHO_R;
  placeArm(a, -1, a[o] + 0.3, under, a[o + 2] - 0.1, new Vector3(0, 0, -1), 0.5, 0, 1);
  restOnFloor(a);
  return a;
}

const overRightSide = OVER_RIGHT.map(overRight);

/** From the back to the front, over the right side (1: the left side is up) or over the left one. */
export const ROLL: Readonly<Record<Side, readonly Pose[]>> = {
  1: overRightSide,
  [-1]: overRightSide.map(mirrorPose),
};

// ---- in flames

/** Eighth turns: face down, .., 2 on the right side, .., 4 on the back, .., 6 on the left side. */
export const FIRE_ROLL: readonly Pose[] = Array.from({ length: 8 }, (_, k) => {
  const a = rolledPose((k * Math.PI) / 4);
  for (const side of SIDES) guardFace(a, side);
  restOnFloor(a);
  return a;
});

function guardFace(a: Pose, side: Side): void {
  const s = 3 * sided(P.SHO_L, side);
  const h = 3 * P.HEAD;
  const wx = 0.6 * a[h] + 0.4 * a[s];
  const wy = 0.6 * a[h + 1] + 0.4 * a[s + 1];
  const wz = 0.5 * a[h + 2] + 0.5 * a[s + 2] - 0.06;
  put(a, sided(P.WRI_L, side), wx, wy, wz);
  put(a, sided(P.HAND_L, side), wx, wy, wz + 0.1);
  const out = 0.06 * side;
  put(a, sided(P.ELB_L, side), (a[s] + wx) / 2 + out, (a[s + 1] + wy) / 2, (a[s + 2] + wz) / 2 - 0.12);
}

// ---- on the hands

/** Palms under the shoulders, the chest pressed off the floor. */
export function pushUp(): Pose {
  const a = prone.slice();
  rotX(a, UPPER, HIP_Y, HIP_Z, 0.6);
  for (const side of SIDES) {
    const s = 3 * sided(P.SHO_L, side);
    placeArm(a, side, 1.05 * a[s], 0.045, a[s + 2] + 0.04, new Vector3(side, 0, -0.6), 0, -0.05, 1);
  }
  return a;
}

/** On the back, propped on the elbows, looking toward the feet. */
export function scoot(): Pose {
  const a = rolledPose(Math.PI);
  rotX(a, UPPER, a[3 * P.HIP_L + 1], a[3 * P.HIP_L + 2], 0.55);
  for (const side of SIDES) {
    const s = 3 * sided(P.SHO_L, side);
    const out = -side; // on the back, the left side lies at -X
    const pole = new Vector3(0.3 * out, -1, 0.6);
    placeArm(a, side, a[s] + 0.1 * out, 0.045, a[s + 2] - 0.2, pole, 0, -0.1, -1);
  }
  tipHead(a, 0.45);
  return a;
}
