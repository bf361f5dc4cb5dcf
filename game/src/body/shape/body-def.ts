// body-def.ts: the record that tells every system what a kind of body is. Shared code takes its counts, sizes,
// limits and tables from here and asks for `kind` only where persons and animals truly behave differently.

import type { AnatomyStruct } from '../anatomy/structures';
import type { MeshBody } from './mesh-body';

/** An index into the particles of a body: x, y, z of particle i at 3i in every flat array. */
export type Particle = number;

/** An index into the skin bones of a body: their matrices are column-major 4x4, 16 numbers each. */
export type SkinBone = number;

/** Rest-pose model space, m: +Y up, +Z forward, +X the body's left, soles at y = 0. */
export type RestPoint = readonly [x: number, y: number, z: number];

export type Pair = readonly [Particle, Particle];
export type Range = readonly [min: number, max: number];
export type Capsule = readonly [a: Particle, b: Particle, radius: number];
export type Share = readonly [Particle, share: number];

export type BodyKind = 'human' | 'animal_l' | 'animal_s';

export type Region =
  'head' | 'torso' | 'armL' | 'armR' | 'legL' | 'legR' | 'legFL' | 'legFR' | 'legHL' | 'legHR';

export interface LongBone {
  id: string;
  prox: Particle;
  mid: Particle; // mid-shaft: glued to the bone's axis until the bone breaks
  dist: Particle;
  r: number; // radius of the shaft, m
  m: number; // mass of the mid particle, kg
  side?: 1 | -1; // 1 left; humans only
  limb?: 'arm' | 'leg';
}

/**
 * Two particle pairs span a frame: X along position(fx[0]) - position(fx[1]), Y along the same of fy with its X
 * part removed, Z = X x Y.
 */
export interface PairFrame {
  fx: Pair;
  fy: Pair;
}

/** How far a limb may swing in its socket, against the rest pose. Degrees. */
export interface Cone extends PairFrame {
  j: Particle; // the joint
  c: Particle; // far end of the segment that swings
  side: 1 | -1;
  pitch: Range; // positive forwards
  roll: Range; // positive away from the midline
  lb: number; // long bone of the segment
}

/**
 * A joint that bends one way only: b stays on the `sign` side of the line a-c, seen along a reference direction.
 * That is (rx[0] - rx[1]) x (ry[0] - ry[1]), or the Z axis of skin bone `rbone`.
 */
export interface Hinge {
  a: Particle;
  b: Particle;
  c: Particle;
  sign: 1 | -1;
  rx?: Pair;
  ry?: Pair;
  rbone?: SkinBone;
  foot?: readonly [heel: Particle, toe: Particle];
}

/** How far the toes may turn from the pelvis about the line from hip to ankle. */
export interface LegTwist extends PairFrame {
  a: Particle; // hip
  b: Particle; // ankle
  f0: Particle; // heel
  f1: Particle; // toe
  lim: number; // degrees either way
  move: readonly Particle[]; // what a correction turns
  legs: readonly [femur: number, tibia: number]; // long bones, and the cuts with the same index
}

/** Rotation of the upper arm about its own axis, read from where the bent forearm points. */
export interface ArmTwist extends PairFrame {
  s: Particle; // shoulder
  e: Particle; // elbow
  w: Particle; // wrist
  h: Particle; // fingertips
  side: 1 | -1;
  rot: Range; // degrees, positive outwards
  arm: readonly [humerus: number, forearm: number]; // long bones
}

/**
 * A frame by its primary axis `p` and secondary axis `s`, each position(first) - position(second): X and Y with
 * Z = X x Y, or with `yz` Y and Z with X = Y x Z.
 */
export interface AxisFrame {
  p: Pair;
  s: Pair;
  yz?: boolean;
}

/** A ball joint between two trunk blocks: bending inside an ellipse, and twist. Degrees. */
export interface BallLimit {
  pf: AxisFrame; // parent
  cf: AxisFrame; // child
  pivot: Particle;
  par: readonly Particle[]; // turned by a correction on the parent's side
  ch: readonly Particle[]; // and on the child's
  opt: { cut: number; pts: readonly Particle[] } | null; // turn with the child until that cut is severed
  flex: readonly [extension: number, flexion: number]; // the first is negative
  lat: number; // sideways, either way
  twist: number | null; // either way
  share: number; // part of a correction that the child takes
  cut: number; // the joint ends with this cut
}

/** Turning of the face about the neck, against the chest's forward axis. */
export interface HeadLimit extends PairFrame {
  neck: Particle;
  head: Particle;
  face: Particle;
  yaw: number; // degrees either way
  cut: number; // the head turns freely once this is severed
}

/** An amputation point. The first eight are the shafts of the long bones with the same index. */
export interface Cut {
  id: string;
  long: number; // long bone that breaks first, or -1
  piece: readonly Particle[]; // what comes off
  child: readonly Particle[]; // the severed half-bone points at their mean
  axis?: Pair; // trunk only: where the skin's cut plane may lie ...
  range?: Range; // ... as fractions of that axis ...
  skin?: readonly SkinBone[]; // ... and the bones whose vertices it parts
}

export interface CutInfo {
  at: RestPoint; // centre of the cut face
  bleed: number; // ml/s from the vessels severed there
  key: string; // the main vessel's injury key
}

export interface TorsoSection {
  pts: readonly Particle[]; // carry the section, and take the reaction of an arm pushed out of it
  y: readonly [low: number, high: number]; // rest height of the samples compared with it, m
}

export type ArmSample = readonly [a: Particle, b: Particle, t: number, radius: number];

/** Writes the frames of pelvis, waist and chest, 48 numbers. */
export type TorsoFrames = (x: Float32Array, out: Float32Array, severed?: Uint8Array | null) => void;

