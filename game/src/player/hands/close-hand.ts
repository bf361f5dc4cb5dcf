// close-hand.ts: lays a hand against what it holds and bends each finger, joint by joint, until it touches. All in the
// plane of a finger as the hand hangs at rest: p toward the palm's side, q up toward the wrist, and the height along the
// stack of the fingers, in metres of a standard person.

import { type Bends, type HandPose, PHALANGES, THUMB_Y } from '../../body/shape/person/fingers';
import { FINGERS, PALM_R } from '../../body/shape/person/measures';
import type { HandGrip } from './grip';
import { depth, type Outline, outlineAt } from './outline';

/** Where the axis of the held thing lies in the hand. */
export interface HeldAt {
  p: number;
  q: number;
}

/** Of the stack's middle, ahead of the wrist. */
export const STACK_Z = 0.0135;

const FLESH = 0.0015; // m by which palm and fingertips give way
const STRIDE = 0.12; // rad, until something is near,
const STEP = 0.02; // and then
const SLICE = 0.0075; // m above and below a finger's middle that it also touches
const THUMB_R = 0.0095;
/** m that the thumb's joints lie ahead of the hand's middle. */
type ThumbWay = readonly [root: number, knuckle: number, bend: number, tip: number];
const THUMB_FORWARD: ThumbWay = [0.024, 0.043, 0.051, 0.051]; // beside the index finger
const THUMB_ALONG: ThumbWay = [0.024, 0.04, 0.044, 0.042]; // along a pistol's frame, right under its slide
const THUMB_UNDER: ThumbWay = [0.024, 0.032, 0.034, 0.032]; // under a stock
const THUMB_BONES = [0.0387, 0.0307, 0.0243] as const;
// The hand's middle at rest, m: it hangs a little forward
const HAND_MIDDLE = 0.0061; // at the thumb's root
const FINGERS_MIDDLE = 0.0125; // at the knuckles

/** `over`: the other hand's fingers are among the triangles. */
export type Manner = Pick<HandGrip, 'over' | 'points' | 'reach'>;

export interface ClosedHand {
  holds: readonly boolean[]; // each finger: the others are beside the thing
  pose: HandPose;
  at: HeldAt;
}

// m between parts that are held together: a barrel over its guard, the other hand's fingers
const BESIDE = 0.008;
const ON_FINGERS = 0.005;
const EVERYTHING = 1;

/** @param triangles of the held thing around its axis: p, q and height. */
export function closeHand(triangles: Float32Array, { over, points, reach }: Manner = {}): ClosedHand {
  // Magazines and guards beside a grip are not held
  const far = reach ?? (over || points ? 0.055 : 0.12);
  const near = reach ?? (points ? 0 : over ? ON_FINGERS : BESIDE);
  const slice = (height: number, beside = near, within = far) =>
    outlineAt(triangles, [height - SLICE, height, height + SLICE], beside, within);
  const slices = FINGERS.map(({ z }) => slice(z + FINGERS_MIDDLE - STACK_Z));
  const at = layPalm(slices);
  const moved = slices.map((outline) => outline && shift(outline, at));
  const fingers: Bends[] = [];
  // Trigger guard, frame and whatever else lies on a pointing finger's way
  const ahead = points ? slice(FINGERS[0].z + FINGERS_MIDDLE - STACK_Z, EVERYTHING, 0.1) : null;
  const shiftedIndex = ahead && shift(ahead, at);
  for (const i of [1, 2, 3, 0]) {
    const touches = moved[i];
    const ahead = i === 0 && points ? pointing(shiftedIndex) : null;
    if (ahead) fingers[0] = ahead;
    else fingers[i] = touches ? bend(i, touches) : (fingers[i - 1] ?? fingers[1] ?? [1.1, 2.2, 2.9]);
  }
  const besideThumb = (way: ThumbWay) => {
    const outline = slice(way[2] + HAND_MIDDLE - STACK_Z);
    return outline && shift(outline, at);
  };
  let way: ThumbWay = points ? THUMB_ALONG : THUMB_FORWARD;
  if (points && isBehind(besideThumb(way))) way = THUMB_UNDER;
  const beside = besideThumb(way);
  const thumb = over ? thumbAhead(beside) : closeThumb(beside, points ? null : fingers[0], way);
  return {
    pose: { fingers, thumb },
    at,
    holds: moved.map((outline, i) => outline !== null && !(i === 0 && points === true)),
  };
}

