// reactions.ts: what a hit or a push does to a person. Nothing is played back: springs of the standing pose are
// kicked, a leg loses strength, the body gets an impulse; physics and balance decide whether it steps, staggers or
// falls.

import { Vector3 } from 'three';
import { clamp, clamp01, flat } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { ShoveKind } from '../creature/brain-stimuli';
import { rootOf } from '../creature/points';
import type { ShotFx } from '../creature/shots';
import { mayBeNear } from '../creature/whereabouts';
import type { SkinHit } from '../health/ballistics';
import { UPPER_BODY } from '../motion/hit-springs';
import type { HitRegion } from '../motion/locomotion';
import type { Particle } from '../shape/body-def';
import { P } from '../skeleton/particles';
import { ARM_PTS } from './groups';
import type { Human } from './human';
import { isPerson } from './person';
import { move } from './pull';
import { isLiveZombie } from './states';

const left = new Vector3();
const front = new Vector3();
const from = new Vector3();

// ---- hits

export function onShot(h: Human, _p0: SkinHit, fx: ShotFx, d: Vector3, J: number, region: HitRegion): void {
  const { brain, loco, rag } = h;
  const stands = loco.mode === 'stand';
  if (stands) {
    const chest = 16 * h.def.CHEST_BONE;
    left.fromArray(rag.frames, chest);
    front.fromArray(rag.frames, chest + 8);
    const off =
      from
        .fromArray(rag.x, 3 * P.CHEST)
        .sub(fx.entry)
        .dot(left) / -0.18;
    loco.hit(d.dot(front), d.dot(left), region, clamp(off, -1, 1), Math.min(1, J / 8), d, J);
  }
  brain.onHit(shooter(h, fx, d), fx.frag, fx.by);
  if (h.state === 'getup' && loco.mode === 'seq' && loco.seqKind === 'getup') {
    h._getupHit(region, J, fx.frag);
  }
  if (region.startsWith('leg') && stands && !fx.frag && S.body.euphoria) {
    const s = region === 'legL' ? 0 : 1;
    h._legGive[s] = Math.max(h._legGive[s], Math.min(0.95, 0.45 + 0.15 * J + uniform(0, 0.2)));
    h._legRate[s] = 1 / uniform(0.6, 1.2);
    brain.shockT = Math.max(brain.shockT, 0.5);
  }
}

const REELS = 0.5; // m/s
const FELLS = 2.2; // m/s

/** Muscles that hold a pose would swallow the push: who stands reels from it, or loses his footing and is thrown. */
export function onBlast(h: Human, way: Vector3, s: number): void {
  const { brain, loco, rag, def } = h;
  if (s < REELS || loco.mode !== 'stand' || !h.alive) return;
  if (s > FELLS) {
    h.setState('fallen');
    return;
  }
  const chest = 16 * def.CHEST_BONE;
  left.fromArray(rag.frames, chest);
  front.fromArray(rag.frames, chest + 8);
  loco.hit(way.dot(front), way.dot(left), 'torso', 0, s / FELLS, way, UPPER_BODY * s);
  brain.shockT = Math.max(brain.shockT, 0.3 * s);
}

/** Where people look for whoever hurt them. */
function shooter({ game }: Human, fx: ShotFx, d: Vector3): Vector3 {
  if (fx.by) return rootOf(fx.by, from).setY(1.5);
  if (!game.player) return from.copy(fx.entry).addScaledVector(d, -10);
  const { x, z } = game.player.position;
  return from.set(x, 1.5, z);
}

const ON_LEGS: ReadonlySet<string> = new Set(['halfKneel', 'slip', 'stand']);
const ON_ARMS: ReadonlySet<string> = new Set(['pushUp', 'allFours', 'roll']);

export function getupHit(h: Human, region: HitRegion, J: number, frag: boolean): void {
  const { brain, loco } = h;
  const stage = loco.seqStage;
  const carries = region.startsWith('leg')
    ? ON_LEGS.has(stage)
    : region.startsWith('arm') && ON_ARMS.has(stage);
  const limbGivesWay = carries && chance(frag ? 0.35 : 0.9);
  if (limbGivesWay || chance(0.6 * clamp01((J - 3) / 6))) {
    h.setState('fallen');
    return;
  }
  const panics = brain.knowsThreat && !h.stayPut && !h.noFlee;
  const panic = panics ? clamp01((brain.fear - 0.35) / 0.5) : 0;
  const { x, z } = h.pelvis;
  const away = panic > 0 ? Math.atan2(x - brain.threat.x, z - brain.threat.z) : null;
  loco.rushGetup(frag ? 0.6 : 0.45, panic, away);
  brain.rush = 1;
}

