// involuntary.ts: what a body does without its mind, or against hands that hold it: muscles locked by current,
// convulsions, the boxer's pose of the burnt, struggling, hands cuffed behind the back.

import { Vector3 } from 'three';
import { clamp01 } from '../../core/maths';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Ragdoll } from '../ragdoll/ragdoll';
import type { Particle } from '../shape/body-def';
import { NP, P } from '../skeleton/particles';
import { ARM_PTS, LEG_PTS } from './groups';
import type { Human } from './human';
import { bendKnee, centreShafts, draw, forward, move, shift } from './pull';

const HEAD: readonly Particle[] = [P.HEAD, P.FACE];
const a = new Vector3();
const b = new Vector3();
const c = new Vector3();

const at = (rag: Ragdoll, i: Particle, out: Vector3) => out.fromArray(rag.x, 3 * i);

// ---- taser

const LOCKS = 0.25; // strength from which the muscles lock; below it only hurts

export function tazeTonic(h: Human): void {
  const { rag, tz } = h;
  const k = h.tazed;
  if (!tz) return;
  if (k <= 0.02) {
    if (tz.hold > 0) h._tazeAfter();
    return;
  }
  const struck = tz.atP >= 0 ? tz.atP : -1;
  if (tz.jolt > 0) {
    jolt(rag, Math.min(1, tz.jolt) * uniform(0.6, 1), struck);
    tz.jolt = 0;
  }
  if (k > LOCKS) lock(rag, Math.min(1, k), struck);
  else wince(rag, struck);
  tremble(rag, k, h.time);
  centreShafts(rag.T);
}

/** Impulses of the first moment, N s: hands snap to the chest, the head back. */
function jolt(rag: Ragdoll, j: number, struck: Particle): void {
  const h = 1 / S.sim.physicsHz;
  const toChest = (i: Particle, k: number) => {
    at(rag, P.CHEST, a)
      .sub(at(rag, i, b))
      .multiplyScalar(k * j);
    rag.impulse(i, a.x, a.y + 0.6 * j, a.z, h);
  };
  for (const [elbow, , hand] of ARM_PTS) {
    toChest(hand, 9);
    toChest(elbow, 6);
  }
  at(rag, P.NECK, a)
    .sub(at(rag, P.CHEST, b))
    .multiplyScalar(18 * j);
  rag.impulse(P.HEAD, a.x, 3 * j, a.z, h);
  const i = struck < 0 ? P.CHEST : struck;
  at(rag, P.SPINE, a)
    .sub(at(rag, i, b))
    .multiplyScalar(25 * j);
  rag.impulse(i, a.x, 0, a.z, h);
}

/** Arms tight to the chest, legs and hips straight: the body is a plank. */
function lock(rag: Ragdoll, k: number, struck: Particle): void {
  const { T } = rag;
  for (let s = 0; s < 2; s++) {
    const [elbow, wrist, hand] = ARM_PTS[s];
    const [knee, , , toe] = LEG_PTS[s];
    draw(rag, wrist, 0.34 * k * 0.6, P.SHO_L + s);
    draw(rag, wrist, 0.34 * k * 0.4, P.CHEST);
    draw(rag, hand, 0.4 * k * 0.5, P.SHO_L + s);
    draw(rag, hand, 0.4 * k * 0.5, P.NECK);
    draw(rag, elbow, 0.14 * k, P.SPINE);
    draw(rag, knee, 0.45 * k, P.HIP_L + s);
    draw(rag, knee, 0.45 * k, P.ANK_L + s);
    shift(rag, toe, 0.08 * k, knee, toe);
  }
  // The trunk continues the line of the thighs.
  const up = at(rag, P.KNEE_L, a)
    .add(at(rag, P.KNEE_R, b))
    .multiplyScalar(-0.5)
    .add(at(rag, P.PELVIS, b))
    .normalize();
  const length = b.distanceTo(at(rag, P.CHEST, c));
  c.subVectors(b, c).addScaledVector(up, length);
  move(T, P.CHEST, 0.5 * k * c.x, 0.5 * k * c.y, 0.5 * k * c.z);
  c.subVectors(b, at(rag, P.SPINE, c)).addScaledVector(up, 0.5 * length);
  move(T, P.SPINE, 0.5 * k * c.x, 0.5 * k * c.y, 0.5 * k * c.z);
  for (const i of HEAD) shift(rag, i, 0.16 * k, P.CHEST, P.NECK);
  shift(rag, P.CHEST, 0.04 * k, P.PELVIS, P.CHEST);
  if (struck >= 0) draw(rag, struck, 0.06 * k, P.SPINE);
}