const shift = (outline: Outline, { p, q }: HeldAt): Outline => outline.map((x, i) => x + (i % 2 ? q : p));

// ---- the palm

/** m from the hand's middle to the palm's skin at the height q, beside the finger at z. */
function palmAt(q: number, z: number): number {
  if (q < 0.8) return 0.0078;
  let k = 1;
  while (k < PALM_R.length - 1 && PALM_R[k][0] > q) k++;
  const [above, below] = [PALM_R[k - 1], PALM_R[k]];
  const t = Math.min(1, Math.max(0, (above[0] - q) / (above[0] - below[0])));
  const [, thick, wide, toPalm, toThumb] = above.map((v, i) => v + t * (below[i] - v));
  const knuckles = Math.min(1, Math.max(0, (0.845 - q) / 0.045));
  const thin = 1 - 0.45 * knuckles * knuckles * (3 - 2 * knuckles);
  const off = Math.min(0.9, Math.abs(z - toThumb) / wide);
  return toPalm + thick * thin * Math.sqrt(1 - off * off);
}

/** A thin handle lies where the fingers begin, a thick one deep in the hand, against the web of the thumb. */
function layPalm(slices: readonly (Outline | null)[]): HeldAt {
  const [front, rear] = depthOf(slices);
  const half = (rear - front) / 2;
  const q = Math.min(0.812 + 0.75 * half, 0.862 - half) - (front + rear) / 2;
  let p = 0;
  for (const [i, outline] of slices.entries()) {
    if (!outline) continue;
    for (let k = 0; k < outline.length; k += 2) {
      const height = q + outline[k + 1];
      if (height > 0.9) continue;
      p = Math.max(p, palmAt(height, FINGERS[i].z) - outline[k]);
    }
  }
  return { p: p - FLESH, q };
}

/** From where to where the thing reaches toward the wrist, in the middle of the hand. */
function depthOf(slices: readonly (Outline | null)[]): [front: number, rear: number] {
  const heights = [1, 2, 0, 3]
    .map((i) => slices[i])
    .find((outline) => outline)
    ?.filter((_, k) => k % 2);
  return heights ? [Math.min(...heights), Math.max(...heights)] : [-0.012, 0.012];
}

// ---- the fingers

/** Whether the bone from (p, q) of that length and direction comes nearer than r. */
function touches(outline: Outline, p: number, q: number, length: number, a: number, r: number): boolean {
  for (let k = 1; k <= 8; k++) {
    const far = (k / 8) * length;
    if (depth(outline, p + far * Math.sin(a), q - far * Math.cos(a)) < r) return true;
  }
  return false;
}

/** Whether a fingertip would go into the palm. */
const inPalm = (p: number, q: number, r: number, z: number) => q > 0.795 && q < 0.89 && p - r < palmAt(q, z);

const MOST = [1.45, 1.8, 1.15]; // rad, of each joint
const BACK = [0, 0.1, 0.35]; // and the other way, pressed against something

/** Farther off, joint by joint, where a fingertip would find itself inside. */
function bend(i: number, outline: Outline): Bends {
  let closed = close(i, outline, 0);
  for (let off = 1; off <= 4 && closed.pressed; off++) closed = close(i, outline, 0.0012 * off);
  return closed.bends;
}

function close(i: number, outline: Outline, off: number): { bends: Bends; pressed: boolean } {
  const { knuckle, length, r, z } = FINGERS[i];
  const bends: number[] = [];
  let pressed = false;
  let [p, q, before] = [-0.001, knuckle, -0.2];
  for (const [k, share] of PHALANGES.entries()) {
    const bone = share * length + (k === 2 ? 0.002 : 0); // with the tip's pad
    const skin = [1, 0.94, 0.9][k] * 0.88 * r - FLESH / 2;
    const held = skin + (k < 2 ? off : 0);
    let a = before - BACK[k];
    pressed ||= k > 0 && touches(outline, p, q, bone, a, skin - FLESH);
    const end = k === 0 ? MOST[0] : before + MOST[k];
    const free = (next: number) =>
      next < end &&
      !touches(outline, p, q, bone, next, held) &&
      (k === 0 || !inPalm(p + bone * Math.sin(next), q - bone * Math.cos(next), skin - 0.003, z));
    while (free(a + STRIDE)) a += STRIDE;
    while (free(a + STEP)) a += STEP;
    bends.push(a);
    p += bone * Math.sin(a);
    q -= bone * Math.cos(a);
    before = a;
  }
  return { bends, pressed };
}

