// particles.ts: the 32 point masses of a four-legged mammal, standing square, in two sizes.

import type { LongBone, Particle, QuadSize, RestPoint } from '../../shape/body-def';

/** Main particles first, then the mid-shafts of the long bones. Every left particle stands before its right twin. */
export const Q = {
  PELVIS: 0, // sacrum, top of the croup
  HIP_L: 1,
  HIP_R: 2,
  LUMBAR: 3, // the loin, middle of the back
  CHEST: 4, // middle of the rib cage
  SHO_L: 5,
  SHO_R: 6,
  NECK: 7, // its base
  HEAD: 8,
  SNOUT: 9, // tip of the muzzle
  CROWN: 10,
  TAIL: 11, // its tip
  ELB_L: 12,
  ELB_R: 13,
  WRI_L: 14,
  WRI_R: 15,
  FPAW_L: 16,
  FPAW_R: 17,
  KNEE_L: 18,
  KNEE_R: 19,
  HOCK_L: 20,
  HOCK_R: 21,
  HPAW_L: 22,
  HPAW_R: 23,
  HUM_L: 24,
  HUM_R: 25,
  RAD_L: 26,
  RAD_R: 27,
  FEM_L: 28,
  FEM_R: 29,
  TIB_L: 30,
  TIB_R: 31,
} as const;

export const NP = 32;

export type QuadKind = 'animal_l' | 'animal_s';

export const SIZES: Readonly<Record<QuadKind, QuadSize>> = {
  animal_l: {
    H: 1.0,
    len: 1.0,
    w: 0.19,
    rt: 0.27,
    hs: 0.15,
    neck: 0.36,
    neckRise: 0.05,
    tail: 0.14,
    legR: 0.075,
    paw: 0.08,
    mass: 220,
    volume: 13000,
    fur: [0x4a3526, 0x5b4331, 0x2e2119, 0x1c1714],
    furDark: 0x2e2119,
  },
  animal_s: {
    H: 0.56,
    len: 0.52,
    w: 0.08,
    rt: 0.125,
    hs: 0.075,
    neck: 0.19,
    neckRise: 0.06,
    tail: 0.28,
    legR: 0.032,
    paw: 0.036,
    mass: 28,
    volume: 2000,
    fur: [0x8a6b4a, 0xb89c7a, 0x6a5038, 0x2a221c],
    furDark: 0x6a5038,
  },
};

/** Joints and mid-shafts from the body to the paw: front left, front right, hind left, hind right. */
export const LEGS = [
  [Q.SHO_L, Q.HUM_L, Q.ELB_L, Q.RAD_L, Q.WRI_L, Q.FPAW_L],
  [Q.SHO_R, Q.HUM_R, Q.ELB_R, Q.RAD_R, Q.WRI_R, Q.FPAW_R],
  [Q.HIP_L, Q.FEM_L, Q.KNEE_L, Q.TIB_L, Q.HOCK_L, Q.HPAW_L],
  [Q.HIP_R, Q.FEM_R, Q.KNEE_R, Q.TIB_R, Q.HOCK_R, Q.HPAW_R],
] as const;

/** Upper and lower long bone of each leg. Fractures and the cuts through the legs have the same places. */
export const LEG_LONG = [
  [0, 2],
  [1, 3],
  [4, 6],
  [5, 7],
] as const;

/** What the rest of a body definition is worked out from. */
export interface QuadPose {
  kind: QuadKind;
  size: QuadSize;
  REST: Float32Array; // m
  RADIUS: Float32Array; // m
  MASS: Float32Array; // kg
  LONG_BONES: readonly LongBone[];
  LONG_LEN: Float32Array; // m
}

/** x, y, z (m), collision radius (m) and share of the nominal mass; the right side mirrors the left. */
type Row = readonly [Particle, number, number, number, number, number];

export function quadPose(kind: QuadKind): QuadPose {
  const size = SIZES[kind];
  const REST = new Float32Array(3 * NP);
  const RADIUS = new Float32Array(NP);
  const MASS = new Float32Array(NP);
  const place = (i: Particle, x: number, y: number, z: number, radius: number, mass: number) => {
    REST.set([x, y, z], 3 * i);
    RADIUS[i] = radius;
    MASS[i] = mass;
  };
  for (const [i, x, y, z, radius, share] of joints(size)) {
    place(i, x, y, z, radius, share * size.mass);
    if (x !== 0) place(i + 1, -x, y, z, radius, share * size.mass);
  }
  const LONG_BONES = longBones(size);
  for (const { prox, mid, dist, r, m } of LONG_BONES) {
    const middle = (axis: number) => (REST[3 * prox + axis] + REST[3 * dist + axis]) / 2;
    place(mid, middle(0), middle(1), middle(2), r, m);
  }
  const LONG_LEN = Float32Array.from(LONG_BONES, ({ prox, dist }) => restDist(REST, prox, dist));
  return { kind, size, REST, RADIUS, MASS, LONG_BONES, LONG_LEN };
}