/** The struck spot flinches away and the nearer hand goes to it. */
function wince(rag: Ragdoll, struck: Particle): void {
  const q = struck < 0 ? P.CHEST : struck;
  shift(rag, q, 0.25, q, P.SPINE);
  shift(rag, P.CHEST, 0.08, q, P.SPINE);
  const hand = flatDistance(rag, P.HAND_L, q) < flatDistance(rag, P.HAND_R, q) ? 0 : 1;
  reachFor(rag, hand, q, 0.5, 0.35);
  for (let s = 0; s < 2; s++) draw(rag, P.KNEE_L + s, 0.04, P.PELVIS);
}

function flatDistance({ x }: Ragdoll, i: Particle, j: Particle): number {
  return Math.hypot(x[3 * i] - x[3 * j], x[3 * i + 2] - x[3 * j + 2]);
}

/** Moves hand s toward particle q, unless q lies on that very hand. */
function reachFor(rag: Ragdoll, s: number, q: Particle, hand: number, wrist: number): void {
  if (q === P.WRI_L + s || q === P.HAND_L + s) return;
  draw(rag, P.HAND_L + s, hand, q);
  draw(rag, P.WRI_L + s, wrist, q);
}

const PULSE = 2 * Math.PI * 19; // rad/s: 19 pulses a second

function tremble({ T }: Ragdoll, k: number, t: number): void {
  const surge = Math.max(0, Math.sin(7.3 * t) * Math.sin(2.9 * t));
  const width = 0.0035 * Math.min(1, 1.5 * k) * (1 + 0.8 * surge); // m
  for (let i = 0; i < NP; i++) {
    const p = PULSE * t + 1.93 * i;
    move(T, i, width * Math.sin(p), width * Math.sin(1.13 * p + 1.1), width * Math.sin(0.91 * p + 2.3));
  }
}

/** Lies there after a strong shock: limp at first, then curls up and holds the spot. */
export function tazeAfter(h: Human): void {
  const { rag, tz, time: t } = h;
  if (!tz || h.state !== 'fallen' || h.phys.conscious <= 0.5) return;
  const since = (tz.hold0 || 3) - tz.hold;
  if (since < 0.6) return;
  const k = Math.min(1, (since - 0.6) / 1.2);
  for (let s = 0; s < 2; s++) {
    draw(rag, P.KNEE_L + s, 0.1 * k, P.CHEST);
    bendKnee(rag, s, 0.25 * k);
    draw(rag, P.ANK_L + s, 0.06 * k, P.PELVIS);
  }
  for (const i of HEAD) shift(rag, i, 0.05 * k, P.NECK, P.CHEST);
  const struck = tz.atP >= 0 ? tz.atP : P.CHEST;
  reachFor(rag, 0, struck, 0.35 * k, 0.25 * k);
  if (struck !== P.WRI_R && struck !== P.HAND_R) reachFor(rag, 1, P.CHEST, 0.35 * k, 0.25 * k);
  const wriggle = 0.03 * Math.sin(2.3 * t) * Math.max(0, Math.sin(0.9 * t)); // m
  for (const i of [P.PELVIS, P.HIP_L, P.HIP_R]) rag.T[3 * i] += wriggle;
  centreShafts(rag.T);
}

// ---- seizures and fire

const FADES = 8; // s, in which a seizure grows weaker

export function convulse(h: Human): void {
  const { rag } = h;
  const left = h.phys.convulse; // s
  h._conv = clamp01(left / FADES);
  if (h._conv === 0) return;
  // Short jerks: 3.5 a second at full strength, one a second at the end. Their phase is the integral of the rate
  // 6 + 16 _conv (rad/s) over what is left: a product with the time would race while the rate falls.
  const phase = 6 * left + 16 * (0.5 * h._conv * Math.min(left, FADES) + Math.max(0, left - FADES));
  const beat = Math.max(0, Math.sin(phase)) ** 3;
  const { x, y, z } = forward(rag, 0.2 * beat);
  for (let s = 0; s < 2; s++) {
    const [elbow, wrist, hand] = ARM_PTS[s];
    const [knee, ankle] = LEG_PTS[s];
    for (const i of [wrist, hand]) {
      draw(rag, i, 0.35 * beat, P.SHO_L + s);
      move(rag.T, i, x, y, z);
    }
    draw(rag, elbow, 0.1 * beat, P.SHO_L + s);
    move(rag.T, elbow, -x, -y, -z);
    draw(rag, ankle, 0.18 * beat, P.HIP_L + s);
    move(rag.T, ankle, -x, -y, -z);
    move(rag.T, knee, 2 * x, 2 * y, 2 * z); // with the weight of the thigh
  }
  for (const i of HEAD) shift(rag, i, 0.1 * beat, P.CHEST, P.NECK);
}

