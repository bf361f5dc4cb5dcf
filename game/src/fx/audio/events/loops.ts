// loops.ts: sounds that last as long as their owner calls for them: hisses, water, flies, sirens, other people's cars.

import { uniform } from '../../../core/random';
import type { Audio } from '../audio';
import { acrossSurface, behindWall, distanceTo } from '../between';
import type { Spot } from '../chain';
import { filter, level, movePanner, type Running, wire } from '../graph';
import type { LoopName } from '../loop-buffers';
import type { Voice } from '../playing';

type Owned = '_sprays' | '_pours' | '_trickles' | '_flies' | '_sirens' | '_carLoops' | '_mops';

interface Kind {
  readonly owned: Owned; // where the owners' voices are kept
  readonly buffer: LoopName;
  readonly gain: number;
  readonly jit: number;
  readonly ref: number; // m
  readonly roll: number;
  readonly send: number;
  readonly key: string;
  readonly max: number;
  readonly fade: number; // s, when it ends
  readonly reach?: number; // m
}

const SPRAY: Kind = {
  owned: '_sprays',
  buffer: 'spray',
  gain: 0.5,
  jit: 0.03,
  ref: 1.5,
  roll: 1,
  send: 0.12,
  key: 'spray',
  max: 4,
  fade: 0.12,
};
const POUR: Kind = {
  owned: '_pours',
  buffer: 'pour',
  gain: 0.9,
  jit: 0.05,
  ref: 2,
  roll: 1,
  send: 0.2,
  key: 'pour',
  max: 3,
  fade: 0.4,
};
const TRICKLE: Kind = {
  owned: '_trickles',
  buffer: 'trickle',
  gain: 0.3,
  jit: 0.06,
  ref: 0.8,
  roll: 1.5,
  send: 0.08,
  key: 'trickle',
  max: 2,
  fade: 0.3,
  reach: 15,
};
const MOP: Kind = {
  owned: '_mops',
  buffer: 'mop',
  gain: 0.5,
  jit: 0.05,
  ref: 1.2,
  roll: 1.4,
  send: 0.1,
  key: 'mop',
  max: 1,
  fade: 0.15,
};
const FLIES: Kind = {
  owned: '_flies',
  buffer: 'flies',
  gain: 0.32,
  jit: 0.08,
  ref: 0.6,
  roll: 1.6,
  send: 0.05,
  key: 'flies',
  max: 2,
  fade: 0.5,
  reach: 10,
};
const SIREN: Kind = {
  owned: '_sirens',
  buffer: 'siren',
  gain: 0.5,
  jit: 0,
  ref: 4,
  roll: 1.1,
  send: 0.3,
  key: 'siren',
  max: 2,
  fade: 0.4,
};
const TRAFFIC: Kind = {
  owned: '_carLoops',
  buffer: 'traffic',
  gain: 1, // the engine refuses a sound that starts silent
  jit: 0.06,
  ref: 5,
  roll: 1.2,
  send: 0.12,
  key: 'traffic',
  max: 8,
  fade: 0.5,
};

const GONE = 0.1; // s without a call after which a spray has ended

export function spray(a: Audio, owner: object, pos: Spot): void {
  if (!a.ctx) return;
  const v = voiceOf(a, SPRAY, owner, pos);
  if (!v) return;
  v.last = a.ctx.currentTime;
  movePanner(v.ch.pan, pos);
}

/** Each frame, even while the world stands still. */
export function sprayTick({ ctx, _sprays }: Audio): void {
  if (!ctx) return;
  for (const [owner, v] of _sprays) {
    if (!v.stopped && ctx.currentTime - v.last <= GONE) continue;
    v.stop(SPRAY.fade);
    _sprays.delete(owner);
  }
}

/** `k` of all loops: their strength, 0..1; 0 ends them. */
export function pour(a: Audio, owner: object, pos: Spot | null, k: number): void {
  const v = k > 0 ? voiceOf(a, POUR, owner, pos, true) : end(a, POUR, owner);
  if (!v || !a.ctx) return;
  const now = a.ctx.currentTime;
  v.ch.input.gain.setTargetAtTime(0.3 + 0.7 * k, now, 0.15);
  v.src.playbackRate.setTargetAtTime(1.1 - 0.25 * k, now, 0.3); // more water sounds lower
  if (pos) place(a, v, POUR, pos, POUR.gain, 0.1);
}

export function trickle(a: Audio, owner: object, pos: Spot | null, k: number): void {
  const v = pos && near(a, TRICKLE, pos, k) ? voiceOf(a, TRICKLE, owner, pos, true) : end(a, TRICKLE, owner);
  if (!v || !pos || !a.ctx) return;
  const now = a.ctx.currentTime;
  v.ch.input.gain.setTargetAtTime(0.25 + 0.75 * k, now, 0.2);
  v.src.playbackRate.setTargetAtTime(1.12 - 0.2 * k, now, 0.4);
  place(a, v, TRICKLE, pos, TRICKLE.gain, 0.1);
}

/** There is one mop. */
export function mop(a: Audio, pos: Spot | null, k: number): void {
  const v = pos && k > 0 ? voiceOf(a, MOP, MOP, pos, true) : end(a, MOP, MOP);
  if (!v || !pos || !a.ctx) return;
  v.ch.input.gain.setTargetAtTime(0.3 + 0.7 * k, a.ctx.currentTime, 0.08);
  place(a, v, MOP, pos, MOP.gain, 0.1);
}

