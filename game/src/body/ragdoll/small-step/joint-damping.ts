// joint-damping.ts: joints brake themselves, by a rate per second: a little when they are slack, more with muscle tone.
// All changes come in equal and opposite pairs, so a body keeps its momentum.

import { S } from '../../../core/settings';
import type { BodyDef, Particle } from '../../shape/body-def';
import type { Ragdoll } from '../ragdoll';

/** Damps the velocities v, m/s, over h seconds. */
export function jointDamp(r: Ragdoll, v: Float64Array, h: number): void {
  const { jointDamp: slack, jointTone: tone } = S.body;
  if (slack <= 0 && tone <= 0) return;
  acrossJoints(r, v, h, slack, tone);
  const ends = r.def.DISTAL_DAMP;
  if (ends) turningOf(ends, r, v, h, slack, tone);
}

/** A shin that hangs from a heap would swing from side to side for ever: no distance across a joint shows that. */
export function calmLimbs(r: Ragdoll, v: Float64Array, h: number): void {
  turningOf(limbsOf(r.def), r, v, h, S.body.jointDamp, 0);
}

type Group = readonly Particle[];

const known = new WeakMap<BodyDef, readonly Group[]>();

/** The lower half of each limb, behind the two ends of the upper one. */
function limbsOf(def: BodyDef): readonly Group[] {
  let limbs = known.get(def);
  if (!limbs) {
    const bones = def.LONG_BONES;
    limbs = bones.flatMap(({ prox, dist }) =>
      bones.filter((lower) => lower.prox === dist).map((lower) => [prox, dist, lower.dist]),
    );
    known.set(def, limbs);
  }
  return limbs;
}

/** The share lost in h seconds, at the muscle strength k. */
const lost = (k: number, h: number, slack: number, tone: number) =>
  1 - Math.exp(-(slack + tone * Math.min(1, k)) * h);

/** The rate at which the two sides of a joint come nearer or part. */
function acrossJoints(r: Ragdoll, v: Float64Array, h: number, slack: number, tone: number): void {
  const { x, k, invM, attached, detached } = r;
  const { SPAN } = r.prep;
  for (let s = 0; s < SPAN.length; s += 2) {
    const a = SPAN[s];
    const b = SPAN[s + 1];
    if (attached[a] || attached[b] || detached[a] !== detached[b]) continue;
    const i = a * 3;
    const j = b * 3;
    const dx = x[j] - x[i];
    const dy = x[j + 1] - x[i + 1];
    const dz = x[j + 2] - x[i + 2];
    const d2 = dx * dx + dy * dy + dz * dz;
    if (d2 < 1e-12) continue;
    const rate = (v[j] - v[i]) * dx + (v[j + 1] - v[i + 1]) * dy + (v[j + 2] - v[i + 2]) * dz;
    const q = (rate * lost(k[b], h, slack, tone)) / (d2 * (invM[a] + invM[b]));
    const wa = q * invM[a];
    const wb = q * invM[b];
    v[i] += dx * wa;
    v[i + 1] += dy * wa;
    v[i + 2] += dz * wa;
    v[j] -= dx * wb;
    v[j + 1] -= dy * wb;
    v[j + 2] -= dz * wb;
  }
}

/** The turning of hands, feet and head against the segment before them: its two ends come first in each group. */
function turningOf(
  groups: readonly Group[],
  r: Ragdoll,
  v: Float64Array,
  h: number,
  slack: number,
  tone: number,
): void {
  const { x, k, attached, detached } = r;
  const { MASS } = r.def;
  for (let g = 0; g < groups.length; g++) {
    const group = groups[g];
    const p = group[0];
    const j = group[1];
    if (attached[p] || detached[p] !== detached[j]) continue;
    const po = p * 3;
    const jo = j * 3;
    const ux = x[jo] - x[po];
    const uy = x[jo + 1] - x[po + 1];
    const uz = x[jo + 2] - x[po + 2];
    const l2 = ux * ux + uy * uy + uz * uz;
    if (l2 < 1e-8) continue;
    // w: how the segment turns, u x (its ends' relative velocity) / l2
    const rx = v[jo] - v[po];
    const ry = v[jo + 1] - v[po + 1];
    const rz = v[jo + 2] - v[po + 2];
    const wx = (uy * rz - uz * ry) / l2;
    const wy = (uz * rx - ux * rz) / l2;
    const wz = (ux * ry - uy * rx) / l2;
    const share = lost(k[j], h, slack, tone);
    for (let n = 2; n < group.length; n++) {
      const d = group[n];
      if (attached[d] || detached[d] !== detached[j]) continue;
      const o = d * 3;
      const ax = x[o] - x[jo];
      const ay = x[o + 1] - x[jo + 1];
      const az = x[o + 2] - x[jo + 2];
      const ex = (v[o] - v[jo] - (wy * az - wz * ay)) * share;
      const ey = (v[o + 1] - v[jo + 1] - (wz * ax - wx * az)) * share;
      const ez = (v[o + 2] - v[jo + 2] - (wx * ay - wy * ax)) * share;
      const back = MASS[d] / MASS[j];
      v[o] -= ex;
      v[o + 1] -= ey;
      v[o + 2] -= ez;
      v[jo] += ex * back;
      v[jo + 1] += ey * back;
      v[jo + 2] += ez * back;
    }
  }
}
