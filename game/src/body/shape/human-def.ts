// human-def.ts: what a person is, gathered into one body definition.

import { STRUCTS } from '../anatomy/human-structures';
import { B, BONE_PARTICLES, CUT_NECK, CUT_TORSO, CUTS, NB } from '../skeleton/bones';
import { ANKLE_V2, C_A, C_B, C_GROUP, C_K, C_MAX, C_MIN, NC } from '../skeleton/constraints';
import { computeFrames, LONG_LEN, REST_FRAMES, REST_INV, torsoFrames } from '../skeleton/frames';
import { ARM_TWISTS, BALL_LIMITS, CONES, HINGES, TWISTS } from '../skeleton/limits';
import { FEET, HANDS, LONG_BONES, MASS, NP, P, RADIUS, REST } from '../skeleton/particles';
import {
  ARM_SAMPLES,
  CAP_PAIRS,
  CAPS,
  NSEG,
  PICK_CAPSULES,
  SEG_A,
  SEG_B,
  SEG_GROUP,
  SEG_R,
  SELF_PAIRS,
  TORSO_SECTIONS,
} from '../skeleton/volumes';
import type { BodyDef, CutInfo, Region, RestPoint, SkinBone } from './body-def';
import { HUMAN_BODY, TORSO_RINGS } from './human-mesh';

/**
 * CUTS, CUT_BONES and CUT_INFO share one cut index, so their entries must stay in step: upper
 * arms, forearms, thighs and shins, left before right, then neck, then trunk. LONG_BONES follows
 * the same order for the limbs. The `at` points are rest coordinates typed in as numbers, so
 * moving the mid particle of a long bone in REST means changing its point here too. The skeleton
 * arrays are passed on by reference, not copied.
 */
export const HUMAN: BodyDef = {
  kind: 'human',
  height: 1.75,
  bodyR: 0.2,
  reach: 1.35,
  bloodVolume: 5000,

  NP,
  REST,
  RADIUS,
  MASS,

  ROOT: P.PELVIS,
  CORE: P.SPINE,
  CHEST: P.CHEST,
  HEAD: P.HEAD,
  MOUTH: P.FACE,
  NECK: P.NECK,
  FEET,
  HANDS,
  EXTREMITY: new Set([
    ...[P.ELB_L, P.ELB_R, P.WRI_L, P.WRI_R, P.HAND_L, P.HAND_R, P.FA_L, P.FA_R],
    ...[P.ANK_L, P.ANK_R, P.HEEL_L, P.HEEL_R, P.TOE_L, P.TOE_R],
  ]),
  LUNG: [
    [P.CHEST, 0.45],
    [P.NECK, 0.15],
    [P.SPINE, 0.4],
  ],

  LONG_BONES,
  LONG_LEN,
  NC,
  C_A,
  C_B,
  C_MIN,
  C_MAX,
  C_K,
  C_GROUP,
  ANKLE_V2,

  CONES,
  HINGES,
  TWISTS,
  ARM_TWISTS,
  BALL_LIMITS,
  HEAD_LIMIT: {
    neck: P.NECK,
    head: P.HEAD,
    face: P.FACE,
    fx: [P.SHO_L, P.SHO_R],
    fy: [P.NECK, P.SPINE],
    yaw: 75,
    cut: CUT_NECK,
  },
  DISTAL_DAMP: [
    [P.ELB_L, P.WRI_L, P.HAND_L],
    [P.ELB_R, P.WRI_R, P.HAND_R],
    [P.KNEE_L, P.ANK_L, P.HEEL_L, P.TOE_L],
    [P.KNEE_R, P.ANK_R, P.HEEL_R, P.TOE_R],
    [P.CHEST, P.NECK, P.HEAD, P.FACE],
  ],

  NSEG,
  SEG_A,
  SEG_B,
  SEG_R,
  SEG_GROUP,
  SELF_PAIRS,
  PICK_CAPSULES,
  BODY_COL: {
    rings: TORSO_RINGS,
    sections: TORSO_SECTIONS,
    torsoFrames,
    armSamples: ARM_SAMPLES,
    caps: CAPS,
    capPairs: CAP_PAIRS,
  },

  CUTS,
  CUT_NECK,
  CUT_TORSO,
  CUT_BONES: [
    [B.UPARM1_L, B.UPARM2_L],
    [B.UPARM1_R, B.UPARM2_R],
    [B.FORE1_L, B.FORE2_L],
    [B.FORE1_R, B.FORE2_R],
    [B.THIGH1_L, B.THIGH2_L],
    [B.THIGH1_R, B.THIGH2_R],
    [B.SHIN1_L, B.SHIN2_L],
    [B.SHIN1_R, B.SHIN2_R],
    [B.NECK, B.HEAD],
    [B.PELVIS, B.SPINE],
  ],
  CUT_INFO: [
    ...limbCuts([0.19, 1.28, -0.035], 5, 'a.brachial'),
    ...limbCuts([0.21, 1.01, -0.02], 3, 'a.radial'),
    ...limbCuts([0.095, 0.7125, 0.025], 12, 'a.femoral'),
    ...limbCuts([0.1025, 0.2925, 0.0125], 4, 'a.tibial'),
    { at: [0, 1.565, -0.01], bleed: 30, key: 'a.carotid_l' },
    { at: [0, 1.12, -0.03], bleed: 60, key: 'a.aorta_abd' }, // and the lower vena cava with it
  ],

  NB,
  BONE_PARTICLES,
  CHEST_BONE: B.CHEST,
  HEAD_BONE: B.HEAD,
  computeFrames,
  REST_FRAMES,
  REST_INV,
  STRUCTS,
  BODY: HUMAN_BODY,
  regionOf,
  gutAt,
};

/**
 * Mirrors a cut of the left limb across x = 0, so x must be given positive. [0.19, 1.28, -0.035]
 * with 'a.brachial' gives a.brachial_l at x 0.19 and a.brachial_r at x -0.19. The left comes first
 * because CUT_BONES lists its pairs that way.
 */
function limbCuts([x, y, z]: RestPoint, bleed: number, vessel: string): CutInfo[] {
  return [
    { at: [x, y, z], bleed, key: `${vessel}_l` },
    { at: [-x, y, z], bleed, key: `${vessel}_r` },
  ];
}

/**
 * Relies on the numbering in B: the bones of a limb must form one unbroken run from the first to
 * the last named here, both included. A number outside these runs that is neither head nor neck,
 * such as 25, counts as torso.
 */
export function regionOf(bone: SkinBone): Region {
  if (bone >= B.THIGH1_L && bone <= B.FOOT_L) return 'legL';
  if (bone >= B.THIGH1_R && bone <= B.FOOT_R) return 'legR';
  if (bone >= B.UPARM1_L && bone <= B.HAND_L) return 'armL';
  if (bone >= B.UPARM1_R && bone <= B.HAND_R) return 'armR';
  return bone === B.HEAD || bone === B.NECK ? 'head' : 'torso';
}

/** Front and sides of the belly, from the lower ribs to above the pubic bone. */
export function gutAt({ x, y, z }: { x: number; y: number; z: number }): boolean {
  // The bounds are exclusive, so a point at y = 1.2 is already outside. Front is +z; the limit of
  // -0.02 lets in the flanks just behind the middle.
  return y > 0.93 && y < 1.2 && z > -0.02 && Math.abs(x) < 0.16;
}