export function flies(a: Audio, owner: object, pos: Spot | null, k: number): void {
  const v = pos && near(a, FLIES, pos, k) ? voiceOf(a, FLIES, owner, pos, true) : end(a, FLIES, owner);
  if (!v || !pos || !a.ctx) return;
  v.ch.input.gain.setTargetAtTime(0.2 + 0.8 * k, a.ctx.currentTime, 0.4);
  place(a, v, FLIES, pos, FLIES.gain, 0.15);
}

export function siren(a: Audio, owner: object, pos: Spot, on: boolean): void {
  const v = on ? voiceOf(a, SIREN, owner, pos) : end(a, SIREN, owner);
  if (v) place(a, v, SIREN, pos, SIREN.gain, 0.15);
}

const ROLLS = 0.3; // m/s

/** A car that somebody else drives. */
export function carLoop(
  a: Audio,
  owner: object,
  pos: Spot,
  speed: number,
  electric: boolean,
  on: boolean,
): void {
  if (!on || speed < ROLLS) {
    end(a, TRAFFIC, owner);
    return;
  }
  const before = a._carLoops.get(owner);
  const v = voiceOf(a, electric ? ELECTRIC : TRAFFIC, owner, pos);
  if (!v || !a.ctx) return;
  if (v !== before) v.ch.vg.gain.value = 0;
  const k = Math.min(1, speed / 16);
  v.src.playbackRate.setTargetAtTime(0.75 + 0.55 * k, a.ctx.currentTime, 0.2);
  place(a, v, TRAFFIC, pos, 0.12 + 0.5 * k, 0.15);
}

const ELECTRIC: Kind = { ...TRAFFIC, buffer: 'electric' };

export function carLoopsClear({ _carLoops }: Audio): void {
  for (const v of _carLoops.values()) v.stop(0.2);
  _carLoops.clear();
}

// ---- what they share

const near = (a: Audio, { reach = Number.POSITIVE_INFINITY }: Kind, pos: Spot, k: number) =>
  k > 0 && distanceTo(a, pos) <= reach;

/** The owner's voice; a new one when there is none or the engine has ended it. `rising`: from silence. */
function voiceOf(a: Audio, kind: Kind, owner: object, pos: Spot | null, rising = false): Voice | null {
  const held = a[kind.owned].get(owner);
  if (held && !held.stopped) return held;
  return start(a, kind, owner, pos, rising);
}

function start(a: Audio, kind: Kind, owner: object, pos: Spot | null, rising: boolean): Voice | null {
  const { buffer, gain, jit, ref, roll, send, key, max } = kind;
  const offset = key === TRAFFIC.key ? uniform(0, 1.5) : 0; // cars that start together don't hum in step
  const v = a.play(a._loopBuffer(buffer), { pos, loop: true, gain, jit, ref, roll, send, key, max, offset });
  if (!v) return null;
  if (rising) v.ch.input.gain.value = 0;
  a[kind.owned].set(owner, v);
  return v;
}

function end(a: Audio, { owned, fade }: Kind, owner: object): null {
  const v = a[owned].get(owner);
  if (!v) return null;
  v.stop(fade);
  a[owned].delete(owner);
  return null;
}

/** Source and listener move, so direction, distance, walls and water are weighed anew. */
function place(a: Audio, v: Voice, { ref, roll }: Kind, pos: Spot, gain: number, tau: number): void {
  if (!a.ctx) return;
  movePanner(v.ch.pan, pos);
  v.ch.vg.gain.setTargetAtTime(gain * a._loopLevel(v, pos, ref, roll), a.ctx.currentTime, tau);
}

const RECHECK = 0.25; // s

/** What distance, a wall and the water's surface leave of a loop, 0..1. */
export function loopLevel(a: Audio, v: Voice, pos: Spot, ref: number, roll: number): number {
  const d = distanceTo(a, pos);
  const now = a.ctx?.currentTime ?? 0;
  if (now >= v.occT) {
    v.occT = now + RECHECK;
    v.occ = behindWall(a, pos, d);
    v.wat = acrossSurface(a, pos);
  }
  const g = d > ref ? (ref / d) ** roll : 1;
  return g * (v.occ ? 0.35 : 1) * (v.wat ? 0.14 : 1);
}

// ---- a train that passes

export interface Rumble extends Running {
  readonly g: GainNode;
  on: number; // s of the context's clock, when it was last heard
}

const HEARD = 0.01;

/** 0..1, everywhere. */
export function rumble(a: Audio, loud: number): void {
  const { ctx } = a;
  if (!ctx) return;
  if (loud > HEARD) a._rumble ??= buildRumble(a, ctx);
  if (!a._rumble) return;
  const now = ctx.currentTime;
  a._rumble.g.gain.setTargetAtTime(0.9 * Math.min(1, loud), now, 0.15);
  if (loud > HEARD) a._rumble.on = now;
}

function buildRumble({ noise, master }: Audio, ctx: BaseAudioContext): Rumble {
  const src = new AudioBufferSourceNode(ctx, { buffer: noise, loop: true });
  const lp = filter(ctx, 'lowpass', 260);
  const g = level(ctx, 0);
  wire(src, lp, g, master);
  src.start();
  return { sources: [src], stages: [lp, g], g, on: ctx.currentTime };
}
