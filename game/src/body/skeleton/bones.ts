// bones.ts: the 25 skin bones that carry a person's mesh, the amputation points, and capsules to pick a body with.

import type { Capsule, Cut, Particle, SkinBone } from '../shape/body-def';
import { P } from './particles';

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
  { id: 'humerus_l', long: 0, piece: ARM_L, child: [P.FA_L] },
  { id: 'humerus_r', long: 1, piece: ARM_R, child: [P.FA_R] },
  { id: 'forearm_l', long: 2, piece: [P.WRI_L, P.HAND_L], child: [P.HAND_L] },
  { id: 'forearm_r', long: 3, piece: [P.WRI_R, P.HAND_R], child: [P.HAND_R] },
  { id: 'femur_l', long: 4, piece: [P.KNEE_L, P.TIB_L, P.ANK_L, P.HEEL_L, P.TOE_L], child: [P.TIB_L] },
  { id: 'femur_r', long: 5, piece: [P.KNEE_R, P.TIB_R, P.ANK_R, P.HEEL_R, P.TOE_R], child: [P.TIB_R] },
  { id: 'tibia_l', long: 6, piece: [P.ANK_L, P.HEEL_L, P.TOE_L], child: [P.HEEL_L, P.TOE_L] },
  { id: 'tibia_r', long: 7, piece: [P.ANK_R, P.HEEL_R, P.TOE_R], child: [P.HEEL_R, P.TOE_R] },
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

const degrees = (d: number) => (d * Math.PI) / 180;

/** How far a half-bone may twist about its own axis against its reference bone, rad. */
export type LimbSeg = readonly [
  bone: SkinBone,
  long: number,
  half: 'prox' | 'dist',
  reference: SkinBone,
  whole: number,
  broken: number,
];

const row = (
  bone: SkinBone,
  long: number,
  half: 'prox' | 'dist',
  reference: SkinBone,
  whole: number,
  broken: number,
): LimbSeg => [bone, long, half, reference, degrees(whole), degrees(broken)];

/**
 * In the order their frames are computed: a reference is a trunk or foot bone, or stands in an earlier row. The
 * halves of a whole bone share one twist, or the mesh would wring in mid-shaft; the forearm's lower half turns
 * with the radius.
 */
export const LIMB_SEGS: readonly LimbSeg[] = [
  row(B.UPARM1_L, 0, 'prox', B.CHEST, 100, 100),
  row(B.UPARM2_L, 0, 'dist', B.UPARM1_L, 0, 60),
  row(B.FORE1_L, 2, 'prox', B.UPARM2_L, 20, 20),
  row(B.FORE2_L, 2, 'dist', B.FORE1_L, 80, 80),
  row(B.UPARM1_R, 1, 'prox', B.CHEST, 100, 100),
  row(B.UPARM2_R, 1, 'dist', B.UPARM1_R, 0, 60),
  row(B.FORE1_R, 3, 'prox', B.UPARM2_R, 20, 20),
  row(B.FORE2_R, 3, 'dist', B.FORE1_R, 80, 80),
  row(B.THIGH1_L, 4, 'prox', B.PELVIS, 75, 75),
  row(B.THIGH2_L, 4, 'dist', B.THIGH1_L, 0, 60),
  row(B.SHIN1_L, 6, 'prox', B.FOOT_L, 35, 35),
  row(B.SHIN2_L, 6, 'dist', B.SHIN1_L, 0, 60),
  row(B.THIGH1_R, 5, 'prox', B.PELVIS, 75, 75),
  row(B.THIGH2_R, 5, 'dist', B.THIGH1_R, 0, 60),
  row(B.SHIN1_R, 7, 'prox', B.FOOT_R, 35, 35),
  row(B.SHIN2_R, 7, 'dist', B.SHIN1_R, 0, 60),
];

/** The same for a hand against the lower half of its forearm, rad. */
export const HAND_TWIST = degrees(18);

/** The first capsule that ends at a particle also names that particle's neighbour, for ropes and weights. */
export const PICK_CAPSULES: readonly Capsule[] = [
  [P.PELVIS, P.SPINE, 0.14],
  [P.SPINE, P.CHEST, 0.15],
  [P.CHEST, P.NECK, 0.13],
  [P.HIP_L, P.HIP_R, 0.12],
  [P.NECK, P.HEAD, 0.06],
  [P.HEAD, P.HEAD, 0.11],
  ...limbCapsules(arm, [0.06, 0.05, 0.045, 0.04, 0.045]),
  ...limbCapsules(leg, [0.09, 0.075, 0.06, 0.05, 0.05]),
];

function limbCapsules(chain: (s: 0 | 1) => Particle[][], radii: number[]): Capsule[] {
  // The last two particles of a link: a foot's capsule runs from heel to toe.
  const side = (s: 0 | 1) => chain(s).map((link, i): Capsule => [link.at(-2)!, link.at(-1)!, radii[i]]);
  return [...side(0), ...side(1)];
}