/** Along the frame, as near to it as the trigger's side allows. Null where it has to bend. */
function pointing(outline: Outline | null): Bends | null {
  if (!outline) return [0.1, 0.2, 0.3];
  const { knuckle, length, r } = FINGERS[0];
  let a = -0.15;
  if (touches(outline, -0.001, knuckle, length, a, r)) return null; // something is in its way
  while (a < 0.35 && !touches(outline, -0.001, knuckle, length, a + STEP, r)) a += STEP;
  return [a, a + 0.04, a + 0.08];
}

// ---- the thumb

type Bone = readonly [p: number, q: number, length: number, a: number];

const [ROOT_P, AWAY] = [0.006, 2.1]; // m and rad: where it begins, and how far it can be spread

/** Whether a stock or the like stands where the thumb would go over to the far side. */
const isBehind = (outline: Outline | null): boolean =>
  outline !== null && touches(outline, ROOT_P, THUMB_Y, THUMB_BONES[0], AWAY, THUMB_R);

/**
 * Over the back of the thing to its far side, where it lies beside the index finger or on it. `index`: null when that
 * one points ahead, out of its way.
 */
function closeThumb(outline: Outline | null, index: Bends | null, forward: ThumbWay): HandPose['thumb'] {
  const finger = index ? indexBones(index) : [];
  let [p, q] = [ROOT_P, THUMB_Y];
  const joints: [number, number, number][] = [[p, q, forward[0]]];
  let before = AWAY;
  for (const [k, bone] of THUMB_BONES.entries()) {
    const length = Math.sqrt(bone ** 2 - (forward[k + 1] - forward[k]) ** 2);
    const least = k === 0 ? 0.25 : before - 1.15;
    const r = THUMB_R * [1.1, 1, 0.88][k] - FLESH / 2;
    let a = before;
    const free = (angle: number) =>
      !(outline && touches(outline, p, q, length, angle, r)) &&
      !finger.some((bone) => meets(bone, p, q, length, angle, k));
    while (a - STEP > Math.max(least, 0.05) && free(a - STEP)) a -= STEP;
    p += length * Math.sin(a);
    q -= length * Math.cos(a);
    joints.push([p, q, forward[k + 1]]);
    before = a;
  }
  return joints;
}

/** On the palm's own side, along the thing. */
function thumbAhead(outline: Outline | null): HandPose['thumb'] {
  let [p, q] = [0.004, THUMB_Y];
  const joints: [number, number, number][] = [[p, q, THUMB_FORWARD[0]]];
  let a = -0.15;
  for (const [k, length] of THUMB_BONES.entries()) {
    const r = THUMB_R * [1.1, 1, 0.88][k];
    while (a < 0.3 && !(outline && touches(outline, p, q, length, a + STEP, r))) a += STEP;
    p += length * Math.sin(a);
    q -= length * Math.cos(a);
    joints.push([p, q, [0.036, 0.042, 0.043][k]]);
  }
  return joints;
}

function indexBones(bends: Bends): Bone[] {
  const { knuckle, length } = FINGERS[0];
  let [p, q] = [-0.001, knuckle];
  return PHALANGES.map((share, k) => {
    const bone: Bone = [p, q, share * length, bends[k]];
    p += bone[2] * Math.sin(bends[k]);
    q -= bone[2] * Math.cos(bends[k]);
    return bone;
  });
}

/** Thumb and index finger lie at different heights of the stack, so they may come nearer than their thickness. */
function meets(
  [fp, fq, fl, fa]: Bone,
  p: number,
  q: number,
  length: number,
  a: number,
  joint: number,
): boolean {
  const apart = THUMB_FORWARD[joint + 1] + HAND_MIDDLE - FINGERS_MIDDLE - FINGERS[0].z;
  const near = Math.sqrt(Math.max(0, 0.0175 ** 2 - apart ** 2));
  for (let i = 1; i <= 4; i++) {
    const [tp, tq] = [p + (i / 4) * length * Math.sin(a), q - (i / 4) * length * Math.cos(a)];
    for (let j = 0; j <= 4; j++) {
      const [x, y] = [fp + (j / 4) * fl * Math.sin(fa), fq - (j / 4) * fl * Math.cos(fa)];
      if (Math.hypot(tp - x, tq - y) < near) return true;
    }
  }
  return false;
}
