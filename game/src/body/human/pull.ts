// pull.ts: muscle targets moved by shares of the distances between particles: so a reaction fits any posture.

import { Vector3 } from 'three';
import { clamp01 } from '../../core/maths';
import { LIMB_LEN } from '../motion/limb-ik';
import type { Ragdoll } from '../ragdoll/ragdoll';
import type { Particle } from '../shape/body-def';
import { LONG_BONES, P } from '../skeleton/particles';

/** Moves the target of i by the share f of the way from particle a to particle b. */
export function shift({ x, T }: Ragdoll, i: Particle, f: number, a: Particle, b: Particle): void {
  for (let k = 0; k < 3; k++) T[3 * i + k] += f * (x[3 * b + k] - x[3 * a + k]);
}

/** The same for the way from i itself to b. */
export function draw(rag: Ragdoll, i: Particle, f: number, b: Particle): void {
  shift(rag, i, f, i, b);
}

/** Moves a point of a flat array by (dx, dy, dz). */
export function move(T: Float32Array, i: Particle, dx: number, dy: number, dz: number): void {
  T[3 * i] += dx;
  T[3 * i + 1] += dy;
  T[3 * i + 2] += dz;
}

const ahead = new Vector3();

/**
 * So many m to the front of the chest. Pulled along its own length a straight limb would not bend: so knees and hands
 * give way to the front, elbows and feet to the back. One vector for all.
 */
export function forward({ frames, def }: Ragdoll, m: number): Vector3 {
  return ahead.fromArray(frames, 16 * def.CHEST_BONE + 8).multiplyScalar(m);
}

const LEG = LIMB_LEN.thigh + LIMB_LEN.shin; // m

/** Moves the target of knee s up to m forward: all of it while the leg is straight, nothing once it is well bent. */
export function bendKnee(rag: Ragdoll, s: number, m: number): void {
  const { x, def, T } = rag;
  const hip = 3 * (P.HIP_L + s);
  const ankle = 3 * (P.ANK_L + s);
  const dx = x[hip] - x[ankle];
  const dy = x[hip + 1] - x[ankle + 1];
  const dz = x[hip + 2] - x[ankle + 2];
  const reach = Math.sqrt(dx * dx + dy * dy + dz * dz);
  const to = forward(rag, m * clamp01((2 * reach) / (LEG * (def.scale ?? 1)) - 1));
  move(T, P.KNEE_L + s, to.x, to.y, to.z);
}

const SHAFTS = Uint8Array.from(LONG_BONES.flatMap(({ prox, mid, dist }) => [3 * prox, 3 * mid, 3 * dist]));

/** Puts the middle of every long bone between its ends. */
export function centreShafts(T: Float32Array): void {
  for (let n = 0; n < SHAFTS.length; n += 3) {
    const a = SHAFTS[n];
    const o = SHAFTS[n + 1];
    const b = SHAFTS[n + 2];
    T[o] = (T[a] + T[b]) / 2;
    T[o + 1] = (T[a + 1] + T[b + 1]) / 2;
    T[o + 2] = (T[a + 2] + T[b + 2]) / 2;
  }
}
