// poses.ts: the key poses of a body on its knees and on seats, built once from the standing one, and a list of all.

import { Vector3 } from 'three';
import type { Particle } from '../shape/body-def';
import { P, RADIUS } from '../skeleton/particles';
import { prone, pushUp, scoot } from './lying-poses';
import {
  armDown,
  emptyPose,
  mirrorPose,
  type Pose,
  placeArm,
  placeFoot,
  placeLeg,
  put,
  SIDES,
  type Side,
  shift,
  sided,
  TORSO_ALL,
  tipHead,
  torsoPitched,
  type Vec,
} from './pose-builder';

/** m, from the seat's surface down to the origin of the pose: the floor, a car's floor, the footpegs. */
export const SEAT_H = 0.45;
export const CAR_SEAT_H = 0.11;
export const MOTO_SEAT_H = 0.5;

// ---- how a pose is described

/** Of one leg. In all vectors here x leads away from the midline, so that one record fits both sides. Angles in rad. */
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

// ---- on hands and knees

/**
 * A knee on the floor at z, the toes tucked under. The ankle bends by 10 degrees only: with the instep flat on the
 * floor it lifts the knee off by up to 14 cm and turns the feet out by 60 degrees.
 */
const kneeling = (z: number): Leg => ({ knee: [0.1, 0.07, z], ankle: [0.1, 0.2, z - 0.396], pitch: 1.6 });

/** The hips come back over the knees while the hands stay where they pressed the chest up. */
function allFours(): Pose {
  const a = pose({ torso: [1.35, 0.5], legs: kneeling(0.03), arms: 'down', head: -0.5 });
  for (const side of SIDES) {
    placeArm(a, side, 0.184 * side, 0.045, 0.6, outward(side, [1, 0, -0.6]), 0, -0.05, 1);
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

/** On the way there: the right foot swings past under the hips. */
const stepUp = pose({
  torso: [0.12, 0.56, -0.06],
  legs: [kneeling(-0.12), { ankle: [0.12, 0.26, 0.26], toward: [0, 0.3, 1], pitch: 0.1 }],
  arms: 'down',
});

/** And from there: up over the right foot while the left one comes past. */
const rise = pose({
  torso: [0.35, 0.78, 0.2],
  legs: [
    { ankle: [0.1, 0.25, 0], toward: [0, 0, 1], pitch: 0.8 },
    { ankle: [0.11, 0.085, 0.4], toward: [0, 0, 1] },
  ],
  arms: 'down',
  head: 0.2,
});

/** Off the toes of the left foot onto the right one, into a run. */
const lunge = pose({
  torso: [0.42, 0.82, 0.34],
  legs: [
    { ankle: [0.1, 0.18, -0.12], toward: [0, 0, 1], pitch: 0.9 },
    { ankle: [0.11, 0.085, 0.42], toward: [0, 0, 1] },
  ],
  arms: [
    { wrist: [0.2, 1.05, 0.78], toward: [1, -1, -0.5], fingers: [0, -0.3, 1] },
    { wrist: [0.2, 1, 0.18], toward: [1, -0.5, -0.5], fingers: [0, -1, 0.3] },
  ],
  head: 0.3,
});

// ---- against a wall

const sitWall = pose({
  torso: [-0.12, 0.13],
  legs: [
    { ankle: [0.11, 0.085, 0.84], toward: [0, 1, 0.3], pitch: -1.1, yaw: 0.25 },
    { ankle: [0.13, 0.085, 0.5], toward: [0, 1, 0.4], yaw: 0.1 },
  ],
  arms: [
    { wrist: [0.15, 0.2, 0.3], toward: [1, -0.3, -0.6], fingers: [-0.1, -0.3, 1] },
    { wrist: [0.15, 0.24, 0.26], toward: [1, -0.3, -0.6], fingers: [-0.1, -0.3, 1] },
  ],
  head: -0.1, // upright, clear of the wall
});

/** m, z of the rearmost point of the back. */
const backOf = (a: Pose): number =>
  Math.min(...[P.SPINE, P.NECK, P.SHO_L, P.SHO_R, P.PELVIS].map((i) => z(a, i) - RADIUS[i]));

/** m, from the root of a sitting body back to the wall, into which the back presses 1 cm to keep its contact. */
export const SIT_WALL_D = -backOf(sitWall) - 0.01;

/** The back against the wall, the hips `hipY` m up. */
function againstWall(hipY: number, arm: Arm): Pose {
  const a = emptyPose();
  torsoPitched(a, -0.03, hipY);
  shift(a, TORSO_ALL, 0, 0, -SIT_WALL_D - backOf(a));
  for (const side of SIDES) {
    setLeg(a, side, { ankle: [0.12, 0.085, 0.24], toward: [0, 0.3, 1], yaw: 0.12 });
    setArm(a, side, arm, 0);
  }
  return a;
}

/** Still on the floor, the feet drawn in and the hands beside the hips. */
const tuckWall = pose({
  torso: [-0.1, 0.14],
  legs: { ankle: [0.12, 0.085, 0.33], toward: [0, 1, 0.3], yaw: 0.12 },
  arms: { wrist: [0.3, 0.05, 0.02], toward: [0.5, 0, -1], fingers: [0.3, -0.1, 1] },
});

/** The back off the wall, the weight over the feet. */
const leaveWall = pose({
  torso: [0.55, 0.66, 0.03],
  legs: { ankle: [0.12, 0.085, 0.25], toward: [0, 0.3, 1], yaw: 0.12 },
  arms: 'down',
  head: 0.3,
});

// ---- on seats

const MOTO_LEGS: Leg = { ankle: [0.21, 0.07, 0.05], toward: [0.7, 0.35, 1], pitch: 0.1, yaw: -0.2 };

export const POSES = {
  prone,
  pushUp: pushUp(),
  allFours: allFours(),
  kneel,
  halfKneel,
  halfKneelM: mirrorPose(halfKneel),
  stepUp,
  stepUpM: mirrorPose(stepUp),
  rise,
  riseM: mirrorPose(rise),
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
    head: 0.3,
  }),
  /** Nose over the toes, the hips just off the seat. */
  chairLean: pose({
    torso: [0.62, SEAT_H + 0.11, 0.13],
    legs: { ankle: [0.12, 0.085, 0.4], toward: [0, 0.3, 1] },
    arms: { wrist: [0.14, SEAT_H + 0.12, 0.36], toward: [1, -0.3, -0.6], fingers: [0, -0.3, 1] },
    head: 0.4,
  }),
  leanWall: againstWall(0.86, 'down'),
  squatWall: againstWall(0.52, { wrist: [0.2, 0.42, 0.05], toward: [1, -0.5, -0.5], fingers: [0, -1, 0.2] }),
  tuckWall,
  leaveWall,
  scoot: scoot(),
};

/** m, the middle between the hips of who scoots. */
export const SCOOT_HIP = {
  y: (y(POSES.scoot, P.HIP_L) + y(POSES.scoot, P.HIP_R)) / 2,
  z: (z(POSES.scoot, P.HIP_L) + z(POSES.scoot, P.HIP_R)) / 2,
};
