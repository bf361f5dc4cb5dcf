// limits.ts: how far a person's joints may turn. Degrees; the solver converts them.

import type { ArmTwist, BallLimit, Cone, Hinge, LegTwist, PairFrame } from '../shape/body-def';
import { B, CUT_NECK, CUT_TORSO } from './bones';
import { LONG, P } from './particles';

// Both sides measure against the same frame.
const PELVIS: PairFrame = { fx: [P.HIP_L, P.HIP_R], fy: [P.PELVIS, P.HIP_L] };
const THORAX: PairFrame = { fx: [P.SHO_L, P.SHO_R], fy: [P.NECK, P.SPINE] };

/** Swing of hips and shoulders. */
export const CONES: readonly Cone[] = [
  { j: P.HIP_L, c: P.KNEE_L, ...PELVIS, side: 1, pitch: [-22, 125], roll: [-25, 50], lb: LONG.FEMUR_L },
  { j: P.HIP_R, c: P.KNEE_R, ...PELVIS, side: -1, pitch: [-22, 125], roll: [-25, 50], lb: LONG.FEMUR_R },
  { j: P.SHO_L, c: P.ELB_L, ...THORAX, side: 1, pitch: [-55, 178], roll: [-30, 88], lb: LONG.HUMERUS_L },
  { j: P.SHO_R, c: P.ELB_R, ...THORAX, side: -1, pitch: [-55, 178], roll: [-30, 88], lb: LONG.HUMERUS_R },
];

/** A knee stays in front of its leg, an elbow behind its arm. */
export const HINGES: readonly Hinge[] = [
  {
    a: P.HIP_L,
    b: P.KNEE_L,
    c: P.ANK_L,
    sign: 1,
    rx: PELVIS.fx,
    ry: PELVIS.fy,
    foot: [P.HEEL_L, P.TOE_L],
  },
  {
    a: P.HIP_R,
    b: P.KNEE_R,
    c: P.ANK_R,
    sign: 1,
    rx: PELVIS.fx,
    ry: PELVIS.fy,
    foot: [P.HEEL_R, P.TOE_R],
  },
  { a: P.SHO_L, b: P.ELB_L, c: P.WRI_L, sign: -1, rbone: B.UPARM1_L },
  { a: P.SHO_R, b: P.ELB_R, c: P.WRI_R, sign: -1, rbone: B.UPARM1_R },
];

/** Rotation of the hip, with that of the lower leg at a bent knee. */
export const TWISTS: readonly LegTwist[] = [
  {
    a: P.HIP_L,
    b: P.ANK_L,
    f0: P.HEEL_L,
    f1: P.TOE_L,
    ...PELVIS,
    lim: 60,
    move: [P.KNEE_L, P.HEEL_L, P.TOE_L],
    legs: [LONG.FEMUR_L, LONG.TIBIA_L],
  },
  {
    a: P.HIP_R,
    b: P.ANK_R,
    f0: P.HEEL_R,
    f1: P.TOE_R,
    ...PELVIS,
    lim: 60,
    move: [P.KNEE_R, P.HEEL_R, P.TOE_R],
    legs: [LONG.FEMUR_R, LONG.TIBIA_R],
  },
];

export const ARM_TWISTS: readonly ArmTwist[] = [
  {
    s: P.SHO_L,
    e: P.ELB_L,
    w: P.WRI_L,
    h: P.HAND_L,
    ...THORAX,
    side: 1,
    rot: [-95, 85],
    arm: [LONG.HUMERUS_L, LONG.FOREARM_L],
  },
  {
    s: P.SHO_R,
    e: P.ELB_R,
    w: P.WRI_R,
    h: P.HAND_R,
    ...THORAX,
    side: -1,
    rot: [-95, 85],
    arm: [LONG.HUMERUS_R, LONG.FOREARM_R],
  },
];

/** The rib cage on the pelvis, and the head on the rib cage. How far the face turns stands in HEAD_LIMIT. */
export const BALL_LIMITS: readonly BallLimit[] = [
  {
    pf: { p: [P.HIP_L, P.HIP_R], s: [P.PELVIS, P.HIP_L] },
    cf: { p: [P.SHO_L, P.SHO_R], s: [P.NECK, P.SPINE] },
    pivot: P.SPINE,
    par: [P.PELVIS, P.HIP_L, P.HIP_R],
    ch: [P.CHEST, P.NECK, P.SHO_L, P.SHO_R],
    opt: { cut: CUT_NECK, pts: [P.HEAD, P.FACE] },
    flex: [-30, 75],
    lat: 35,
    twist: 45,
    share: 0.5,
    cut: CUT_TORSO,
  },
  {
    pf: { p: [P.SHO_L, P.SHO_R], s: [P.NECK, P.SPINE] },
    cf: { p: [P.HEAD, P.NECK], s: [P.FACE, P.HEAD], yz: true },
    pivot: P.NECK,
    par: [],
    ch: [P.HEAD, P.FACE],
    opt: null,
    flex: [-60, 60],
    lat: 41,
    twist: null,
    share: 1,
    cut: CUT_NECK,
  },
];
