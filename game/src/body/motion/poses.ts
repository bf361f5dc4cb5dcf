// poses.ts: the key poses of a body on the ground, on its knees and on seats, built once from the standing one.

import { Vector3 } from 'three';
import type { Particle } from '../shape/body-def';
import { P, RADIUS, REST } from '../skeleton/particles';
import {
  armDown,
  emptyPose,
  MAIN,
  mirrorPose,
  type Pose,
  placeArm,
  placeFoot,
  placeLeg,
  put,
  restOnFloor,
  rotX,
  rotZ,
  SIDES,
  type Side,
  shift,
  sided,
  TORSO_ALL,
  tipHead,
  torsoPitched,
  UPPER,
} from './pose-builder';

/** m, from the seat's surface down to the origin of the pose: the floor, a car's floor, the footpegs. */
export const SEAT_H = 0.45;
export const CAR_SEAT_H = 0.11;
export const MOTO_SEAT_H = 0.5;

// ---- how a pose is described

/** x leads away from the midline, so that one record fits both sides. Angles in rad. */
type Vec = readonly [x: number, y: number, z: number];

interface Leg {
  knee?: Vec; // where it is, or:
  toward?: Vec; // the direction it bends in
  ankle: Vec;
  pitch?: number; // of the foot: toes down
  yaw?: number; // outward
}

interface BentArm {
  wrist: Vec;
  toward: Vec; // the elbow's direction
  fingers: Vec;
}

type Arm = BentArm | 'down';

interface Design {
  torso: readonly [pitch: number, hipY: number, hipZ?: number];
  legs: Leg | readonly [left: Leg, right: Leg];
  arms: Arm | readonly [left: Arm, right: Arm];
  head?: number; // tipped up
}

const isPair = <T>(one: T | readonly [T, T]): one is readonly [T, T] => Array.isArray(one);

function pose({ torso, legs, arms, head = 0 }: Design): Pose {
  const a = emptyPose();
  torsoPitched(a, ...torso);
  for (const side of SIDES) {
    const i = side > 0 ? 0 : 1;
    setLeg(a, side, isPair(legs) ? legs[i] : legs);
    setArm(a, side, isPair(arms) ? arms[i] : arms, torso[0]);
  }
  tipHead(a, head);
  return a;
}

function setLeg(a: Pose, side: Side, { knee, toward, ankle, pitch = 0, yaw = 0 }: Leg): void {
  const [x, y, z] = ankle;
  if (toward) placeLeg(a, side, x * side, y, z, outward(side, toward));
  else put(a, sided(P.ANK_L, side), x * side, y, z);
  if (knee) put(a, sided(P.KNEE_L, side), knee[0] * side, knee[1], knee[2]);
  placeFoot(a, side, pitch, yaw * side);
}

function setArm(a: Pose, side: Side, arm: Arm, pitch: number): void {
  if (arm === 'down') {
    armDown(a, side, pitch);
    return;
  }
  const [x, y, z] = arm.wrist;
  const [fx, fy, fz] = arm.fingers;
  placeArm(a, side, x * side, y, z, outward(side, arm.toward), fx * side, fy, fz);
}

const outward = (side: Side, [x, y, z]: Vec): Vector3 => new Vector3(x * side, y, z);

const y = (a: Pose, i: Particle) => a[3 * i + 1];
const z = (a: Pose, i: Particle) => a[3 * i + 2];

// ---- lying and rolling

/** The standing body tipped onto its face: head toward +Z, the insteps flat on the floor. */
const prone = emptyPose();
for (let i = 0; i < MAIN; i++) put(prone, i, REST[3 * i], 0.15 - REST[3 * i + 2], REST[3 * i + 1] - 1);
for (const side of SIDES) {
  const o = 3 * sided(P.ANK_L, side);
  const [ax, ay, az] = prone.subarray(o, o + 3);
  put(prone, sided(P.HEEL_L, side), ax, ay + 0.05, az + 0.03);
  put(prone, sided(P.TOE_L, side), ax + 0.01 * side, 0.04, az - 0.16);
}
const PRONE_HIP_Y = y(prone, P.HIP_L);
const PRONE_HIP_Z = z(prone, P.HIP_L);

