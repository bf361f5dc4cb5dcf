// wrists.ts: keeps restrained hands behind the back and restrained feet together.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { isTurned, rollOver } from '../body/creature/roll-over';
import type { Human } from '../body/human/human';
import { wristBehind } from '../body/human/involuntary';
import { isPerson } from '../body/human/person';
import type { Particle } from '../body/shape/body-def';
import { P } from '../body/skeleton/particles';
import { pull as gravity } from '../core/gravity';
import { S } from '../core/settings';
import { layChain } from './cuff-models';

export const CUFF_MAX = 0.12; // m between the wrists
export const STRAP_MAX = 0.16; // m between the ankles
const TIGHTENS = { cuffs: 0.9, strap: 0.7 }; // m/s
const STRONG = 1.2; // s after which only a light pull is left
const LIGHT = 0.3; // x

/** Hands on somebody's wrists. Seconds of that body's time. */
export class WristPull {
  gain = 0; // 0..1
  hands = false; // somebody holds them; otherwise the body only pulls on itself, and lies where it lies
  until = 0;
  left = STRONG; // of the strong pull, once they are cuffed
}

/** Once a frame for everybody who is restrained, dead or alive. */
export function cuffTick(h: Human, dt: number): void {
  const { _restraint: kind, _tether: tether } = h;
  if (kind && tether) {
    const least = kind === 'cuffs' ? CUFF_MAX : STRAP_MAX;
    if (tether.max > least) tether.max = Math.max(least, tether.max - TIGHTENS[kind] * dt);
  }
  if (kind === 'cuffs') holdBehind(h, dt);
  layChain(h, dt);
}

/** On its knees the gait holds them there. Without any pull the hands would swing anywhere, even over the head. */
function holdBehind(h: Human, dt: number): void {
  h._wristPull ??= new WristPull();
  const pull = h._wristPull;
  pull.left -= dt;
  const { mode } = h.loco;
  if (mode !== 'sit' && mode !== 'seq') pullWrists(h, pull.left > 0 ? 1 : LIGHT);
}

/** How far up his back looks, 1 straight up: from below the first they turn him, until it is past the second. */
const ON_HIS_BELLY = [0.6, 0.8] as const;
const ON_HIS_SIDE = 0.3;

/** Hands at work on somebody who lies there, for t s: they turn him on his belly and bend his arms back. */
export function bendArms(h: Human, t: number): void {
  back.fromArray(h.rag.frames, 16 * h.def.CHEST_BONE + 8).negate();
  const [least, enough] = ON_HIS_BELLY;
  if (back.y < (isTurned(h) ? enough : least)) rollOver(h, back);
  if (back.y > ON_HIS_SIDE && t > 0) pullWrists(h, Math.min(1, t / 0.6), true);
}

/** Whether the cuffs can close. An arm that he lies on may take a moment longer; `late`: s. */
export function armsMeet({ rag: { x } }: Human, late: number): boolean {
  const [l, r] = [3 * P.WRI_L, 3 * P.WRI_R];
  return late > PATIENCE || Math.hypot(x[l] - x[r], x[l + 1] - x[r + 1], x[l + 2] - x[r + 2]) < REACH;
}

const PATIENCE = 1.5; // s
const REACH = 0.3; // m between the wrists

const back = new Vector3();
const LASTS = 0.05; // s: the longest frame

/** For one frame: physics pulls in its own steps, alike at every frame rate. */
function pullWrists(h: Human, gain = 1, hands = false): void {
  h._wristPull ??= new WristPull();
  h._wristPull.gain = gain;
  h._wristPull.hands = hands;
  h._wristPull.until = h.time + LASTS;
}

const FIRM = 4; // x the wrist's own mass: it draws the arm along
const SPRING = 260; // 1/s2
const DAMPING = 26; // 1/s
const STRENGTH = 150; // N: more would lift him by the arm
const OFF_FLOOR = 0.05; // m

const to = new Vector3();