const SHORTENS = 15; // s, in which burnt muscles draw a limb as far as they can
const ARM_BENT = 0.6; // distance between a limb's ends against its length, where its muscles are at their shortest
const LEG_BENT = 0.8;

/**
 * Heat shortens the muscles, and the flexors are the stronger ones. They pull until a limb is bent and no longer: a body
 * that never stops pulling would creep over the floor for ever.
 */
export function pugilistic(h: Human): void {
  const { rag, _drawn } = h;
  const { heat } = h.marks;
  const mean = (heat[P.ELB_L] + heat[P.ELB_R] + heat[P.KNEE_L] + heat[P.KNEE_R] + heat[P.CHEST]) / 5;
  if (h._pug === 0 || h.grabbed) h._pugAt = h.time;
  h._pug = clamp01(2.5 * (mean - 0.45));
  if (h._pug === 0) return;
  const left = h._pug * clamp01((SHORTENS - (h.time - h._pugAt)) / 3);
  for (let s = 0; s < 2; s++) {
    const [elbow, wrist, hand] = ARM_PTS[s];
    const [knee, ankle] = LEG_PTS[s];
    const arm = stretched(rag, P.SHO_L + s, elbow, wrist, ARM_BENT);
    const leg = stretched(rag, P.HIP_L + s, knee, ankle, LEG_BENT);
    draw(rag, wrist, 0.45 * arm, P.SHO_L + s);
    draw(rag, hand, 0.5 * arm, P.SHO_L + s);
    draw(rag, ankle, 0.3 * leg, P.HIP_L + s);
    fold(rag, P.SHO_L + s, elbow, [wrist, hand], arm);
    fold(rag, P.HIP_L + s, knee, [ankle], leg);
    _drawn[s] = left * arm;
    _drawn[2 + s] = left * leg;
  }
}

/** 1 for a limb that has far to go, 0 for one that is as bent as `bent` says. */
function stretched({ x }: Ragdoll, root: Particle, joint: Particle, end: Particle, bent: number): number {
  const way = (i: Particle, j: Particle) =>
    Math.hypot(x[3 * i] - x[3 * j], x[3 * i + 1] - x[3 * j + 1], x[3 * i + 2] - x[3 * j + 2]);
  return clamp01((way(root, end) / (way(root, joint) + way(joint, end)) - bent) / 0.15);
}

const FOLD = 0.4; // m
const CLEAR = 0.02; // m off the line from root to end: less doesn't tell to which side a joint is bent

/**
 * Bends a limb of somebody who lies, over the ground: to the side to which its joint lies already, a straight one outwards.
 * Only drawn together along its length it would stay straight, and heat is too weak to lift it.
 */
function fold(
  { x, T }: Ragdoll,
  root: Particle,
  joint: Particle,
  ends: readonly Particle[],
  k: number,
): void {
  const [r, j, e, trunk] = [3 * root, 3 * joint, 3 * ends[0], 3 * P.SPINE];
  const lx = x[e] - x[r];
  const lz = x[e + 2] - x[r + 2];
  const length = Math.hypot(lx, lz) || 1;
  /** m that the joint lies to the left of the limb's direction, seen from point o. */
  const aside = (o: number) => ((x[j + 2] - x[o + 2]) * lx - (x[j] - x[o]) * lz) / length;
  const bent = aside(r);
  const way = (k * FOLD * Math.sign(Math.abs(bent) > CLEAR ? bent : aside(trunk))) / length;
  move(T, joint, -way * lz, 0, way * lx);
  for (const end of ends) move(T, end, way * lz, 0, -way * lx);
}

// ---- held

const ARM_AND_SHAFT = ARM_PTS.map((arm, s) => new Set([...arm, P.FA_L + s]));
const LEG_AND_SHAFT = new Set([...LEG_PTS.flat(), P.FEM_L, P.FEM_R, P.TIB_L, P.TIB_R]);

const left = new Vector3();
const up = new Vector3();
const front = new Vector3();

