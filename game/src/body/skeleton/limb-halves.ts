// limb-halves.ts: the two skin bones of each long bone, and how far either may twist about its own axis.

import type { SkinBone } from '../shape/body-def';
import { B } from './bones';
import { LONG } from './particles';

const degrees = (d: number) => (d * Math.PI) / 180;

/** How far a half may twist against its reference bone, rad: while its long bone is whole, and once that is broken. */
export type LimbSeg = readonly [
  bone: SkinBone,
  long: number,
  half: 'prox' | 'dist',
  reference: SkinBone,
  whole: number,
  broken: number,
];

/** The limits are given in degrees. */
const row = (...[bone, long, half, reference, whole, broken]: LimbSeg): LimbSeg => [
  bone,
  long,
  half,
  reference,
  degrees(whole),
  degrees(broken),
];

/**
 * In the order their frames are computed: a reference is a trunk or foot bone, or stands in an earlier row. The
 * halves of a whole bone share one twist, or the mesh would wring in mid-shaft; the forearm's lower half turns
 * with the radius.
 */
export const LIMB_SEGS: readonly LimbSeg[] = [
  row(B.UPARM1_L, LONG.HUMERUS_L, 'prox', B.CHEST, 100, 100),
  row(B.UPARM2_L, LONG.HUMERUS_L, 'dist', B.UPARM1_L, 0, 60),
  row(B.FORE1_L, LONG.FOREARM_L, 'prox', B.UPARM2_L, 20, 20),
  row(B.FORE2_L, LONG.FOREARM_L, 'dist', B.FORE1_L, 80, 80),
  row(B.UPARM1_R, LONG.HUMERUS_R, 'prox', B.CHEST, 100, 100),
  row(B.UPARM2_R, LONG.HUMERUS_R, 'dist', B.UPARM1_R, 0, 60),
  row(B.FORE1_R, LONG.FOREARM_R, 'prox', B.UPARM2_R, 20, 20),
  row(B.FORE2_R, LONG.FOREARM_R, 'dist', B.FORE1_R, 80, 80),
  row(B.THIGH1_L, LONG.FEMUR_L, 'prox', B.PELVIS, 75, 75),
  row(B.THIGH2_L, LONG.FEMUR_L, 'dist', B.THIGH1_L, 0, 60),
  row(B.SHIN1_L, LONG.TIBIA_L, 'prox', B.FOOT_L, 35, 35),
  row(B.SHIN2_L, LONG.TIBIA_L, 'dist', B.SHIN1_L, 0, 60),
  row(B.THIGH1_R, LONG.FEMUR_R, 'prox', B.PELVIS, 75, 75),
  row(B.THIGH2_R, LONG.FEMUR_R, 'dist', B.THIGH1_R, 0, 60),
  row(B.SHIN1_R, LONG.TIBIA_R, 'prox', B.FOOT_R, 35, 35),
  row(B.SHIN2_R, LONG.TIBIA_R, 'dist', B.SHIN1_R, 0, 60),
];

/** The same for a hand against the lower half of its forearm, rad. */
export const HAND_TWIST = degrees(18);
