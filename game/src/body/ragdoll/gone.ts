// gone.ts: parts of a body that a shark or the mop has taken out of the world. They lie far away, where nothing may meet
// them, and must neither keep the rest awake nor stretch its bounds from there to here. A whole body pays nothing for it:
// loops get other arrays to read instead of one more question for each particle.

import type { Ragdoll } from './ragdoll';

/** `gone`: 1 for each particle that is. */
export function takeOut(r: Ragdoll, gone: Uint8Array): void {
  const { C_A, C_B, SEG_A, SEG_B, NC, NSEG } = r.def;
  r.gone = gone;
  if (gone[r.base]) r.base = Math.max(0, gone.indexOf(0));
  for (let c = 0; c < NC; c++) if (gone[C_A[c]] || gone[C_B[c]]) r.cActive[c] = 0;
  for (let s = 0; s < NSEG; s++) if (gone[SEG_A[s]] || gone[SEG_B[s]]) r.sActive[s] = 0;
}

// Shared by all bodies: the next call overwrites them.
let idle = new Uint8Array(0);
let places = new Float32Array(0);

/** 1 for each particle that doesn't move by itself: it rides on a bone, or is gone, and then lies still. */
export function idleOnes(r: Ragdoll): Uint8Array {
  const { x, px, attached, gone } = r;
  if (!gone) return attached;
  if (idle.length !== gone.length) idle = new Uint8Array(gone.length);
  for (let i = 0; i < gone.length; i++) {
    idle[i] = attached[i] | gone[i];
    if (gone[i]) for (let o = 3 * i; o < 3 * i + 3; o++) px[o] = x[o];
  }
  return idle;
}

/** Positions with all that is gone put where the body is: for its bounds. */
export function placesLeft({ gone, base }: Ragdoll, x: Float32Array): Float32Array {
  if (!gone) return x;
  if (places.length !== x.length) places = new Float32Array(x.length);
  for (let o = 0; o < x.length; o++) places[o] = gone[(o / 3) | 0] ? x[3 * base + (o % 3)] : x[o];
  return places;
}