export function struggle(h: Human, dt: number): void {
  const { caps, rag } = h;
  const grabbed = rag.lastGrab;
  if (grabbed < 0) return;
  h._struggling = true;
  h._strugT += (5 + 4 * Math.min(1, h.phys.adrenaline)) * dt;
  const chest = 16 * h.def.CHEST_BONE;
  left.fromArray(rag.frames, chest);
  up.fromArray(rag.frames, chest + 4);
  front.copy(forward(rag, 1));
  const held = ARM_AND_SHAFT.findIndex((arm) => arm.has(grabbed));
  const byTrunk = held < 0 && !LEG_AND_SHAFT.has(grabbed);
  for (let s = 0; s < 2; s++) {
    if (s !== held && caps.arm[s] >= 0.25) fight(rag, s, byTrunk ? -1 : grabbed, h._strugT);
    if (caps.legMot[s] >= 0.25) kick(rag, s, Math.sin(h._strugT + Math.PI * s));
  }
}

/** Hand s goes for whatever holds the body at particle `grip`, or flails when that is out of sight (-1). */
function fight(rag: Ragdoll, s: number, grip: number, t: number): void {
  const { T } = rag;
  const shoulder = at(rag, P.SHO_L + s, a);
  const reach = b;
  if (grip < 0) {
    const beat = 0.55 * t + 2.3 * s;
    reach
      .copy(front)
      .multiplyScalar(0.7 + 0.3 * Math.sin(beat))
      .addScaledVector(left, s === 0 ? 0.55 : -0.55)
      .addScaledVector(up, 0.5 * Math.cos(beat));
  } else {
    at(rag, grip, reach).sub(shoulder);
    const behind = reach.dot(front);
    if (behind < 0) reach.addScaledVector(front, -behind);
  }
  const length = reach.length() || 1;
  reach.divideScalar(length);
  const wrist = c.copy(shoulder).addScaledVector(reach, Math.min(length, 0.55));
  wrist.y += 0.07 * Math.sin(0.6 * t + 2.1 * s);
  wrist.toArray(T, 3 * (P.WRI_L + s));
  shoulder
    .add(wrist)
    .multiplyScalar(0.5)
    .toArray(T, 3 * (P.ELB_L + s));
  T[3 * (P.ELB_L + s) + 1] -= 0.05;
  wrist.addScaledVector(reach, 0.15).toArray(T, 3 * (P.HAND_L + s));
}

/** w > 0 draws the leg up, w < 0 kicks. */
function kick(rag: Ragdoll, s: number, w: number): void {
  const [knee, ankle, heel, toe] = LEG_PTS[s];
  const hip = P.HIP_L + s;
  if (w > 0) {
    const bend = 0.2 * w; // m, see `forward`
    draw(rag, knee, 0.18 * w, P.SPINE);
    move(rag.T, knee, bend * front.x, bend * front.y, bend * front.z);
    draw(rag, ankle, 0.15 * w, hip);
    return;
  }
  const u = at(rag, ankle, a)
    .sub(at(rag, hip, b))
    .normalize()
    .multiplyScalar(-w);
  for (const i of [ankle, heel, toe]) move(rag.T, i, 0.12 * u.x, 0.12 * u.y, 0.12 * u.z);
  move(rag.T, knee, 0.05 * u.x, 0.05 * u.y, 0.05 * u.z);
}

const BEHIND = 0.16; // m, of the pelvis
const BESIDE = 0.055; // m, from the middle

/** Where the wrist of hand s lies in handcuffs. */
export function wristBehind(rag: Ragdoll, s: number, out: Vector3): Vector3 {
  return at(rag, P.PELVIS, out)
    .addScaledVector(forward(rag, -1), BEHIND)
    .addScaledVector(acrossHips(rag), s === 0 ? BESIDE : -BESIDE);
}

/** To the body's left. */
const acrossHips = (rag: Ragdoll): Vector3 =>
  left
    .copy(at(rag, P.HIP_L, a))
    .sub(at(rag, P.HIP_R, front))
    .normalize();

/** Both wrists behind the pelvis, elbows back and out. */
export function cuffHold(h: Human): void {
  const { rag } = h;
  const { T } = rag;
  for (let s = 0; s < 2; s++) {
    const side = s === 0 ? 1 : -1;
    const wrist = wristBehind(rag, s, b);
    wrist.toArray(T, 3 * (P.WRI_L + s));
    const across = acrossHips(rag);
    const back = forward(rag, -1);
    const pelvis = at(rag, P.PELVIS, up);
    const shoulder = at(rag, P.SHO_L + s, a);
    c.copy(wrist)
      .add(shoulder)
      .multiplyScalar(0.5)
      .addScaledVector(back, 0.12)
      .addScaledVector(across, 0.12 * side)
      .toArray(T, 3 * (P.ELB_L + s));
    wrist
      .addScaledVector(back, 0.05)
      .addScaledVector(shoulder.sub(pelvis), -0.15)
      .toArray(T, 3 * (P.HAND_L + s));
  }
}
