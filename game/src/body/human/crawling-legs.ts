// crawling-legs.ts: what flesh and tendons do to the legs that a crawling body drags along.

import { Vector3 } from 'three';
import { clamp01 } from '../../core/maths';
import { S } from '../../core/settings';
import type { Particle } from '../shape/body-def';
import { P } from '../skeleton/particles';
import { LEG_PTS } from './groups';
import type { Human } from './human';

const APART = [0.13, 0.11, 0.1, 0.1]; // m, least distance between both knees, ankles, heels and toes

const PARTING = 0.6; // m/s, with which the legs part at most: pushed on, a limp one would kick

const axis = new Vector3();
const hip = new Vector3();

/**
 * Keeps the legs of a crawling body as flesh and tendons would: they push each other apart, so that a limp one doesn't
 * wind round the other, and none is dragged along with the heel on its buttock.
 */
export function legSpread(h: Human): void {
  const { x, px, detached, sleeping } = h.rag;
  if (sleeping) return; // a force would wake it
  const u = axis
    .fromArray(x, 3 * P.HIP_L)
    .sub(hip.fromArray(x, 3 * P.HIP_R))
    .normalize();
  for (let n = 0; n < APART.length; n++) {
    const l = LEG_PTS[0][n];
    const r = LEG_PTS[1][n];
    const gap = APART[n];
    if (detached[l] || detached[r]) continue;
    const a = 3 * l;
    const b = 3 * r;
    const d = (x[a] - x[b]) * u.x + (x[a + 1] - x[b + 1]) * u.y + (x[a + 2] - x[b + 2]) * u.z;
    if (d >= gap) continue;
    const before = (px[a] - px[b]) * u.x + (px[a + 1] - px[b + 1]) * u.y + (px[a + 2] - px[b + 2]) * u.z;
    const parts = (d - before) * S.sim.physicsHz; // m/s
    const push = 120 * Math.min(1, (gap - d) / 0.15) * clamp01(1 - parts / PARTING); // m/s2
    accelerate(h, l, u, push);
    accelerate(h, r, u, -push);
  }
  for (let s = 0; s < 2; s++) if (h.rag.k[P.ANK_L + s] < LIMP) unfold(h, s);
}

const LIMP = 0.05; // strength
const FOLDED = 0.65; // m from hip to ankle; at 0.6 the shin of a prone body stands upright
const FOOT = 1; // where it begins in a row of LEG_PTS, with the ankle
const UNFOLDS = 30; // m/s2, three times the weight of the foot

function unfold(h: Human, s: number): void {
  const { rag, def } = h;
  const ankle = P.ANK_L + s;
  if (rag.detached[ankle]) return;
  const away = axis.fromArray(rag.x, 3 * ankle).sub(hip.fromArray(rag.x, 3 * (P.HIP_L + s)));
  const d = away.length() / (def.scale ?? 1);
  if (d >= FOLDED || d < 0.01) return;
  away.normalize();
  const opens = rag.vel(ankle, 1 / S.sim.physicsHz, hip).dot(away); // m/s
  const push = UNFOLDS * clamp01(1 - opens / PARTING);
  for (let n = FOOT; n < LEG_PTS[s].length; n++) accelerate(h, LEG_PTS[s][n], away, push);
}

/** By a m/s2 along the unit vector u. */
function accelerate({ rag, def }: Human, i: Particle, u: Vector3, a: number): void {
  const f = a * def.MASS[i];
  rag.force(i, f * u.x, f * u.y, f * u.z);
}
