// bones.ts: the 26 skin bones that carry an animal's mesh, and the points where an amputation parts them.

import type { Cut, CutInfo, Particle, Region, RestPoint, SkinBone } from '../../shape/body-def';
import { LEG_LONG, LEGS, Q, type QuadPose, restPoint } from './particles';

/** Trunk and tail: Y towards the head, Z towards the belly. Head: Y up, Z towards the muzzle. X always to the left. */
export const QB = {
  PELVIS: 0,
  SPINE: 1,
  CHEST: 2,
  NECK: 3,
  HEAD: 4,
  TAIL: 5,
} as const;

export const NB = 26;

const FIRST_LEG = 6;
const PER_LEG = 5;

/** Legs as in LEGS; k: two halves of the upper long bone, two of the lower, the paw. Y towards the body. */
export const LEGB = (leg: number, k: number): SkinBone => FIRST_LEG + PER_LEG * leg + k;

/** The particles that drive each skin bone: a blow on the bone is shared among them. */
export const BONE_PARTICLES: readonly (readonly Particle[])[] = [
  [Q.PELVIS, Q.HIP_L, Q.HIP_R],
  [Q.LUMBAR],
  [Q.CHEST, Q.SHO_L, Q.SHO_R],
  [Q.NECK],
  [Q.HEAD, Q.SNOUT, Q.CROWN],
  [Q.TAIL],
  ...LEGS.flatMap((chain) => chain.slice(1).map((end, k) => [chain[k], end])),
];

const LEG_REGIONS = ['legFL', 'legFR', 'legHL', 'legHR'] as const;

export function regionOf(bone: SkinBone): Region {
  if (bone >= FIRST_LEG) return LEG_REGIONS[Math.floor((bone - FIRST_LEG) / PER_LEG)];
  return bone === QB.HEAD || bone === QB.NECK ? 'head' : 'torso';
}

const FORE_L = [Q.ELB_L, Q.RAD_L, Q.WRI_L, Q.FPAW_L];
const FORE_R = [Q.ELB_R, Q.RAD_R, Q.WRI_R, Q.FPAW_R];
const HIND_L = [Q.KNEE_L, Q.TIB_L, Q.HOCK_L, Q.HPAW_L];
const HIND_R = [Q.KNEE_R, Q.TIB_R, Q.HOCK_R, Q.HPAW_R];

/** Legs part at mid-shaft, where the mid particle stays on the stump. Pieces nest. */
export const CUTS: readonly Cut[] = [
  { id: 'foreleg_l', long: 0, piece: FORE_L, child: [Q.RAD_L] },
  { id: 'foreleg_r', long: 1, piece: FORE_R, child: [Q.RAD_R] },
  { id: 'foreleg_l', long: 2, piece: [Q.WRI_L, Q.FPAW_L], child: [Q.FPAW_L] },
  { id: 'foreleg_r', long: 3, piece: [Q.WRI_R, Q.FPAW_R], child: [Q.FPAW_R] },
  { id: 'hindleg_l', long: 4, piece: HIND_L, child: [Q.TIB_L] },
  { id: 'hindleg_r', long: 5, piece: HIND_R, child: [Q.TIB_R] },
  { id: 'hindleg_l', long: 6, piece: [Q.HOCK_L, Q.HPAW_L], child: [Q.HPAW_L] },
  { id: 'hindleg_r', long: 7, piece: [Q.HOCK_R, Q.HPAW_R], child: [Q.HPAW_R] },
  {
    id: 'neck',
    long: -1,
    piece: [Q.HEAD, Q.SNOUT, Q.CROWN],
    child: [],
  },
];

export const CUT_NECK = 8;

/** On the stump and on the piece of each cut. */
export const CUT_BONES: readonly (readonly [SkinBone, SkinBone])[] = CUTS.map(({ long }) => {
  if (long < 0) return [QB.NECK, QB.HEAD];
  const leg = LEG_LONG.findIndex((bones) => bones.some((bone) => bone === long));
  const half = long === LEG_LONG[leg][0] ? 0 : 2;
  return [LEGB(leg, half), LEGB(leg, half + 1)];
});

/** Bleeding grows with the trunk's size: 1 for the large kind. */
export const bleedScale = ({ size }: QuadPose): number => size.rt / 0.27;

export function cutInfo(pose: QuadPose): CutInfo[] {
  const Sz = bleedScale(pose);
  return CUTS.map(({ long }) => {
    if (long < 0) return { at: neckCut(pose), bleed: 30 * Sz, key: 'a.carotid_l' };
    const { mid, id } = pose.LONG_BONES[long];
    const fore = long < 4;
    const upper = long % 4 < 2;
    const bleed = (fore ? 6 : 12) * (upper ? 1 : 0.4) * Sz;
    return { at: restPoint(pose.REST, mid), bleed, key: `a.${id}` };
  });
}

function neckCut({ REST }: QuadPose): RestPoint {
  const between = (axis: number) =>
    REST[3 * Q.NECK + axis] + 0.6 * (REST[3 * Q.HEAD + axis] - REST[3 * Q.NECK + axis]);
  return [between(0), between(1), between(2)];
}
