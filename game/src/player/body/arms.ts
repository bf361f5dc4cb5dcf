// arms.ts: brings the arms to the hands: before the eye, where the shoulder follows a thing that is held far out, and in
// the world, where the hand gives way instead.

import { Quaternion, Vector3 } from 'three';
import { ik } from '../../body/motion/limb-ik';
import type { BodyDef } from '../../body/shape/body-def';
import { LONG, P } from '../../body/skeleton/particles';

const SURE = 0.985; // of a limb's length: beyond it nothing reaches

/** As `ik`, which never quite stretches a limb. `target` becomes the end. */
export function ik2(root: Vector3, target: Vector3, a: number, b: number, pole: Vector3, mid: Vector3): void {
  const most = SURE * (a + b);
  reach.subVectors(target, root);
  if (reach.length() > most) target.copy(root).add(reach.setLength(most));
  ik(root, target, a, b, pole, mid, target);
}

const reach = new Vector3();

/** 0 right, 1 left: each hand's particles. */
const ARM = [
  { sho: P.SHO_R, elb: P.ELB_R, wri: P.WRI_R, hand: P.HAND_R, hum: P.HUM_R, fa: P.FA_R, side: 1 },
  { sho: P.SHO_L, elb: P.ELB_L, wri: P.WRI_L, hand: P.HAND_L, hum: P.HUM_L, fa: P.FA_L, side: -1 },
] as const;

const HAND = 0.17; // m, wrist to fingertips
const MOST_BENT = 0.4; // rad, of a wrist: beyond it the skin creases
const EDGE = 0.55; // m from the middle of the view to its lower edge, a metre ahead
const SINKS = 2; // m that the shoulder gives way for each that the elbow stands above that edge

const S = new Vector3();
const E = new Vector3();
const W = new Vector3();
const pole = new Vector3();
const fore = new Vector3();
const axis = new Vector3();
const turn = new Quaternion();

/**
 * One arm with its wrist at `wrist`, which moves when it is out of reach unless `follows`: then the shoulder does.
 * `dir`: the hand's direction, unit. `hides` 0..1: before the eye, the upper arm's end keeps out of the picture. Returns
 * how far the wrist bends, rad.
 */
export function poseArm(
  x: Float32Array,
  i: number,
  def: BodyDef,
  s: number,
  wrist: Vector3,
  dir: Vector3,
  toElbow: Vector3,
  follows: boolean,
  hides = 0,
): number {
  const arm = ARM[i];
  const ua = def.LONG_LEN[LONG.HUMERUS_L];
  const fa = def.LONG_LEN[LONG.FOREARM_L];
  S.fromArray(x, 3 * arm.sho);
  if (follows) {
    reach.subVectors(wrist, S);
    const past = reach.length() - 0.93 * (ua + fa);
    if (past > 0) S.addScaledVector(reach.normalize(), past);
  }
  // The elbow's place on its circle at which the wrist bends least, or nearly
  ik2(S, wrist, ua, fa, pole.copy(toElbow).addScaledVector(dir, -0.4), E);
  if (follows) {
    unbend(wrist, dir, fa);
    S.y -= SINKS * hides * Math.max(0, E.y - EDGE * E.z);
    S.sub(E).setLength(ua).add(E);
  }
  S.toArray(x, 3 * arm.sho);
  E.toArray(x, 3 * arm.elb);
  wrist.toArray(x, 3 * arm.wri);
  W.copy(wrist)
    .addScaledVector(dir, HAND * s)
    .toArray(x, 3 * arm.hand);
  W.addVectors(S, E)
    .multiplyScalar(0.5)
    .toArray(x, 3 * arm.hum);
  W.addVectors(E, wrist)
    .multiplyScalar(0.5)
    .toArray(x, 3 * arm.fa);
  return fore.subVectors(wrist, E).angleTo(dir);
}

/** Swings the elbow about the wrist until the hand bends no more than a hand can. */
function unbend(wrist: Vector3, dir: Vector3, fa: number): void {
  fore.subVectors(wrist, E);
  const over = fore.angleTo(dir) - MOST_BENT;
  if (over <= 0) return;
  axis.crossVectors(fore, dir);
  if (axis.lengthSq() < 1e-10) return;
  fore.applyQuaternion(turn.setFromAxisAngle(axis.normalize(), over)).setLength(fa);
  E.subVectors(wrist, fore);
}

/** 1 to the right, -1 to the left. */
export const armSide = (i: number): 1 | -1 => ARM[i].side;
export const shoulderAt = (i: number): number => 3 * ARM[i].sho;

/** Turns the palm wish of `computeFrames` for hand i: left in 0..2, right in 3..5. */
export function wishPalm(palms: Float32Array, i: number, x: number, y: number, z: number): void {
  const o = i === 0 ? 3 : 0;
  palms[o] = x;
  palms[o + 1] = y;
  palms[o + 2] = z;
}

/** Scales a bone's matrix about the eye. */
export function scaleAboutEye(frames: Float32Array, bones: number, g: number): void {
  if (g === 1) return;
  for (let b = 0; b < bones; b++) {
    for (let k = 0; k < 16; k++) if (k % 4 !== 3) frames[16 * b + k] *= g;
  }
}
