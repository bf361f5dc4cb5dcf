// particles.ts: the 32 point masses of a person, in the rest pose: a standing adult of 1.75 m with hanging arms.

import type { LongBone, Pair, Particle, RestPoint } from '../shape/body-def';

/** Main particles first, then the mid-shafts of the long bones. Every left particle stands before its right twin. */
export const P = {
  PELVIS: 0, // sacrum, above and behind the hips
  HIP_L: 1,
  HIP_R: 2,
  SPINE: 3, // T12 to L1
  CHEST: 4, // in front of the breastbone, which gives the rib cage its depth
  NECK: 5, // C7
  SHO_L: 6,
  SHO_R: 7,
  HEAD: 8,
  FACE: 9, // tip of the nose
  ELB_L: 10,
  ELB_R: 11,
  WRI_L: 12,
  WRI_R: 13,
  HAND_L: 14, // fingertips
  HAND_R: 15,
  KNEE_L: 16,
  KNEE_R: 17,
  ANK_L: 18,
  ANK_R: 19,
  HEEL_L: 20,
  HEEL_R: 21,
  TOE_L: 22,
  TOE_R: 23,
  HUM_L: 24,
  HUM_R: 25,
  FA_L: 26,
  FA_R: 27,
  FEM_L: 28,
  FEM_R: 29,
  TIB_L: 30,
  TIB_R: 31,
} as const;

export const NP = 32;

/** x, y, z (m), collision radius (m) and mass (kg) of the main particles; the right side mirrors the left. */
const MAIN: readonly (readonly [Particle, number, number, number, number, number])[] = [
  [P.PELVIS, 0, 1.0, -0.035, 0.1, 6],
  [P.HIP_L, 0.09, 0.925, 0.02, 0.075, 4],
  [P.SPINE, 0, 1.17, -0.045, 0.105, 7],
  [P.CHEST, 0, 1.33, 0.045, 0.11, 9],
  [P.NECK, 0, 1.48, -0.035, 0.055, 3],
  [P.SHO_L, 0.175, 1.425, -0.025, 0.06, 3],
  [P.HEAD, 0, 1.635, 0.005, 0.095, 5],
  [P.FACE, 0, 1.62, 0.095, 0.04, 0.5],
  [P.ELB_L, 0.205, 1.135, -0.045, 0.04, 1.6],
  [P.WRI_L, 0.215, 0.885, 0.005, 0.032, 1.1],
  [P.HAND_L, 0.215, 0.715, 0.02, 0.04, 0.45],
  [P.KNEE_L, 0.1, 0.5, 0.03, 0.055, 3.5],
  [P.ANK_L, 0.105, 0.085, -0.005, 0.045, 1.3],
  [P.HEEL_L, 0.105, 0.035, -0.06, 0.035, 0.4],
  [P.TOE_L, 0.115, 0.03, 0.17, 0.035, 0.5],
];

const limb = (
  id: string,
  ends: readonly [Particle, Particle, Particle],
  r: number,
  m: number,
  kind: 'arm' | 'leg',
): Required<LongBone>[] => [
  { id: `${id}_l`, prox: ends[0], mid: ends[1], dist: ends[2], r, m, side: 1, limb: kind },
  { id: `${id}_r`, prox: ends[0] + 1, mid: ends[1] + 1, dist: ends[2] + 1, r, m, side: -1, limb: kind },
];

/** Places in LONG_BONES. Fractures and the cuts through the limbs have the same ones. */
export const LONG = {
  HUMERUS_L: 0,
  HUMERUS_R: 1,
  FOREARM_L: 2,
  FOREARM_R: 3,
  FEMUR_L: 4,
  FEMUR_R: 5,
  TIBIA_L: 6,
  TIBIA_R: 7,
} as const;

export const LONG_BONES: readonly Required<LongBone>[] = [
  ...limb('humerus', [P.SHO_L, P.HUM_L, P.ELB_L], 0.045, 2.0, 'arm'),
  ...limb('forearm', [P.ELB_L, P.FA_L, P.WRI_L], 0.038, 1.3, 'arm'),
  ...limb('femur', [P.HIP_L, P.FEM_L, P.KNEE_L], 0.075, 6.0, 'leg'),
  ...limb('tibia', [P.KNEE_L, P.TIB_L, P.ANK_L], 0.055, 3.0, 'leg'),
];

export const REST = new Float32Array(NP * 3);
export const RADIUS = new Float32Array(NP);
export const MASS = new Float32Array(NP);

const place = (i: Particle, x: number, y: number, z: number, radius: number, mass: number) => {
  REST.set([x, y, z], 3 * i);
  RADIUS[i] = radius;
  MASS[i] = mass;
};

for (const [i, x, y, z, radius, mass] of MAIN) {
  place(i, x, y, z, radius, mass);
  if (x !== 0) place(i + 1, -x, y, z, radius, mass);
}
for (const { prox, mid, dist, r, m } of LONG_BONES) {
  const middle = (axis: number) => (REST[3 * prox + axis] + REST[3 * dist + axis]) / 2;
  place(mid, middle(0), middle(1), middle(2), r, m);
}

export const restPoint = (i: Particle): RestPoint => [REST[3 * i], REST[3 * i + 1], REST[3 * i + 2]];

/** Distance between two particles in the rest pose, m. */
export function restDist(a: Particle, b: Particle): number {
  return Math.hypot(
    REST[3 * a] - REST[3 * b],
    REST[3 * a + 1] - REST[3 * b + 1],
    REST[3 * a + 2] - REST[3 * b + 2],
  );
}

/** Ankle, heel, toe; left first. */
export const FEET: readonly (readonly Particle[])[] = [
  [P.ANK_L, P.HEEL_L, P.TOE_L],
  [P.ANK_R, P.HEEL_R, P.TOE_R],
];

/** Wrist, fingertips; left first. */
export const HANDS: readonly Pair[] = [
  [P.WRI_L, P.HAND_L],
  [P.WRI_R, P.HAND_R],
];