/** Once per physics substep. Wakes nobody. */
export function applyWristPulls(creatures: readonly Creature[]): void {
  for (const c of creatures) {
    if (!isPerson(c) || !c._wristPull || c._wristPull.until < c.time || c.rag.sleeping) continue;
    const { x } = c.rag;
    const o = 3 * P.PELVIS;
    const ground = c.world.groundAt(x[o], x[o + 2], x[o + 1] + 0.3);
    for (let s = 0; s < 2; s++) drawBehind(c, s, c._wristPull, ground);
  }
}

const out = new Vector3();
const up = new Vector3();
const ahead = new Vector3();
const shoulder = new Vector3();
const elbow = new Vector3();
const at = new Vector3();

function drawBehind(h: Human, s: number, pull: WristPull, ground: number): void {
  if (h.rag.detached[P.WRI_L + s]) return;
  leadArm(h, s);
  const lowest = Number.isFinite(ground) ? ground + OFF_FLOOR : Number.NEGATIVE_INFINITY;
  elbow.y = Math.max(elbow.y, lowest);
  to.y = Math.max(to.y, lowest);
  pullTo(h, P.ELB_L + s, elbow, pull, P.CHEST);
  pullTo(h, P.WRI_L + s, to, pull, P.PELVIS);
}

/**
 * Writes where `elbow` and wrist (`to`) go next. An arm over the head or before the chest gets behind the back only past the
 * side: drawn there straight, both hands stuck at the neck in two falls of three.
 */
function leadArm({ rag, def }: Human, s: number): void {
  const b = 16 * def.CHEST_BONE;
  out.fromArray(rag.frames, b).multiplyScalar(s === 0 ? 1 : -1);
  up.fromArray(rag.frames, b + 4);
  ahead.fromArray(rag.frames, b + 8);
  shoulder.fromArray(rag.x, 3 * (P.SHO_L + s));
  const raised = at
    .fromArray(rag.x, 3 * (P.ELB_L + s))
    .sub(shoulder)
    .dot(up);
  at.fromArray(rag.x, 3 * (P.WRI_L + s)).sub(shoulder);
  const before = at.dot(ahead) > 0.02 && at.dot(out) < 0.08;
  if (raised > 0.05) {
    place(elbow, 0.27, -0.06, -0.03).y += LIFTS;
    place(to, 0.48, -0.16, -0.03).y += LIFTS;
  } else if (raised > -0.17 || before) {
    place(elbow, 0.14, -0.26, 0.02);
    place(to, 0.2, -0.48, 0);
  } else {
    wristBehind(rag, s, to);
    elbow.copy(to).add(shoulder).multiplyScalar(0.5);
    elbow.addScaledVector(ahead, -0.12).addScaledVector(out, 0.12);
  }
}

const LIFTS = 0.12; // m, over his head

/** From the shoulder, m. */
function place(p: Vector3, outward: number, upward: number, forward: number): Vector3 {
  return p
    .copy(shoulder)
    .addScaledVector(out, outward)
    .addScaledVector(up, upward)
    .addScaledVector(ahead, forward);
}

/** `from`: what is pulled the other way when no hands do it. */
function pullTo(
  { rag, def }: Human,
  i: Particle,
  { x: tx, y: ty, z: tz }: Vector3,
  { gain, hands }: WristPull,
  from: Particle,
): void {
  const { x, px, ext } = rag;
  const o = 3 * i;
  const damp = DAMPING * S.sim.physicsHz;
  at.set(
    SPRING * (tx - x[o]) - damp * (x[o] - px[o]),
    SPRING * (ty - x[o + 1]) - damp * (x[o + 1] - px[o + 1]) + gravity() / 2,
    SPRING * (tz - x[o + 2]) - damp * (x[o + 2] - px[o + 2]),
  );
  at.multiplyScalar(FIRM * gain * def.MASS[i]).clampLength(0, STRENGTH);
  push(ext, i, at, 1);
  if (!hands) push(ext, from, at, -1);
}

function push(ext: Float32Array, i: Particle, f: Vector3, k: number): void {
  ext[3 * i] += k * f.x;
  ext[3 * i + 1] += k * f.y;
  ext[3 * i + 2] += k * f.z;
}
