// bones.ts: the 25 skin bones that carry a person's mesh, and the points where an amputation parts them.

import type { Cut, Particle } from '../shape/body-def';
import { LONG, P } from './particles';

/**
 * Every long bone is drawn by two skin bones, so that the mesh bends at a fracture. Local axes: X the body's left,
 * Y along the bone towards its proximal end, Z forwards.
 */
export const B = {
  PELVIS: 0,
  SPINE: 1, // the waist
  CHEST: 2,
  NECK: 3,
  HEAD: 4,
  UPARM1_L: 5,
  UPARM2_L: 6,
  FORE1_L: 7,
  FORE2_L: 8,
  HAND_L: 9,
  UPARM1_R: 10,
  UPARM2_R: 11,
  FORE1_R: 12,
  FORE2_R: 13,
  HAND_R: 14,
  THIGH1_L: 15,
  THIGH2_L: 16,
  SHIN1_L: 17,
  SHIN2_L: 18,
  FOOT_L: 19,
  THIGH1_R: 20,
  THIGH2_R: 21,
  SHIN1_R: 22,
  SHIN2_R: 23,
  FOOT_R: 24,
} as const;

export const NB = 25;

/** The particles that drive each skin bone: a blow on the bone is shared among them. */
export const BONE_PARTICLES: readonly (readonly Particle[])[] = [
  [P.PELVIS, P.HIP_L, P.HIP_R],
  [P.SPINE],
  [P.CHEST, P.SHO_L, P.SHO_R],
  [P.NECK],
  [P.HEAD, P.FACE],
  ...arm(0),
  ...arm(1),
  ...leg(0),
  ...leg(1),
];

function arm(s: 0 | 1): Particle[][] {
  const [sho, hum, elb] = [P.SHO_L + s, P.HUM_L + s, P.ELB_L + s];
  const [fore, wrist, hand] = [P.FA_L + s, P.WRI_L + s, P.HAND_L + s];
  return [
    [sho, hum],
    [hum, elb],
    [elb, fore],
    [fore, wrist],
    [wrist, hand],
  ];
}

function leg(s: 0 | 1): Particle[][] {
  const [hip, fem, knee, tib, ankle] = [P.HIP_L + s, P.FEM_L + s, P.KNEE_L + s, P.TIB_L + s, P.ANK_L + s];
  return [
    [hip, fem],
    [fem, knee],
    [knee, tib],
    [tib, ankle],
    [ankle, P.HEEL_L + s, P.TOE_L + s],
  ];
}

const ARM_L = [P.ELB_L, P.FA_L, P.WRI_L, P.HAND_L];
const ARM_R = [P.ELB_R, P.FA_R, P.WRI_R, P.HAND_R];

/** Limbs part at mid-shaft, where the mid particle stays on the stump. Pieces nest: a forearm lies in its arm's. */
export const CUTS: readonly Cut[] = [
  { id: 'humerus_l', long: LONG.HUMERUS_L, piece: ARM_L, child: [P.FA_L] },
  { id: 'humerus_r', long: LONG.HUMERUS_R, piece: ARM_R, child: [P.FA_R] },
  { id: 'forearm_l', long: LONG.FOREARM_L, piece: [P.WRI_L, P.HAND_L], child: [P.HAND_L] },
  { id: 'forearm_r', long: LONG.FOREARM_R, piece: [P.WRI_R, P.HAND_R], child: [P.HAND_R] },
  {
    id: 'femur_l',
    long: LONG.FEMUR_L,
    piece: [P.KNEE_L, P.TIB_L, P.ANK_L, P.HEEL_L, P.TOE_L],
    child: [P.TIB_L],
  },
  {
    id: 'femur_r',
    long: LONG.FEMUR_R,
    piece: [P.KNEE_R, P.TIB_R, P.ANK_R, P.HEEL_R, P.TOE_R],
    child: [P.TIB_R],
  },
  { id: 'tibia_l', long: LONG.TIBIA_L, piece: [P.ANK_L, P.HEEL_L, P.TOE_L], child: [P.HEEL_L, P.TOE_L] },
  { id: 'tibia_r', long: LONG.TIBIA_R, piece: [P.ANK_R, P.HEEL_R, P.TOE_R], child: [P.HEEL_R, P.TOE_R] },
  { id: 'neck', long: -1, piece: [P.HEAD, P.FACE], child: [] },
  {
    // Physically the trunk parts between PELVIS and SPINE; the skin anywhere from lower belly to lower chest.
    id: 'torso',
    long: -1,
    piece: [
      ...[P.SPINE, P.CHEST, P.NECK, P.SHO_L, P.SHO_R, P.HEAD, P.FACE, P.ELB_L, P.ELB_R],
      ...[P.WRI_L, P.WRI_R, P.HAND_L, P.HAND_R, P.HUM_L, P.HUM_R, P.FA_L, P.FA_R],
    ],
    child: [],
    axis: [P.PELVIS, P.NECK],
    range: [0.06, 0.64],
    skin: [B.PELVIS, B.SPINE, B.CHEST],
  },
];

export const CUT_NECK = 8;
export const CUT_TORSO = 9;
