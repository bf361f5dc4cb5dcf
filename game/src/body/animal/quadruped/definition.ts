// definition.ts: what a four-legged mammal is, gathered into one body definition for each size.

import type { BodyDef } from '../../shape/body-def';
import { restFrames } from '../../skeleton/frame-builder';
import { quadStructs } from './anatomy';
import { bodyRings } from './body-mesh';
import { BONE_PARTICLES, CUT_BONES, CUT_NECK, CUTS, cutInfo, LEGB, NB, QB, regionOf } from './bones';
import { quadConstraints } from './constraints';
import { quadFrames } from './frames';
import { CONES, HINGES } from './limits';
import { buildQuadMesh } from './mesh';
import { LEGS, NP, Q, type QuadKind, type QuadPose, quadPose, restDist } from './particles';
import { PROFILES } from './profile';
import { pickCapsules, quadSegments, SELF_PAIRS } from './volumes';

/** A definition with all that only animals have. */
export type QuadDef = BodyDef &
  Required<Pick<BodyDef, 'SWIM_LEGS' | 'SWIM_TRUNK' | 'HEAD_PTS' | 'pawSize' | 'size' | 'LEGB' | 'mass'>>;

/** Each is built when it is first asked for: both take 0.15 s, which the game's first picture needn't wait for. */
export const QUAD: Readonly<Record<QuadKind, QuadDef>> = {
  get animal_l() {
    return once('animal_l');
  },
  get animal_s() {
    return once('animal_s');
  },
};

const built = new Map<QuadKind, QuadDef>();

function once(kind: QuadKind): QuadDef {
  const known = built.get(kind) ?? build(kind);
  built.set(kind, known);
  return known;
}

function build(kind: QuadKind): QuadDef {
  const pose = quadPose(kind);
  const { size, REST, RADIUS, MASS, LONG_BONES, LONG_LEN } = pose;
  const computeFrames = quadFrames(pose);
  const rest = restFrames(REST, NB, computeFrames);
  const rings = bodyRings(PROFILES[kind].body);
  const BODY = buildQuadMesh(pose, rings);
  return {
    kind,
    size,
    height: Math.max(1.3 * size.H, 0.9),
    bodyR: 1.1 * size.rt,
    reach: 1.2 * restDist(REST, Q.LUMBAR, Q.SNOUT), // also of hind legs that a gallop throws back
    bloodVolume: size.volume,
    mass: size.mass,
    density: 1010, // air in the fur, and fat: it floats
    pawSize: size.paw / 0.05,

    NP,
    REST,
    RADIUS,
    MASS,

    ROOT: Q.LUMBAR,
    CORE: Q.LUMBAR,
    CHEST: Q.CHEST,
    HEAD: Q.HEAD,
    MOUTH: Q.SNOUT,
    NECK: Q.NECK,
    FEET: LEGS.map((chain) => [chain[5], chain[5]]),
    HANDS: [],
    LUNG: [
      [Q.CHEST, 0.7],
      [Q.LUMBAR, 0.3],
    ],

    LONG_BONES,
    LONG_LEN,
    ...quadConstraints(pose),
    CONES,
    HINGES,

    ...quadSegments(pose),
    SELF_PAIRS,
    PICK_CAPSULES: pickCapsules(pose),
    TRUNK: pickCapsules(pose).slice(0, 5),

    CUTS,
    CUT_NECK,
    CUT_BONES,
    CUT_INFO: cutInfo(pose),

    NB,
    BONE_PARTICLES,
    CHEST_BONE: QB.CHEST,
    HEAD_BONE: QB.HEAD,
    computeFrames,
    REST_FRAMES: rest.frames,
    REST_INV: rest.inv,
    STRUCTS: quadStructs(pose, rings, BODY.eye, rest.inv),
    BODY,
    regionOf,
    gutAt: onBelly(pose),

    SWIM_LEGS: LEGS.map(([root, , middle, , lower, paw], leg) => [root, middle, lower, paw, leg < 2]),
    SWIM_TRUNK: [
      [Q.CHEST, 0.4],
      [Q.NECK, 0.2],
      [Q.LUMBAR, 0.25],
      [Q.PELVIS, 0.15],
    ],
    HEAD_PTS: [Q.HEAD, Q.SNOUT, Q.CROWN],
    LEGB,
  };
}

/** Between the hind legs it reaches further back than beside them, or their wounds would let the gut out. */
function onBelly({ REST, size: { len, rt, w } }: QuadPose): NonNullable<BodyDef['gutAt']> {
  const top = REST[3 * Q.LUMBAR + 1] - 0.45 * rt;
  return ({ x, y, z }) => y < top && z < 0.275 * len && z > (Math.abs(x) < 0.45 * w ? -0.375 : -0.25) * len;
}
