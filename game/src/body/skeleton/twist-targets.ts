// twist-targets.ts: what tells a limb bone how to turn about its own axis, beyond the twist it carries over: the
// plane in which the next joint bends, where a palm should face, and which way a wrist is bent. Each sets the aim
// of the next `transport`, or none when its direction is ill-defined.

import type { Particle } from '../shape/body-def';
import { aimTwist } from './frame-builder';
import { across, between, copy, cross, dot, length, load, normalize, scale, type Vec, vec } from './vec';

const PALM_WEIGHT = 0.5; // of the way each frame

const u = vec();
const v = vec();
const x = vec();
const z = vec();

/** 0 below a bend of 8 degrees, 1 from 30 degrees on, by the sine of the angle. */
function bendWeight(sine: number): number {
  const t = Math.min(Math.max((sine - 0.14) / 0.36, 0), 1);
  return t * t * (3 - 2 * t);
}

/**
 * Turns a bone so that the next joint bends in its own plane: an elbow's forearm lies towards the upper arm's +Z
 * (sign 1), a knee's shin towards the thigh's -Z (sign -1).
 */
export function bendTarget(pos: Float32Array, joint: Particle, end: Particle, axis: Vec, sign: 1 | -1): void {
  copy(u, axis);
  normalize(u);
  between(v, pos, end, joint);
  const reach = length(v);
  if (reach < 1e-5) return;
  const folded = dot(v, u) > 0; // past a right angle
  across(v, u);
  const off = length(v);
  const weight = bendWeight(folded ? 1 : off / reach);
  if (weight === 0 || off < 1e-6) return;
  scale(v, (sign * weight) / off);
  aimTwist(v);
}

/** Turns a lower forearm so that its palm faces `palm` (at o, world space). Side: 1 left, -1 right. */
export function palmTarget(palm: Float32Array, o: number, side: 1 | -1, axis: Vec): void {
  copy(u, axis);
  normalize(u);
  load(x, palm, o);
  scale(x, -side); // the palms of hanging arms face the body
  across(x, u);
  if (length(x) < 0.2) return; // along the forearm: no turn of it can bring the palm there
  scale(x, PALM_WEIGHT / length(x));
  cross(z, x, u);
  aimTwist(z);
}

/**
 * A hand of two particles bends any way, a wrist hardly sideways: turns the lower forearm until a sideways bend
 * shows as one of the palm or the back of the hand.
 */
export function wristTarget(
  pos: Float32Array,
  wrist: Particle,
  hand: Particle,
  axis: Vec,
  zt: Float32Array,
  o: number,
): void {
  copy(u, axis);
  normalize(u);
  between(x, pos, hand, wrist);
  const reach = length(x);
  across(x, u);
  const off = length(x);
  const weight = bendWeight(off / (reach || 1));
  if (weight === 0) return;
  scale(x, (PALM_WEIGHT * weight) / off);
  cross(z, x, u);
  if (dot(z, load(v, zt, o)) < 0) scale(z, -1);
  aimTwist(z);
}
