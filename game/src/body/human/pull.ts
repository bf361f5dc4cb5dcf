// pull.ts: muscle targets moved by shares of the distances between particles: so a reaction fits any posture.

import type { Ragdoll } from '../ragdoll/ragdoll';
import type { Particle } from '../shape/body-def';
import { LONG_BONES } from '../skeleton/particles';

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

/** Puts the middle of every long bone between its ends. */
export function centreShafts(T: Float32Array): void {
  for (const { prox, mid, dist } of LONG_BONES) {
    for (let k = 0; k < 3; k++) T[3 * mid + k] = (T[3 * prox + k] + T[3 * dist + k]) / 2;
  }
}