// ---- a leg that gives way

/** Shares of the deeper hip's drop and of the lean to the weak side that the upper body takes. */
const SINK: readonly { i: Particle; down: number; aside: number }[] = [
  { i: P.PELVIS, down: 0.6, aside: 0.1 },
  { i: P.SPINE, down: 0.55, aside: 0.2 },
  { i: P.CHEST, down: 0.5, aside: 0.3 },
  { i: P.NECK, down: 0.48, aside: 0.34 },
  { i: P.SHO_L, down: 0.5, aside: 0.3 },
  { i: P.SHO_R, down: 0.5, aside: 0.3 },
  { i: P.HEAD, down: 0.46, aside: 0.38 },
  { i: P.FACE, down: 0.46, aside: 0.38 },
];

/** Lowers the standing pose over a weak leg. The feet stay, so how far it really sinks is up to physics. */
export function legBuckle(h: Human, dt: number, T: Float32Array): void {
  const { _legGive: give, _bk: hips } = h;
  if (give[0] <= 0 && give[1] <= 0 && hips[0].x <= 0.003 && hips[1].x <= 0.003) return;
  const fx = Math.sin(h.loco.heading);
  const fz = Math.cos(h.loco.heading);
  let lean = 0; // m, to the left
  let drop = 0; // m
  for (let s = 0; s < 2; s++) {
    const hip = hips[s];
    const depth = 0.42 * give[s] ** 1.2 * (1 + 0.6 * give[1 - s]);
    // 1.55 Hz, damped to 0.44: sinks at once, rebounds a little, comes up slowly.
    hip.v += (95 * (depth - hip.x) - 8.5 * hip.v) * dt;
    hip.x = Math.max(0, Math.min(0.5, hip.x + hip.v * dt));
    const { x } = hip;
    if (x < 0.002) continue;
    T[3 * (P.HIP_L + s) + 1] -= x;
    move(T, P.KNEE_L + s, 0.75 * x * fx, -0.45 * x, 0.75 * x * fz);
    move(T, P.KNEE_R - s, 0.2 * x * fx, -0.08 * x, 0.2 * x * fz); // the other leg bends to carry more
    lean += s === 0 ? x : -x;
    drop = Math.max(drop, x);
  }
  for (let n = 0; n < SINK.length; n++) {
    const { i, down, aside } = SINK[n];
    const ahead = drop * (down - 0.42) * 0.8;
    move(T, i, lean * aside * fz + ahead * fx, -drop * down, -lean * aside * fx + ahead * fz);
  }
  for (const arm of ARM_PTS) {
    for (const i of arm) move(T, i, 0.3 * lean * fz, -0.45 * drop, -0.3 * lean * fx);
  }
}

// ---- pushes

const AGAIN = 0.4; // s between two pushes that count
const MUZZLE = 0.55; // m/s at which a gun walks somebody back

export function onShove(
  h: Human,
  dx: number,
  dz: number,
  s: number,
  kind: ShoveKind,
  pt: Vector3 | null,
): void {
  if (!S.body.euphoria || h.loco.mode !== 'stand' || h.phys.conscious < 0.5) return;
  if (isLiveZombie(h) || h.state === 'dead') return;
  const length = flat(dx, dz) || 1;
  const ux = dx / length;
  const uz = dz / length;
  if (kind === 'muzzle') press(h, ux, uz, s, pt);
  else knock(h, ux, uz, s, kind);
}

function knock(h: Human, ux: number, uz: number, s: number, kind: ShoveKind): void {
  if (s < 0.35 || h.time - h._shoveT < AGAIN) return;
  h._shoveT = h.time;
  const { rPushX, rPushZ } = h.loco;
  const dv = Math.min(2.5, 0.3 + 0.45 * s);
  rPushX.v += dv * ux;
  rPushZ.v += dv * uz;
  // The upper body is hit first: it sways back and twists.
  const J = 1.4 * s;
  h.rag.impulse(P.CHEST, J * ux, 0, J * uz, 1 / S.sim.physicsHz);
  if (kind === 'npc') h.phys.scare(0.05 + 0.05 * s);
  else h.brain.onShove(ux, uz, s, kind);
}

const PRESSED: readonly Particle[] = [P.CHEST, P.SPINE, P.SHO_L, P.SHO_R, P.HEAD, P.PELVIS];