const EVERYTHING: readonly Particle[] = Array.from({ length: MAIN }, (_, i) => i);

/** Lying turned about the long axis: 0 on the face, pi on the back, pi/2 on the right side, -pi/2 on the left. */
function rolledPose(theta: number): Pose {
  const a = prone.slice();
  const lift = Math.sin(theta); // of the left side
  if (Math.abs(lift) > 0.2) swingOver(a, lift > 0 ? 1 : -1, Math.abs(lift));
  rotZ(a, EVERYTHING, 0, 0.14, theta);
  restOnFloor(a);
  return a;
}

/** The limbs of the upper side swing ahead of a rolling body: the knee draws up and the hand reaches to push. */
function swingOver(a: Pose, top: Side, w: number): void {
  const hip = 3 * sided(P.HIP_L, top);
  const ankle: Vec = [a[hip] + 0.02 * top, a[hip + 1] - 0.34 * w, a[hip + 2] - 0.62 + 0.12 * w];
  placeLeg(a, top, ...ankle, new Vector3(0, -1, 0.5));
  const o = 3 * sided(P.ANK_L, top);
  put(a, sided(P.HEEL_L, top), a[o], a[o + 1] + 0.05, a[o + 2] - 0.04);
  put(a, sided(P.TOE_L, top), a[o], a[o + 1] - 0.1 * w, a[o + 2] - 0.15);
  const s = 3 * sided(P.SHO_L, top);
  const wrist: Vec = [a[s] - 0.06 * top, a[s + 1] - 0.36 * w, a[s + 2] + 0.1];
  placeArm(a, top, ...wrist, new Vector3(top, 0.2, -1), 0, -0.4, 1);
}

/** From the back to the front, over the right side (1: the left side is up) or over the left one. */
export const ROLL: Readonly<Record<Side, readonly Pose[]>> = {
  1: [0.75, 0.5, 0.25].map((share) => rolledPose(share * Math.PI)),
  [-1]: [0.75, 0.5, 0.25].map((share) => rolledPose(-share * Math.PI)),
};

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

/** Palms under the shoulders, the chest pressed off the floor. */
function pushUp(): Pose {
  const a = prone.slice();
  rotX(a, UPPER, PRONE_HIP_Y, PRONE_HIP_Z, 0.6);
  for (const side of SIDES) {
    const s = 3 * sided(P.SHO_L, side);
    placeArm(a, side, 1.05 * a[s], 0.045, a[s + 2] + 0.04, new Vector3(side, 0, -0.6), 0, -0.05, 1);
  }
  return a;
}

/** On the back, propped on the elbows, looking toward the feet. */
function scoot(): Pose {
  const a = rolledPose(Math.PI);
  rotX(a, UPPER, y(a, P.HIP_L), z(a, P.HIP_L), 0.55);
  for (const side of SIDES) {
    const s = 3 * sided(P.SHO_L, side);
    const out = -side; // on the back, the left side lies at -X
    const pole = new Vector3(0.3 * out, -1, 0.6);
    placeArm(a, side, a[s] + 0.1 * out, 0.045, a[s + 2] - 0.2, pole, 0, -0.1, -1);
  }
  tipHead(a, 0.45);
  return a;
}

// ---- on hands and knees

/**
 * A knee on the floor at z, the toes tucked under. The ankle bends by 10 degrees only: with the instep flat on the
 * floor it lifts the knee off by up to 14 cm and turns the feet out by 60 degrees.
 */
const kneeling = (z: number): Leg => ({ knee: [0.1, 0.07, z], ankle: [0.1, 0.2, z - 0.396], pitch: 1.6 });