/** What keeps a body's limbs out of its own visible volume. */
export interface BodyCollision {
  rings: readonly (readonly number[])[]; // [y, half width, half depth, centre z], top to bottom, rest pose, m
  sections: readonly TorsoSection[]; // pelvis, waist, chest
  torsoFrames: TorsoFrames;
  armSamples: readonly ArmSample[];
  caps: readonly Capsule[];
  capPairs: Int16Array; // rows of `caps`, two a pair
}

/**
 * Writes the matrix of every skin bone. `zt` is the body's own memory of its bones' twist, three numbers a bone:
 * it must hold the forward direction before the first call, and each call continues from the one before.
 * `size` is the scale of the body that the positions belong to: a scaled definition passes its own, then scales the
 * axes (never the origins) of the frames it gets.
 */
export type ComputeFrames = (
  x: Float32Array,
  frames: Float32Array,
  zt: Float32Array,
  fractured?: Uint8Array | null,
  severed?: Uint8Array | null,
  palm?: Float32Array | null,
  size?: number,
) => void;

/** Proportions of a four-legged body, m unless noted. */
export interface QuadSize {
  H: number; // height of the back
  len: number; // hip to shoulder
  w: number; // half distance between the hips
  rt: number; // trunk radius
  hs: number; // head radius
  neck: number;
  neckRise: number;
  tail: number;
  legR: number;
  paw: number;
  mass: number; // kg
  volume: number; // blood, ml
  fur: readonly number[]; // colours of the coat, 24-bit sRGB
  furDark: number; // of the lower legs
}

/**
 * Built once at load and never changed. A body of another size is a copy with `scale` set and its physical fields
 * scaled; all rest-space tables stay those of the kind. Derived tables belong into a WeakMap keyed by the
 * definition, never onto it: a copy would take them along.
 */
export interface BodyDef {
  kind: BodyKind;
  height: number; // standing, m
  bodyR: number; // horizontal radius of the torso, m
  reach: number; // m from the root, over which no whole body goes
  bloodVolume: number; // ml
  scale?: number; // 1 when absent
  mass?: number; // kg, 70 when absent
  density?: number; // kg/m3, 1060 when absent

  // Particles
  NP: number;
  REST: Float32Array; // m, rest pose
  RADIUS: Float32Array; // m
  MASS: Float32Array; // kg

  // Named points
  ROOT: Particle; // where the body is
  CORE: Particle; // middle of the trunk
  CHEST: Particle;
  HEAD: Particle;
  MOUTH: Particle;
  NECK: Particle;
  FEET: readonly (readonly Particle[])[]; // each the ankle, then what touches the ground
  HANDS: readonly Pair[]; // wrist and fingertips
  EXTREMITY?: ReadonlySet<Particle>; // hands and feet with the forearms
  LUNG?: readonly Share[]; // where the air sits; all in the chest when absent

  // Long bones and distance constraints. Groups: 0 always active, 1 + i while long bone i is whole,
  // -(1 + i) while it is broken.
  LONG_BONES: readonly LongBone[];
  LONG_LEN: Float32Array; // m
  NC: number;
  C_A: Int16Array;
  C_B: Int16Array;
  C_MIN: Float32Array; // m
  C_MAX: Float32Array; // m
  C_K: Float32Array; // stiffness
  C_GROUP: Int8Array;
  ANKLE_V2?: readonly (readonly [constraint: number, min: number, max: number])[];

  // Joint limits
  CONES: readonly Cone[];
  HINGES: readonly Hinge[];
  TWISTS?: readonly LegTwist[];
  ARM_TWISTS?: readonly ArmTwist[];
  BALL_LIMITS?: readonly BallLimit[];
  HEAD_LIMIT?: HeadLimit;
  DISTAL_DAMP?: readonly (readonly Particle[])[]; // [end of the segment above, joint, distal points ...]

  // Collision
  NSEG: number; // bone segments, with groups as above
  SEG_A: Int16Array;
  SEG_B: Int16Array;
  SEG_R: Float32Array; // m
  SEG_GROUP: Int8Array;
  SELF_PAIRS: Int16Array; // particles that push apart, two a pair
  PICK_CAPSULES: readonly Capsule[];
  BODY_COL?: BodyCollision;

  // Amputation points
  CUTS: readonly Cut[];
  CUT_NECK: number;
  CUT_TORSO?: number;
  CUT_BONES: readonly (readonly [stump: SkinBone, piece: SkinBone])[];
  CUT_INFO: readonly CutInfo[];

  // Skin bones, mesh and anatomy
  NB: number;
  BONE_PARTICLES: readonly (readonly Particle[])[]; // that drive each skin bone
  CHEST_BONE: SkinBone;
  HEAD_BONE: SkinBone;
  computeFrames: ComputeFrames;
  REST_FRAMES: Float32Array;
  REST_INV: Float32Array;
  STRUCTS: readonly AnatomyStruct[];
  BODY: MeshBody;
  regionOf(bone: SkinBone): Region;
  /** Whether a point in rest coordinates lies on the wall of the belly. */
  gutAt?(p: { x: number; y: number; z: number }): boolean;

  // Four-legged bodies only
  TRUNK?: readonly Capsule[]; // from rump to muzzle: who walks into it is stopped
  SWIM_LEGS?: readonly (readonly [
    root: Particle,
    middle: Particle,
    lower: Particle,
    paw: Particle,
    fore: boolean,
  ])[];
  SWIM_TRUNK?: readonly Share[];
  HEAD_PTS?: readonly Particle[]; // kept above water
  pawSize?: number; // scale of the prints
  size?: QuadSize;
  LEGB?(leg: number, k: number): SkinBone;
}
