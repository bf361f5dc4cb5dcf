// clutch.ts: a hand that presses the worst wound, on its way round the body and never through it.

import { Vector3 } from 'three';
import { WOUND, type Wound } from '../creature/wounds';
import { ik, LIMB_LEN } from '../motion/limb-ik';
import { load, save } from '../motion/turn';
import { regionOf } from '../shape/human-def';
import { P } from '../skeleton/particles';
import type { Human } from './human';
import { forward } from './pull';

const at = new Vector3();
const normal = new Vector3();

/** `open`: only among those that the body neither lies on nor leans on. */
export function worstWound(h: Human, open = false): Wound | null {
  let worst: Wound | null = null;
  let most = 0;
  for (let n = 0; n < h.wounds.length; n++) {
    const w = h.wounds[n];
    if (w.detached || w.mouth || w.kind === WOUND.MOUTH) continue;
    const score = w.rate + (w.exit ? 0.1 : 0.2) + (w.kind === WOUND.STUMP ? 1 : 0);
    if (score <= most || (open && isCovered(h, w))) continue;
    most = score;
    worst = w;
  }
  return worst;
}

const HAND = 0.1; // m that a hand needs between skin and ground

function isCovered(h: Human, w: Wound): boolean {
  h.woundNormal(w, normal);
  if (h.loco.mode === 'sit') return normal.dot(forward(h.rag, 1)) < -0.3; // by the backrest
  if (normal.y > 0) return false;
  const { x, y, z } = h.woundWorld(w, at);
  return y - h.world.groundAt(x, z, y + 0.3) < HAND;
}

const pelvis = new Vector3();
const chest = new Vector3();
const spine = new Vector3();
const axis = new Vector3();

export function clutchReach({ rag, def }: Human, s: number, p: Vector3, n: Vector3): boolean {
  const o = 16 * def.CHEST_BONE;
  const back = n.dot(axis.fromArray(rag.frames, o + 8));
  pelvis.fromArray(rag.x, 3 * P.PELVIS);
  chest.fromArray(rag.x, 3 * P.CHEST);
  spine.copy(chest).sub(pelvis);
  const up = pelvis.sub(p).dot(spine) / -spine.lengthSq(); // 0 at the pelvis, 1 at the chest
  if (back < -0.45 && up > 0.45 && up < 1.6) return false; // between the shoulder blades
  const side = s === 0 ? 1 : -1;
  axis.fromArray(rag.frames, o);
  const aside = chest.sub(p).dot(axis) * -side; // m toward this hand
  if (aside < -0.04 && n.dot(axis) * side < -0.35) return false; // the other hand's flank
  return !(back < -0.2 && aside < 0.02);
}

const palm = new Vector3();
const wrist = new Vector3();
const elbow = new Vector3();
const shoulder = new Vector3();
const along = new Vector3();

export function clutchPath(h: Human, s: number, p: Vector3, n: Vector3, T: Float32Array): void {
  const { x } = h.rag;
  // A hand behind the wound's skin first comes round to its front: targets inside the body would make it shake. The
  // palm tells, since fingertips that lie beyond the wound may be behind its skin too.
  load(palm, x, P.HAND_L + s);
  load(wrist, x, P.WRI_L + s);
  palm.add(wrist).multiplyScalar(0.5).sub(p);
  const behind = palm.dot(n) < (h._clutchRound[s] ? 0.03 : -0.03) && palm.length() > 0.09;
  h._clutchRound[s] = behind;

  // The hand lies along the skin toward its shoulder, with the palm on the wound.
  const size = h.def.scale ?? 1;
  load(shoulder, x, P.SHO_L + s);
  along.subVectors(shoulder, p);
  along.addScaledVector(n, -along.dot(n)).normalize();
  const half = 0.5 * size * LIMB_LEN.hand;
  wrist
    .copy(p)
    .addScaledVector(n, behind ? 0.16 : 0.05)
    .addScaledVector(along, half);
  wrist.y += 0.04;
  palm
    .copy(p)
    .addScaledVector(n, behind ? 0.15 : 0.045)
    .addScaledVector(along, -half);
  save(palm, T, P.HAND_L + s);

  // The elbow stays on the side where it is, pushed out, so that the forearm does not cut across the trunk.
  load(elbow, x, P.ELB_L + s);
  elbow.sub(shoulder).addScaledVector(n, 0.12);
  ik(shoulder, wrist, size * LIMB_LEN.upper, size * LIMB_LEN.fore, elbow, elbow, wrist);
  save(elbow, T, P.ELB_L + s);
  save(wrist, T, P.WRI_L + s);
}

/** Whether hand s is strong enough to hold the wound that lies at `at` with its `normal`, and can get there. */
function canHold(h: Human, s: number, w: Wound, arm: number): boolean {
  if (h.caps.arm[s] < arm || h.caps.hand[s] < 0.1) return false;
  return regionOf(w.bone) !== (s === 0 ? 'armL' : 'armR') && h.clutchReach(s, at, normal);
}

export function clutchSitting(h: Human): void {
  const w = worstWound(h, true) ?? h._worstWound();
  if (!w) return;
  h.woundWorld(w, at);
  h.woundNormal(w, normal);
  for (let s = 0; s < 2; s++) {
    if (!canHold(h, s, w, 0.3)) continue;
    h._clutchPath(s, at, normal, h.rag.T);
    h._clutchArm = s;
    if (w.rate < 0.8) return; // ml/s that one hand can hold back
  }
}

export function clutchOnGround(h: Human): void {
  const w = worstWound(h, true);
  if (!w) return;
  h.woundWorld(w, at);
  h.woundNormal(w, normal);
  let hand = -1;
  let least = Number.POSITIVE_INFINITY;
  for (let s = 0; s < 2; s++) {
    if (!canHold(h, s, w, 0.25)) continue;
    const d = wrist.fromArray(h.rag.x, 3 * (P.WRI_L + s)).distanceTo(at);
    if (d >= least) continue;
    least = d;
    hand = s;
  }
  if (hand < 0) return;
  h._clutchPath(hand, at, normal, h.rag.T);
  h._clutchArm = hand;
}
