// frames.ts: the matrices of a person's 25 skin bones, from nothing but the positions of its particles.
//
// Trunk, head and feet follow from their particles alone. A limb's particles fix only its axis: its twist carries
// over from the call before, kept in the body's `zt`. So every body needs a `zt` of its own, set to its forward
// direction before the first call, and frames depend on where the body came from.

import { S } from '../../core/settings';
import type { Particle, SkinBone } from '../shape/body-def';
import { B, CUT_NECK, CUT_TORSO, CUTS, NB } from './bones';
import {
  fromXY,
  fromYX,
  fromYZ,
  fromZY,
  originAmid,
  originAt,
  restFrames,
  setOrigin,
  transport,
  write,
} from './frame-builder';
import { HAND_TWIST, LIMB_SEGS, type LimbSeg } from './limb-halves';
import { LONG_BONES, P, REST, restDist } from './particles';
import { bendTarget, palmTarget, wristTarget } from './twist-targets';
import { addScaled, between, load, normalize, plusBetween, set, vec } from './vec';

type Flags = Uint8Array | null;

const PULL = 0.12; // of a limb's twist towards its parent's, each call
const FREE = -1; // no twist limit

/** Rest length of each long bone, m. */
export const LONG_LEN = Float32Array.from(LONG_BONES, ({ prox, dist }) => restDist(prox, dist));

// A cut shin's foot is gone, and the stump turns with the thigh.
const STUMP_REFERENCE = new Map<SkinBone, SkinBone>([
  [B.SHIN1_L, B.THIGH2_L],
  [B.SHIN1_R, B.THIGH2_R],
]);

const u = vec();
const v = vec();

/**
 * Writes all frames and updates `zt`. `palm` holds where the palms should face, left then right, in world space;
 * shorter than 0.5 means no wish. `size` is the scale of the body against the standard person: its bones' lengths
 * follow it, its axes stay of unit length.
 */
export function computeFrames(
  x: Float32Array,
  frames: Float32Array,
  zt: Float32Array,
  fractured: Flags = null,
  severed: Flags = null,
  palm: Float32Array | null = null,
  size = 1,
): void {
  torsoFrames(x, frames, severed);
  neck(x, frames, severed);
  head(x, frames, zt, severed);
  foot(x, frames, B.FOOT_L, P.ANK_L, P.HEEL_L, P.TOE_L);
  foot(x, frames, B.FOOT_R, P.ANK_R, P.HEEL_R, P.TOE_R);
  for (let i = 0; i < LIMB_SEGS.length; i++) {
    limbHalf(LIMB_SEGS[i], x, frames, zt, fractured, severed, palm, size);
  }
  hand(x, frames, zt, B.HAND_L, B.FORE2_L, P.WRI_L, P.HAND_L);
  hand(x, frames, zt, B.HAND_R, B.FORE2_R, P.WRI_R, P.HAND_R);
}

/** Pelvis, waist and chest alone, into 48 numbers: the solver needs them afresh within its step. */
export function torsoFrames(x: Float32Array, out: Float32Array, severed: Flags = null): void {
  between(u, x, P.HIP_L, P.HIP_R);
  plusBetween(between(v, x, P.PELVIS, P.HIP_L), x, P.PELVIS, P.HIP_R);
  fromXY(u, v);
  originAmid(x, P.PELVIS, P.HIP_L, P.HIP_R);
  write(out, B.PELVIS);

  between(u, x, P.CHEST, P.PELVIS);
  plusBetween(between(v, x, P.HIP_L, P.HIP_R), x, P.SHO_L, P.SHO_R);
  fromYX(u, v);
  originAt(x, P.SPINE);
  write(out, B.SPINE);

  between(u, x, P.NECK, P.SPINE);
  between(v, x, P.SHO_L, P.SHO_R);
  fromYX(u, v);
  originAt(x, P.CHEST);
  write(out, B.CHEST);
  if (severed?.[CUT_TORSO]) waistFromChest(out);
}

/** Once the trunk is cut, the waist would span the gap between its halves: it goes with the rib cage instead. */
function waistFromChest(out: Float32Array): void {
  for (let k = 0; k < 3; k++) {
    set(u, 0, 0, 0);
    for (let j = 0; j < 3; j++) addScaled(u, load(v, out, 16 * B.CHEST + 4 * j), WAIST_IN_CHEST[3 * k + j]);
    out.set(u, 16 * B.SPINE + 4 * k);
  }
}

function neck(x: Float32Array, frames: Float32Array, severed: Flags): void {
  if (severed?.[CUT_NECK]) {
    load(u, frames, 16 * B.CHEST + 4);
    load(v, frames, 16 * B.CHEST);
  } else {
    between(u, x, P.HEAD, P.NECK);
    between(v, x, P.SHO_L, P.SHO_R);
  }
  fromYX(u, v);
  originAt(x, P.NECK);
  write(frames, B.NECK);
}

