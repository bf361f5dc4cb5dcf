// volumes.ts: what of a person collides, with the world and with the person's own body, and what of it can be picked.

import type { ArmSample, Capsule, Particle, SkinBone, TorsoSection } from '../shape/body-def';
import { B, BONE_PARTICLES } from './bones';
import { LONG_BONES, P } from './particles';

/** Every member of the first list with every member of the second, flat. */
const cross = (first: readonly number[], second: readonly number[]): number[] =>
  first.flatMap((a) => second.flatMap((b) => [a, b]));

// Bone segments against boxes and other bodies. Groups: 0 always, 1 + i while long bone i is whole, -(1 + i) broken.
// The first particle is the proximal one: a stuck segment leaves a box on its side.
type Segment = readonly [a: Particle, b: Particle, radius: number, group: number];

const shafts = LONG_BONES.flatMap(({ prox, mid, dist, r }, i): Segment[] => [
  [prox, dist, 0.9 * r, 1 + i],
  [prox, mid, 0.9 * r, -(1 + i)],
  [mid, dist, 0.9 * r, -(1 + i)],
]);

const outer = (s: 0 | 1): Segment[] => [
  [P.WRI_L + s, P.HAND_L + s, 0.035, 0],
  [P.ANK_L + s, P.TOE_L + s, 0.04, 0],
  [P.CHEST, P.SHO_L + s, 0.06, 0],
];

const segments: readonly Segment[] = [
  ...shafts,
  ...outer(0),
  ...outer(1),
  [P.PELVIS, P.SPINE, 0.1, 0],
  [P.SPINE, P.CHEST, 0.1, 0],
  [P.CHEST, P.NECK, 0.07, 0],
  [P.NECK, P.HEAD, 0.05, 0],
  [P.HIP_L, P.HIP_R, 0.07, 0],
  [P.SHO_L, P.SHO_R, 0.05, 0],
];

export const NSEG = segments.length;
export const SEG_A = Int16Array.from(segments, (seg) => seg[0]);
export const SEG_B = Int16Array.from(segments, (seg) => seg[1]);
export const SEG_R = Float32Array.from(segments, (seg) => seg[2]); // m
export const SEG_GROUP = Int8Array.from(segments, (seg) => seg[3]);

const ARMS = [
  ...[P.ELB_L, P.WRI_L, P.HAND_L, P.HUM_L, P.FA_L],
  ...[P.ELB_R, P.WRI_R, P.HAND_R, P.HUM_R, P.FA_R],
];

/** Particles that push apart. Neighbours overlap at every joint and are never listed. */
export const SELF_PAIRS = Int16Array.from([
  ...cross(ARMS, [P.PELVIS, P.SPINE, P.CHEST, P.HIP_L, P.HIP_R]),
  ...cross(ARMS, [P.HEAD, P.FACE]),
  ...cross([P.WRI_L, P.HAND_L, P.FA_L], [P.WRI_R, P.HAND_R, P.FA_R]),
  ...cross(
    [P.WRI_L, P.HAND_L, P.FA_L, P.ELB_L, P.WRI_R, P.HAND_R, P.FA_R, P.ELB_R],
    [P.FEM_L, P.KNEE_L, P.TIB_L, P.FEM_R, P.KNEE_R, P.TIB_R],
  ),
  ...cross([P.KNEE_L, P.ANK_L, P.FEM_L, P.TIB_L, P.TOE_L], [P.KNEE_R, P.ANK_R, P.FEM_R, P.TIB_R, P.TOE_R]),
  ...cross([P.KNEE_L, P.TIB_L, P.ANK_L, P.KNEE_R, P.TIB_R, P.ANK_R], [P.SPINE, P.CHEST]), // curled up
]);

/** Rows of CAPS: thigh, shin, foot, upper arm, forearm and hand of each side. */
export const CAP = {
  THL: 0,
  SHL: 1,
  FTL: 2,
  THR: 3,
  SHR: 4,
  FTR: 5,
  UAL: 6,
  FAL: 7,
  HDL: 8,
  UAR: 9,
  FAR: 10,
  HDR: 11,
  HEAD: 12,
} as const;

