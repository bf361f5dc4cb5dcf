// wrists.ts: keeps restrained hands behind the back and restrained feet together.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { rollOver } from '../body/creature/roll-over';
import type { Human } from '../body/human/human';
import { wristBehind } from '../body/human/involuntary';
import { isPerson } from '../body/human/person';
import type { Ragdoll } from '../body/ragdoll/ragdoll';
import type { BodyDef } from '../body/shape/body-def';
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

const ON_HIS_BELLY = 0.6; // 1: his back looks straight up
const ON_HIS_SIDE = 0.1;

/** Hands at work on somebody who lies there, for t s: they turn him on his belly and bend his arms back. */
export function bendArms(h: Human, t: number): void {
  back.fromArray(h.rag.frames, 16 * h.def.CHEST_BONE + 8).negate();
  if (back.y < ON_HIS_BELLY) rollOver(h, back);
  if (back.y > ON_HIS_SIDE) pullWrists(h, Math.min(1, t / 0.6));
}

const back = new Vector3();
const LASTS = 0.05; // s: the longest frame

/** For one frame: physics pulls in its own steps, alike at every frame rate. */
export function pullWrists(h: Human, gain = 1): void {
  h._wristPull ??= new WristPull();
  h._wristPull.gain = gain;
  h._wristPull.until = h.time + LASTS;
}

const FIRM = 4; // x the wrist's own mass: it draws the arm along
const SPRING = 260; // 1/s2
const DAMPING = 26; // 1/s
const STRENGTH = 220; // N: more would lift him by the arm
const OFF_FLOOR = 0.05; // m

const to = new Vector3();

/** Once per physics substep. Wakes nobody. */
export function applyWristPulls(creatures: readonly Creature[]): void {
  for (const c of creatures) {
    if (!isPerson(c) || !c._wristPull || c._wristPull.until < c.time || c.rag.sleeping) continue;
    const { x } = c.rag;
    const o = 3 * P.PELVIS;
    const ground = c.world.groundAt(x[o], x[o + 2], x[o + 1] + 0.3);
    for (let s = 0; s < 2; s++) drawBehind(c, s, c._wristPull.gain, ground);
  }
}

const ahead = new Vector3();
const up = new Vector3();
const out = new Vector3();
const chest = new Vector3();
const wrist = new Vector3();

/**
 * An arm before the chest or over the head gets behind the back only past the side: drawn there straight, both hands
 * stuck at the neck. Writes where to lead it first.
 */
function roundTheBody({ frames, x }: Ragdoll, def: BodyDef, s: number, to: Vector3): void {
  const b = 16 * def.CHEST_BONE;
  out.fromArray(frames, b).multiplyScalar(s === 0 ? 1 : -1);
  up.fromArray(frames, b + 4);
  ahead.fromArray(frames, b + 8);
  chest.fromArray(x, 3 * def.CHEST);
  wrist.fromArray(x, 3 * (P.WRI_L + s)).sub(chest);
  const [o, u, a] = [wrist.dot(out), wrist.dot(up), wrist.dot(ahead)];
  if (u > OVERHEAD) to.copy(chest).addScaledVector(out, 0.6);
  else if (u > BESIDE || (a > 0.02 && o < 0.28)) {
    to.copy(chest).addScaledVector(out, 0.4).addScaledVector(up, -0.45);
  } else return;
  to.y = Math.max(to.y, chest.y + 0.1);
}

const OVERHEAD = 0.15; // m along the spine, from the chest
const BESIDE = -0.15;

function drawBehind({ rag, def }: Human, s: number, gain: number, ground: number): void {
  const i = P.WRI_L + s;
  if (rag.detached[i]) return;
  wristBehind(rag, s, to);
  roundTheBody(rag, def, s, to);
  if (Number.isFinite(ground)) to.y = Math.max(to.y, ground + OFF_FLOOR);
  const { x, px, ext } = rag;
  const o = 3 * i;
  const m = FIRM * gain * def.MASS[i];
  const damp = DAMPING * S.sim.physicsHz;
  to.set(
    SPRING * (to.x - x[o]) - damp * (x[o] - px[o]),
    SPRING * (to.y - x[o + 1]) - damp * (x[o + 1] - px[o + 1]) + gravity() / 2,
    SPRING * (to.z - x[o + 2]) - damp * (x[o + 2] - px[o + 2]),
  )
    .multiplyScalar(m)
    .clampLength(0, STRENGTH);
  ext[o] += to.x;
  ext[o + 1] += to.y;
  ext[o + 2] += to.z;
}