/** A severed head has two particles left: its roll about the line between them carries over in `zt`, as its Y. */
function head(x: Float32Array, frames: Float32Array, zt: Float32Array, severed: Flags): void {
  between(v, x, P.FACE, P.HEAD);
  if (severed?.[CUT_NECK]) fromZY(v, load(u, zt, 3 * B.HEAD));
  else fromYZ(between(u, x, P.HEAD, P.NECK), v);
  originAt(x, P.HEAD);
  write(frames, B.HEAD);
  for (let k = 0; k < 3; k++) zt[3 * B.HEAD + k] = frames[16 * B.HEAD + 4 + k];
}

function foot(
  x: Float32Array,
  frames: Float32Array,
  bone: SkinBone,
  ankle: Particle,
  heel: Particle,
  toe: Particle,
): void {
  between(u, x, toe, heel);
  plusBetween(between(v, x, ankle, heel), x, ankle, toe);
  fromZY(u, v);
  originAt(x, ankle);
  write(frames, bone);
}

function limbHalf(
  row: LimbSeg,
  x: Float32Array,
  frames: Float32Array,
  zt: Float32Array,
  fractured: Flags,
  severed: Flags,
  palm: Float32Array | null,
  size: number,
): void {
  // Read in place: a limit taken out into a record or a variable of its own kind would be boxed at every call.
  const bone = row[0];
  const long = row[1];
  const distal = row[2] === 'dist';
  let reference = row[3];
  const limit = fractured?.[long] ? row[5] : row[4];
  const cut = severed?.[long] === 1;
  const { prox, mid, dist } = LONG_BONES[long];

  if (distal) {
    if (cut) towardsPiece(x, dist, CUTS[long].child);
    else between(u, x, mid, dist);
    originAbove(x, dist, long, size);
  } else {
    between(u, x, prox, mid);
    originAt(x, prox);
    if (cut) reference = STUMP_REFERENCE.get(bone) ?? reference;
  }
  if (!cut) aimHalf(bone, long, distal, x, zt, fractured, severed, palm);
  if (cut && distal) transport(frames, zt, bone, reference, u, FREE, 0);
  else transport(frames, zt, bone, reference, u, limit, PULL);
}

/** The mid particle stayed on the stump: the severed half lines up with the next segment instead. */
function towardsPiece(x: Float32Array, dist: Particle, child: readonly Particle[]): void {
  set(u, 0, 0, 0);
  for (let i = 0; i < child.length; i++) plusBetween(u, x, dist, child[i]);
}

/** The origin half a bone's length from its distal end, along the axis u, which becomes a unit vector. */
function originAbove(x: Float32Array, dist: Particle, long: number, size: number): void {
  normalize(u);
  const k = 0.5 * size * LONG_LEN[long];
  setOrigin(x[3 * dist] + k * u[0], x[3 * dist + 1] + k * u[1], x[3 * dist + 2] + k * u[2]);
}

/** What tells an intact limb how to turn about its own axis, beside the twist it carries over. */
function aimHalf(
  bone: SkinBone,
  long: number,
  distal: boolean,
  x: Float32Array,
  zt: Float32Array,
  fractured: Flags,
  severed: Flags,
  palm: Float32Array | null,
): void {
  const { limb, side, dist } = LONG_BONES[long];
  const next = LONG_BONES[long + 2];
  if (next?.prox === dist) {
    // An upper arm or thigh. One half carries the twist: of a whole bone the upper one, which the lower follows.
    const carries = distal === (fractured?.[long] === 1);
    if (!S.body.anatomicalJoints || !carries || severed?.[long + 2]) return;
    bendTarget(x, dist, fractured?.[long + 2] ? next.mid : next.dist, u, limb === 'arm' ? 1 : -1);
  } else if (distal && limb === 'arm') {
    const o = side === 1 ? 0 : 3;
    const wished = !!palm && palm[o] ** 2 + palm[o + 1] ** 2 + palm[o + 2] ** 2 > 0.25;
    if (wished) palmTarget(palm, o, side, u);
    else wristTarget(x, dist, side === 1 ? P.HAND_L : P.HAND_R, u, zt, 3 * bone);
  }
}

function hand(
  x: Float32Array,
  frames: Float32Array,
  zt: Float32Array,
  bone: SkinBone,
  forearm: SkinBone,
  wrist: Particle,
  tips: Particle,
): void {
  originAt(x, wrist);
  transport(frames, zt, bone, forearm, between(u, x, wrist, tips), HAND_TWIST, PULL);
}

const rest = restFrames(REST, NB, computeFrames);
export const REST_FRAMES = rest.frames;
export const REST_INV = rest.inv;

/** Rest axes of the waist in those of the chest: entry 3k + j for waist axis k and chest axis j. */
const WAIST_IN_CHEST = Float64Array.from({ length: 9 }, (_, i) => {
  load(u, REST_FRAMES, 16 * B.SPINE + 4 * Math.floor(i / 3));
  load(v, REST_FRAMES, 16 * B.CHEST + 4 * (i % 3));
  return u[0] * v[0] + u[1] * v[1] + u[2] * v[2];
});