function joints({ H, len, w, rt, hs, neck, neckRise, tail, legR, paw }: QuadSize): Row[] {
  const back = -len / 2; // z of the hips
  const front = len / 2; // and of the shoulders
  const headY = 0.98 * H + neckRise + 0.45 * neck;
  const headZ = front + 0.08 * H + 0.85 * neck;
  return [
    [Q.PELVIS, 0, 0.96 * H, back - 0.02 * H, 0.78 * rt, 0.1],
    [Q.HIP_L, w, 0.8 * H, back, 1.3 * legR, 0.07],
    [Q.LUMBAR, 0, 0.9 * H, 0.1 * back, 0.92 * rt, 0.15],
    [Q.CHEST, 0, 0.8 * H, front - 0.06 * H, rt, 0.2],
    [Q.SHO_L, 0.95 * w, 0.72 * H, front, 1.2 * legR, 0.05],
    [Q.NECK, 0, 0.98 * H, front + 0.08 * H, 0.62 * rt, 0.05],
    [Q.HEAD, 0, headY, headZ, hs, 0.05],
    [Q.SNOUT, 0, headY - 0.3 * hs, headZ + 1.55 * hs, 0.42 * hs, 0.008],
    [Q.CROWN, 0, headY + 0.75 * hs, headZ - 0.15 * hs, 0.45 * hs, 0.006],
    [Q.TAIL, 0, 0.8 * H, back - 0.06 * H - tail, 0.6 * legR, 0.006],
    [Q.ELB_L, w, 0.47 * H, front - 0.07 * H, legR, 0.02],
    [Q.WRI_L, 0.95 * w, 0.16 * H, front - 0.02 * H, 0.8 * legR, 0.008],
    [Q.FPAW_L, 0.95 * w, 0.45 * paw, front + 0.03 * H, 0.45 * paw, 0.004],
    [Q.KNEE_L, 1.05 * w, 0.52 * H, back + 0.14 * H, 1.05 * legR, 0.03],
    [Q.HOCK_L, 0.95 * w, 0.22 * H, back - 0.1 * H, 0.75 * legR, 0.01],
    [Q.HPAW_L, 0.95 * w, 0.45 * paw, back - 0.02 * H, 0.45 * paw, 0.004],
  ];
}

/** Upper and lower bone of a leg share one name: they are reported as one injury. */
function longBones({ legR, mass }: QuadSize): LongBone[] {
  const pair = (
    name: string,
    [prox, mid, dist]: readonly [Particle, Particle, Particle],
    r: number,
    share: number,
  ): LongBone[] => {
    const traits = { r: r * legR, m: share * mass, limb: 'leg' as const };
    return [
      { id: `${name}_l`, prox, mid, dist, ...traits },
      { id: `${name}_r`, prox: prox + 1, mid: mid + 1, dist: dist + 1, ...traits },
    ];
  };
  return [
    ...pair('foreleg', [Q.SHO_L, Q.HUM_L, Q.ELB_L], 1.05, 0.025),
    ...pair('foreleg', [Q.ELB_L, Q.RAD_L, Q.WRI_L], 0.85, 0.012),
    ...pair('hindleg', [Q.HIP_L, Q.FEM_L, Q.KNEE_L], 1.3, 0.04),
    ...pair('hindleg', [Q.KNEE_L, Q.TIB_L, Q.HOCK_L], 0.9, 0.015),
  ];
}

export const restPoint = (rest: Float32Array, i: Particle): RestPoint => [
  rest[3 * i],
  rest[3 * i + 1],
  rest[3 * i + 2],
];

/** Distance between two particles in the rest pose, m. */
export function restDist(rest: Float32Array, a: Particle, b: Particle): number {
  return Math.hypot(
    rest[3 * a] - rest[3 * b],
    rest[3 * a + 1] - rest[3 * b + 1],
    rest[3 * a + 2] - rest[3 * b + 2],
  );
}