function allFours(): Pose {
  const a = pose({
    torso: [1.35, 0.5],
    legs: kneeling(0.03),
    arms: 'down',
    head: -0.5,
  });
  for (const side of SIDES) {
    const sz = z(a, sided(P.SHO_L, side));
    put(a, sided(P.ELB_L, side), 0.21 * side, 0.3, sz - 0.02);
    put(a, sided(P.WRI_L, side), 0.21 * side, 0.04, sz + 0.02);
    put(a, sided(P.HAND_L, side), 0.21 * side, 0.03, sz + 0.19);
  }
  return a;
}

const kneel = pose({
  torso: [0.12, 0.5],
  legs: kneeling(0.06),
  arms: 'down',
});

/** The left knee down, the right foot ahead with the hand on its knee. */
const halfKneel = pose({
  torso: [0.22, 0.55, -0.02],
  legs: [kneeling(-0.12), { knee: [0.11, 0.47, 0.36], ankle: [0.11, 0.085, 0.4] }],
  arms: ['down', { wrist: [0.12, 0.5, 0.36], toward: [1, 0, -1], fingers: [0, -0.5, 1] }],
});

/** Off the toes of the left foot onto the right one, into a run. */
const lunge = pose({
  torso: [0.42, 0.82, 0.18],
  legs: [
    { ankle: [0.1, 0.12, -0.25], toward: [0, 0, 1], pitch: 0.6 },
    { ankle: [0.11, 0.085, 0.42], toward: [0, 0, 1] },
  ],
  arms: [
    { wrist: [0.2, 1.05, 0.62], toward: [1, -1, -0.5], fingers: [0, -0.3, 1] },
    { wrist: [0.2, 1, 0.02], toward: [1, -0.5, -0.5], fingers: [0, -1, 0.3] },
  ],
  head: 0.3,
});

// ---- against a wall

const sitWall = pose({
  torso: [-0.2, 0.13],
  legs: [
    { ankle: [0.11, 0.085, 0.84], toward: [0, 1, 0.3], pitch: -1.1, yaw: 0.25 },
    { ankle: [0.13, 0.085, 0.5], toward: [0, 1, 0.4], yaw: 0.1 },
  ],
  arms: [
    { wrist: [0.15, 0.2, 0.3], toward: [1, -0.3, -0.6], fingers: [-0.1, -0.3, 1] },
    { wrist: [0.15, 0.24, 0.26], toward: [1, -0.3, -0.6], fingers: [-0.1, -0.3, 1] },
  ],
  head: 0.25,
});

/** m, z of the rearmost point of the back. */
const backOf = (a: Pose): number =>
  Math.min(...[P.SPINE, P.NECK, P.SHO_L, P.SHO_R, P.PELVIS].map((i) => z(a, i) - RADIUS[i]));

/** m, from the root of a sitting body back to the wall, into which the back presses 1 cm to keep its contact. */
export const SIT_WALL_D = -backOf(sitWall) - 0.01;

/** Halfway down the wall. */
function squatWall(): Pose {
  const a = emptyPose();
  torsoPitched(a, -0.03, 0.52);
  shift(a, TORSO_ALL, 0, 0, -SIT_WALL_D - backOf(a));
  const wristZ = z(a, P.SHO_L) + 0.08;
  const arm: Arm = { wrist: [0.2, 0.42, wristZ], toward: [1, -0.5, -0.5], fingers: [0, -1, 0.2] };
  setLeg(a, 1, { ankle: [0.12, 0.085, 0.32], toward: [0, 0.3, 1], yaw: 0.12 });
  setLeg(a, -1, { ankle: [0.12, 0.085, 0.3], toward: [0, 0.3, 1], yaw: 0.12 });
  for (const side of SIDES) setArm(a, side, arm, 0);
  return a;
}

// ---- on seats

const MOTO_LEGS: Leg = { ankle: [0.21, 0.07, 0.05], toward: [0.7, 0.35, 1], pitch: 0.1, yaw: -0.2 };

