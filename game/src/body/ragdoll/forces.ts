// forces.ts: how the rest of the game acts on a body between steps: impulses, forces, the drag tool's grab,
// broken bones and amputations.

import { S } from '../../core/settings';
import type { Pair, Particle } from '../shape/body-def';
import type { Ragdoll } from './ragdoll';

export const KICK = 2; // steps after an impulse in which a hit body's contacts stay elastic
const BREAK: Pair = [0.28, 0.72]; // a bone never breaks nearer to its ends

export function impulse(r: Ragdoll, i: number, jx: number, jy: number, jz: number, h: number): void {
  if (r.attached[i]) {
    const { prox, dist } = r.def.LONG_BONES[r.prep.midOf[i]];
    const t = r.attT[i];
    impulse(r, prox, jx * (1 - t), jy * (1 - t), jz * (1 - t), h);
    impulse(r, dist, jx * t, jy * t, jz * t, h);
    return;
  }
  nudge(r, i, jx, jy, jz, h);
  r.wake();
  r._kick = KICK;
}

/** A slight one, in N s, that its own muscles take up, such as a gun's recoil: the body keeps its pace. */
export function nudge(r: Ragdoll, i: Particle, jx: number, jy: number, jz: number, h: number): void {
  const s = r.invM[i] * h * S.body.lightness;
  r.px[i * 3] -= jx * s;
  r.px[i * 3 + 1] -= jy * s;
  r.px[i * 3 + 2] -= jz * s;
}

export function force(r: Ragdoll, i: number, fx: number, fy: number, fz: number): void {
  if (r.attached[i]) {
    const { prox, dist } = r.def.LONG_BONES[r.prep.midOf[i]];
    const t = r.attT[i];
    force(r, prox, fx * (1 - t), fy * (1 - t), fz * (1 - t));
    force(r, dist, fx * t, fy * t, fz * t);
    return;
  }
  r.ext[i * 3] += fx;
  r.ext[i * 3 + 1] += fy;
  r.ext[i * 3 + 2] += fz;
  r.wake();
}

export function setGrab(r: Ragdoll, i: number, tx: number, ty: number, tz: number): void {
  let held = i;
  if (r.attached[i]) {
    const { prox, dist } = r.def.LONG_BONES[r.prep.midOf[i]];
    held = r.attT[i] < 0.5 ? prox : dist;
  }
  r.grabI = held;
  r.lastGrab = held;
  r.grabT[0] = tx;
  r.grabT[1] = ty;
  r.grabT[2] = tz;
  r.wake();
}

// ---- what can't be undone

export function fracture(r: Ragdoll, li: number, t: number): boolean {
  if (r.fractured[li]) return false;
  const { def, x, px } = r;
  const { prox, mid, dist } = def.LONG_BONES[li];
  const at = Math.min(BREAK[1], Math.max(BREAK[0], t));
  r.fractured[li] = 1;
  r.attached[mid] = 0;
  r.attT[mid] = at;

  const whole = 1 + li;
  const broken = -(1 + li);
  for (let c = 0; c < def.NC; c++) {
    if (def.C_GROUP[c] === whole) r.cActive[c] = 0;
    if (def.C_GROUP[c] !== broken) continue;
    r.cActive[c] = 1;
    const half = joins(def.C_A[c], def.C_B[c], prox, mid)
      ? at
      : joins(def.C_A[c], def.C_B[c], mid, dist)
        ? 1 - at
        : 0;
    if (half > 0) {
      r.cMin[c] = def.LONG_LEN[li] * half;
      r.cMax[c] = r.cMin[c];
    }
  }
  for (let s = 0; s < def.NSEG; s++) {
    if (def.SEG_GROUP[s] === whole) r.sActive[s] = 0;
    if (def.SEG_GROUP[s] === broken) r.sActive[s] = 1;
  }

  for (let axis = 0; axis < 3; axis++) {
    x[mid * 3 + axis] = (1 - at) * x[prox * 3 + axis] + at * x[dist * 3 + axis];
    px[mid * 3 + axis] = (1 - at) * px[prox * 3 + axis] + at * px[dist * 3 + axis];
  }
  if (r.anyCut) reapplyCuts(r);
  r.wake();
  return true;
}

function joins(a: number, b: number, p: number, q: number): boolean {
  return (a === p && b === q) || (a === q && b === p);
}

export function sever(r: Ragdoll, ci: number): boolean {
  if (r.severed[ci]) return false;
  const { CUTS } = r.def;
  const { long, piece } = CUTS[ci];
  if (long >= 0 && !r.fractured[long]) fracture(r, long, 0.5);
  r.severed[ci] = 1;
  r.anyCut = true;

  // Each particle belongs to the smallest piece around it.
  for (const p of piece) {
    let label = -1;
    for (let c = 0; c < CUTS.length; c++) {
      if (!r.severed[c] || !CUTS[c].piece.includes(p)) continue;
      if (label < 0 || CUTS[c].piece.length < CUTS[label].piece.length) label = c;
    }
    r.detached[p] = label + 1;
  }
  reapplyCuts(r);
  r.wake();
  return true;
}

/** Switches off everything that spans a cut. Nothing is ever switched on again. */
export function reapplyCuts(r: Ragdoll): void {
  const { def } = r;
  for (let ci = 0; ci < def.CUTS.length; ci++) {
    if (!r.severed[ci]) continue;
    const { piece, long } = def.CUTS[ci];
    const spans = (a: number, b: number) => piece.includes(a) !== piece.includes(b);
    for (let c = 0; c < def.NC; c++) if (spans(def.C_A[c], def.C_B[c])) r.cActive[c] = 0;
    for (let s = 0; s < def.NSEG; s++) if (spans(def.SEG_A[s], def.SEG_B[s])) r.sActive[s] = 0;
    def.HINGES.forEach(({ a, b, c }, i) => {
      if (spans(a, b) || spans(b, c)) r.hActive[i] = 0;
    });
    def.CONES.forEach(({ j, c, lb }, i) => {
      if (!piece.includes(c) || piece.includes(j)) return;
      if (lb === long)
        r.coneC[i] = def.LONG_BONES[lb].mid; // the stump keeps the joint's range
      else r.coneOn[i] = 0;
    });
    def.PICK_CAPSULES.forEach(([a, b], i) => {
      if (spans(a, b)) r.pickOff[i] = 1;
    });
  }
}
