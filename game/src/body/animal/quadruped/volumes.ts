// volumes.ts: what of an animal collides, with the world and with its own body, and what of it can be picked.

import type { BodyDef, Capsule, Particle } from '../../shape/body-def';
import { LEGS, Q, type QuadPose } from './particles';

/** Every member of the first list with every member of the second, flat. */
const cross = (first: readonly Particle[], second: readonly Particle[]): Particle[] =>
  first.flatMap((a) => second.flatMap((b) => [a, b]));

type Segments = Pick<BodyDef, 'NSEG' | 'SEG_A' | 'SEG_B' | 'SEG_R' | 'SEG_GROUP'>;

// Groups: 0 always, 1 + i while long bone i is whole, -(1 + i) broken. The first particle is the proximal one: a
// stuck segment leaves a box on its side.
type Segment = readonly [a: Particle, b: Particle, radius: number, group: number];

/** Bone segments against boxes and other bodies. */
export function quadSegments({ LONG_BONES, size: { rt, hs, legR } }: QuadPose): Segments {
  const rows: Segment[] = [
    ...LONG_BONES.flatMap(({ prox, mid, dist, r }, i): Segment[] => [
      [prox, dist, 0.9 * r, 1 + i],
      [prox, mid, 0.9 * r, -(1 + i)],
      [mid, dist, 0.9 * r, -(1 + i)],
    ]),
    ...[0, 1].flatMap((s): Segment[] => [
      [Q.WRI_L + s, Q.FPAW_L + s, 0.7 * legR, 0],
      [Q.HOCK_L + s, Q.HPAW_L + s, 0.7 * legR, 0],
    ]),
    [Q.PELVIS, Q.LUMBAR, 0.8 * rt, 0],
    [Q.LUMBAR, Q.CHEST, 0.85 * rt, 0],
    [Q.CHEST, Q.NECK, 0.6 * rt, 0],
    [Q.NECK, Q.HEAD, 0.7 * hs, 0],
    [Q.HEAD, Q.SNOUT, 0.45 * hs, 0],
    [Q.PELVIS, Q.TAIL, 0.4 * legR, 0],
  ];
  return {
    NSEG: rows.length,
    SEG_A: Int16Array.from(rows, (row) => row[0]),
    SEG_B: Int16Array.from(rows, (row) => row[1]),
    SEG_R: Float32Array.from(rows, (row) => row[2]), // m
    SEG_GROUP: Int8Array.from(rows, (row) => row[3]),
  };
}

const FL = [Q.ELB_L, Q.WRI_L, Q.FPAW_L, Q.RAD_L];
const FR = [Q.ELB_R, Q.WRI_R, Q.FPAW_R, Q.RAD_R];
const HL = [Q.KNEE_L, Q.HOCK_L, Q.HPAW_L, Q.TIB_L];
const HR = [Q.KNEE_R, Q.HOCK_R, Q.HPAW_R, Q.TIB_R];
const FORE_FEET = [Q.WRI_L, Q.FPAW_L, Q.WRI_R, Q.FPAW_R];
const HIND_FEET = [Q.HOCK_L, Q.HPAW_L, Q.HOCK_R, Q.HPAW_R];

/** Particles that push apart, two a pair. Neighbours overlap at every joint and are never listed. */
export const SELF_PAIRS = Int16Array.from([
  ...cross(FL, FR),
  ...cross(HL, HR),
  ...cross([...FL, ...FR], [...HL, ...HR]),
  ...cross([...FORE_FEET, ...HIND_FEET], [Q.LUMBAR]), // curled up
  ...cross([Q.FPAW_L, Q.FPAW_R, Q.WRI_L, Q.WRI_R], [Q.HEAD, Q.SNOUT]),
]);

const LEG_RADII = [1.3, 1.2, 1, 0.9, 0.8]; // of the leg's radius

/** The first capsule that ends at a particle also names that particle's neighbour, for ropes and weights. */
export const pickCapsules = ({ size: { rt, hs, legR } }: QuadPose): Capsule[] => [
  [Q.PELVIS, Q.LUMBAR, 0.95 * rt],
  [Q.LUMBAR, Q.CHEST, 1.05 * rt],
  [Q.CHEST, Q.NECK, 0.7 * rt],
  [Q.NECK, Q.HEAD, 0.8 * hs],
  [Q.HEAD, Q.SNOUT, 0.6 * hs],
  [Q.PELVIS, Q.TAIL, 0.5 * legR],
  ...LEGS.flatMap((chain) => LEG_RADII.map((r, k): Capsule => [chain[k], chain[k + 1], r * legR])),
];