function press(h: Human, ux: number, uz: number, depth: number, pt: Vector3 | null): void {
  const { rPushX, rPushZ } = h.loco;
  const k = Math.min(1, depth / 0.15);
  const missing = MUZZLE * k - (rPushX.v * ux + rPushZ.v * uz);
  if (missing > 0) {
    rPushX.v += missing * ux;
    rPushZ.v += missing * uz;
  }
  if (pt) {
    const J = 0.5 * k;
    h.rag.impulse(nearest(h, pt), J * ux, 0, J * uz, 1 / S.sim.physicsHz);
  }
  if (h.time - h._pokeT < AGAIN) return;
  h._pokeT = h.time;
  h.brain.onShove(ux, uz, depth, 'muzzle');
}

function nearest({ rag }: Human, pt: Vector3): Particle {
  let best: Particle = P.CHEST;
  let least = Number.POSITIVE_INFINITY;
  for (const i of PRESSED) {
    const d = from.fromArray(rag.x, 3 * i).distanceToSquared(pt);
    if (d >= least) continue;
    least = d;
    best = i;
  }
  return best;
}

const mine = new Vector3();
const theirs = new Vector3();

const TOUCH = 0.55; // m between two pelvises

/** Two standing people run into each other. The one with the lower id deals with the pair. */
export function bump(h: Human): void {
  if (!S.body.euphoria || !h.alive) return;
  const { x } = h.rag;
  const { creatures } = h.game;
  for (let n = 0; n < creatures.length; n++) {
    if (!mayBeNear(creatures, n, h.loco.root, TOUCH)) continue;
    const c = creatures[n];
    if (c.id <= h.id) continue;
    const o = 3 * P.PELVIS;
    const dx = c.rag.x[o] - x[o];
    const dz = c.rag.x[o + 2] - x[o + 2];
    if (!isPerson(c) || !c.alive || c.rag.frozen || c.loco.mode !== 'stand') continue;
    const d = flat(dx, dz);
    if (d > TOUCH || d < 0.001 || Math.abs(c.rag.x[o + 1] - x[o + 1]) > 0.6) continue;
    h.rag.comVel(mine);
    c.rag.comVel(theirs);
    const closing = ((mine.x - theirs.x) * dx + (mine.z - theirs.z) * dz) / d;
    if (closing < 1) continue;
    c.onShove(dx, dz, 0.6 * closing, 'npc'); // not braced for it
    h.onShove(-dx, -dz, 0.4 * closing, 'npc');
  }
}

// ---- falling

const dir = new Vector3();

/** Hands go out to catch the fall. Only without the active reflexes. */
export function fallReaction(h: Human): void {
  const { rag } = h;
  const { x, T } = rag;
  rag.vel(P.CHEST, 1 / S.sim.physicsHz, dir).setY(0);
  if (dir.length() < 0.4)
    dir
      .fromArray(x, 3 * P.NECK)
      .sub(h.pelvis)
      .setY(0);
  dir.normalize();
  const forward = front.fromArray(rag.frames, 16 * h.def.CHEST_BONE + 8).dot(dir);
  h._fallArms = true;
  const reach = forward > -0.2 ? 0.5 : 0.35; // m
  for (let s = 0; s < 2; s++) {
    if (h.caps.arm[s] < 0.3) continue;
    const [elbow, wrist, hand] = ARM_PTS[s];
    const sho = 3 * (P.SHO_L + s);
    const wx = x[sho] + reach * dir.x;
    const wy = Math.max(0.05, x[sho + 1] - 0.38);
    const wz = x[sho + 2] + reach * dir.z;
    put(T, wrist, wx, wy, wz);
    put(T, hand, wx + 0.16 * dir.x, wy - 0.04, wz + 0.16 * dir.z);
    put(T, elbow, (x[sho] + wx) / 2, (x[sho + 1] + wy) / 2 + 0.03, (x[sho + 2] + wz) / 2);
  }
  if (forward < 0.2) {
    // Backwards: chin to the chest.
    for (const i of [P.HEAD, P.FACE]) {
      for (let k = 0; k < 3; k++) T[3 * i + k] += 0.18 * (x[3 * P.CHEST + k] - T[3 * i + k]);
    }
  }
}

function put(T: Float32Array, i: Particle, x: number, y: number, z: number): void {
  T[3 * i] = x;
  T[3 * i + 1] = y;
  T[3 * i + 2] = z;
}
