// groups.ts: the particles of a person by body part. Pairs are left, right.

import type { Particle } from '../shape/body-def';
import { NP, P } from '../skeleton/particles';

type Limbs = readonly [left: readonly Particle[], right: readonly Particle[]];

export const TRUNK_PTS: readonly Particle[] = [
  ...[P.PELVIS, P.HIP_L, P.HIP_R, P.SPINE, P.CHEST, P.NECK, P.SHO_L, P.SHO_R, P.HEAD, P.FACE],
];

/** Knee, ankle, heel, toe. */
export const LEG_PTS: Limbs = [
  [P.KNEE_L, P.ANK_L, P.HEEL_L, P.TOE_L],
  [P.KNEE_R, P.ANK_R, P.HEEL_R, P.TOE_R],
];

export const BOTH_LEGS: readonly Particle[] = LEG_PTS.flat();

/** Elbow, wrist, fingertips. */
export const ARM_PTS: Limbs = [
  [P.ELB_L, P.WRI_L, P.HAND_L],
  [P.ELB_R, P.WRI_R, P.HAND_R],
];

export const FOOT_PTS: readonly Particle[] = [P.ANK_L, P.HEEL_L, P.TOE_L, P.ANK_R, P.HEEL_R, P.TOE_R];

/** 0 left limb, 1 right limb, -1 trunk. */
export const LIMB_SIDE = new Int8Array(NP).fill(-1);
for (const s of [0, 1]) {
  const shafts = [P.HUM_L + s, P.FA_L + s, P.FEM_L + s, P.TIB_L + s];
  for (const i of [...LEG_PTS[s], ...ARM_PTS[s], ...shafts]) LIMB_SIDE[i] = s;
}