const legCaps = (s: 0 | 1): Capsule[] => [
  [P.HIP_L + s, P.KNEE_L + s, 0.068],
  [P.KNEE_L + s, P.ANK_L + s, 0.05],
  [P.HEEL_L + s, P.TOE_L + s, 0.04],
];

const armCaps = (s: 0 | 1): Capsule[] => [
  [P.SHO_L + s, P.ELB_L + s, 0.045],
  [P.ELB_L + s, P.WRI_L + s, 0.034],
  [P.WRI_L + s, P.HAND_L + s, 0.022],
];

/** Limbs as thick as they look. */
export const CAPS: readonly Capsule[] = [
  ...legCaps(0),
  ...legCaps(1),
  ...armCaps(0),
  ...armCaps(1),
  [P.NECK, P.HEAD, 0.075],
];

const LOWER_ARMS = [CAP.FAL, CAP.HDL, CAP.FAR, CAP.HDR];

/** Rows of CAPS that keep apart, two a pair. Upper arms rest against the chest and take no part. */
export const CAP_PAIRS = Int16Array.from([
  ...cross([CAP.THL, CAP.SHL, CAP.FTL], [CAP.THR, CAP.SHR, CAP.FTR]),
  ...cross([CAP.FAL, CAP.HDL], [CAP.FAR, CAP.HDR]),
  ...cross(LOWER_ARMS, [CAP.THL, CAP.SHL, CAP.THR, CAP.SHR]),
  ...cross(LOWER_ARMS, [CAP.HEAD]),
  ...cross([CAP.SHL, CAP.SHR], [CAP.HEAD]), // curled up
]);

const armSamples = (s: 0 | 1): ArmSample[] => {
  const [shoulder, elbow, wrist, hand] = [P.SHO_L + s, P.ELB_L + s, P.WRI_L + s, P.HAND_L + s];
  return [
    [shoulder, elbow, 0.65, 0.045],
    [shoulder, elbow, 0.85, 0.043],
    [elbow, wrist, 0, 0.039],
    [elbow, wrist, 0.33, 0.036],
    [elbow, wrist, 0.66, 0.032],
    [elbow, wrist, 1, 0.026],
    [wrist, hand, 0.5, 0.02],
    [wrist, hand, 1, 0.015],
  ];
};

/** Points of the arms that stay outside the torso. */
export const ARM_SAMPLES: readonly ArmSample[] = [...armSamples(0), ...armSamples(1)];

/** Pelvis, waist and chest, like the first three skin bones. */
export const TORSO_SECTIONS: readonly TorsoSection[] = [
  { pts: [P.PELVIS, P.HIP_L, P.HIP_R], y: [0.92, 1.11] },
  { pts: [P.SPINE, P.PELVIS, P.CHEST], y: [1.05, 1.3] },
  { pts: [P.CHEST, P.NECK, P.SHO_L, P.SHO_R], y: [1.2, 1.475] },
];

/** One capsule for each skin bone of a limb, between its last two particles: a foot's runs from heel to toe. */
const limbCapsules = (first: SkinBone, radii: readonly number[]): Capsule[] =>
  radii.map((radius, i) => {
    const [a, b] = BONE_PARTICLES[first + i].slice(-2);
    return [a, b, radius];
  });

const ARM_RADII = [0.06, 0.05, 0.045, 0.04, 0.045]; // m
const LEG_RADII = [0.09, 0.075, 0.06, 0.05, 0.05];

/** The first capsule that ends at a particle also names that particle's neighbour, for ropes and weights. */
export const PICK_CAPSULES: readonly Capsule[] = [
  [P.PELVIS, P.SPINE, 0.14],
  [P.SPINE, P.CHEST, 0.15],
  [P.CHEST, P.NECK, 0.13],
  [P.HIP_L, P.HIP_R, 0.12],
  [P.NECK, P.HEAD, 0.06],
  [P.HEAD, P.HEAD, 0.11],
  ...limbCapsules(B.UPARM1_L, ARM_RADII),
  ...limbCapsules(B.UPARM1_R, ARM_RADII),
  ...limbCapsules(B.THIGH1_L, LEG_RADII),
  ...limbCapsules(B.THIGH1_R, LEG_RADII),
];