export const POSES = {
  prone,
  pushUp: pushUp(),
  allFours: allFours(),
  kneel,
  halfKneel,
  halfKneelM: mirrorPose(halfKneel),
  lunge,
  lungeM: mirrorPose(lunge),
  sitWall,
  sitChair: pose({
    torso: [-0.06, SEAT_H + 0.09],
    legs: { ankle: [0.12, 0.085, 0.47], toward: [0, 0.3, 1], yaw: 0.05 },
    arms: { wrist: [0.13, SEAT_H + 0.14, 0.3], toward: [1, -0.3, -0.6], fingers: [-0.05, -0.25, 1] },
    head: 0.12,
  }),
  sitCar: pose({
    torso: [-0.2, CAR_SEAT_H + 0.09],
    legs: { ankle: [0.13, 0.085, 0.74], toward: [0, 1, 0.4], pitch: -0.3, yaw: 0.05 },
    arms: { wrist: [0.14, CAR_SEAT_H + 0.3, 0.32], toward: [1, -0.3, -0.6], fingers: [-0.05, -0.25, 1] },
    head: 0.18,
  }),
  /** The feet drawn in under the seat in front. */
  sitCarB: pose({
    torso: [-0.16, CAR_SEAT_H + 0.09],
    legs: { ankle: [0.13, 0.085, 0.45], toward: [0, 1, 0.2], yaw: 0.05 },
    arms: { wrist: [0.14, CAR_SEAT_H + 0.3, 0.3], toward: [1, -0.3, -0.6], fingers: [-0.05, -0.25, 1] },
    head: 0.16,
  }),
  /** Arms around the rider's waist. */
  sitMoto: pose({
    torso: [0.16, MOTO_SEAT_H + 0.07, -0.02],
    legs: MOTO_LEGS,
    arms: { wrist: [0.14, MOTO_SEAT_H + 0.27, 0.3], toward: [1, -0.4, -0.3], fingers: [-0.3, -0.2, 1] },
    head: -0.05,
  }),
  /** Hands on the rails behind, with nobody in front. */
  sitMotoR: pose({
    torso: [0.02, MOTO_SEAT_H + 0.07, -0.02],
    legs: MOTO_LEGS,
    arms: { wrist: [0.18, MOTO_SEAT_H + 0.02, -0.06], toward: [1, 0.2, -0.6], fingers: [0, -0.3, 1] },
    head: 0.05,
  }),
  rideMoto: pose({
    torso: [0.3, MOTO_SEAT_H + 0.09],
    legs: { ankle: [0.2, 0.06, 0.16], toward: [0.6, 0.4, 1], pitch: 0.1, yaw: -0.15 },
    arms: { wrist: [0.3, 0.74, 0.66], toward: [1, -0.5, -0.4], fingers: [0, -0.2, 1] },
    head: -0.35,
  }),
  /** The hips reach back for the seat, the chest stays over the feet. */
  chairLower: pose({
    torso: [0.5, SEAT_H + 0.24, 0.07],
    legs: { ankle: [0.12, 0.085, 0.36], toward: [0, 0.3, 1] },
    arms: 'down',
  }),
  /** Nose over the toes, the hips just off the seat. */
  chairLean: pose({
    torso: [0.62, SEAT_H + 0.11, 0.1],
    legs: { ankle: [0.12, 0.085, 0.33], toward: [0, 0.3, 1] },
    arms: { wrist: [0.14, SEAT_H + 0.12, 0.36], toward: [1, -0.3, -0.6], fingers: [0, -0.3, 1] },
  }),
  squatWall: squatWall(),
  scoot: scoot(),
};

/** m, the middle between the hips of who scoots. */
export const SCOOT_HIP = {
  y: (y(POSES.scoot, P.HIP_L) + y(POSES.scoot, P.HIP_R)) / 2,
  z: (z(POSES.scoot, P.HIP_L) + z(POSES.scoot, P.HIP_R)) / 2,
};
