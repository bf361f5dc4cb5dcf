// voice.ts: screams and coughs: when a person utters them, and what smoke and other irritants do to it.

import { Vector3 } from 'three';
import { clamp01, flat } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { ScreamKind } from '../../fx/audio/audio';
import type { Voice } from '../../fx/audio/playing';
import type { Human } from '../human/human';
import { isLiveZombie } from '../human/states';
import type { Brain } from './brain';

export type { ScreamKind, Voice as Scream };

const mouth = new Vector3();

// ---- screams

const LONGEST = 3; // s
const STREAK = 2.5; // s in which a streak of hits fades: who is hit again and again screams less each time

export function scream(b: Brain, kind: ScreamKind, p: number, gap: number): void {
  const { h } = b;
  const { audio } = h.game;
  if (!S.fx.screams || !audio.ctx || isLiveZombie(h) || h.phys.dead || h.phys.conscious < 0.5) return;
  let voiced = p;
  let pause = gap;
  if (kind !== 'terror') {
    const more = countHit(b) - 1;
    if (kind === 'agony') pause = Math.max(gap, 0.9);
    else {
      pause = Math.max(gap, 0.4 + 0.8 * more);
      voiced = p / (1 + 0.5 * more);
    }
  }
  if (!chance(voiced) || h.time - b._scrAt < pause) return;
  if (b._scrV) {
    if (kind !== 'agony') return;
    b._scrV.stop(0.06);
  }
  if (mouthUnder(b)) return;
  b._scrV = audio.scream(mouth, sex(b), kind, pitch(b));
  b._scrAt = h.time;
}

/** Awake, and more than a spark on it. */
export const inFlames = ({ burning, phys }: Human): boolean => burning > 1 && phys.conscious > 0.5;

/** Fear and screams of who burns awake. False: this person doesn't. */
export function cryInFlames(b: Brain): boolean {
  const { h } = b;
  if (!inFlames(h) || h.zombie) return false; // the turned feel nothing
  b.fear = Math.max(b.fear, 1.3);
  if (!b._scrV && h.time - b._scrAt > uniform(0.4, 1.4)) b._scream('agony', 1, 0);
  return true;
}

/** Hits in quick succession, this one included. */
function countHit(b: Brain): number {
  const { time } = b.h;
  b._hitK = b._hitK * Math.exp(-(time - b._hitKt) / STREAK) + 1;
  b._hitKt = time;
  return b._hitK;
}

/** Each frame while a scream sounds. */
export function screamTick(b: Brain): void {
  const voice = b._scrV;
  if (!voice) return;
  const { game, phys, time } = b.h;
  if (voice.stopped || time - b._scrAt > LONGEST) b._scrV = null;
  else if (mouthUnder(b) || phys.dead || phys.conscious < 0.3) {
    voice.stop(0.08);
    b._scrV = null;
  } else game.audio.follow(voice, mouth);
}

/** Writes `mouth`. */
function mouthUnder({ h }: Brain): boolean {
  mouth.fromArray(h.rag.x, 3 * h.def.MOUTH);
  return h.world.waterDepth(mouth.x, mouth.y, mouth.z) > 0;
}

function sex({ h }: Brain): 'm' | 'f' {
  if (h.voice) return h.voice;
  return h.yoxiData?.voice ? 'f' : 'm';
}

function pitch(b: Brain): number {
  if (!b.vPitch) b.vPitch = sex(b) === 'f' ? uniform(0.95, 1.07) : uniform(0.86, 1.08);
  return b.vPitch;
}

// ---- coughs

export function irritate(b: Brain, t: number): void {
  if (isLiveZombie(b.h)) return;
  b.irritT = Math.min(12, Math.max(b.irritT, t));
  b.coughT = Math.min(b.coughT, uniform(0.15, 0.45));
  if (S.fx.coughs) b.h.game.audio._coughLoad();
}

export function irritTick(b: Brain, dt: number): void {
  b.smokeT -= dt;
  if (b.smokeT <= 0) {
    b.smokeT = 0.5;
    breatheSmoke(b);
  }
  if (b.irritT <= 0) return;
  b.irritT -= dt;
  b.coughT -= dt;
  if (b.coughT > 0) return;
  const k = clamp01(b.irritT / 6);
  b.coughT = uniform(0.5, 1.4) * (1.6 - k);
  b.cough(0.5 + 0.5 * k);
}

/** Who burns doesn't mind the smoke. */
function breatheSmoke(b: Brain): void {
  const s = smokeAt(b);
  if (s > 0.25 && !b.h.burning && chance(Math.min(0.8, s))) b.irritate(1.5 + 2 * s);
}

function smokeAt({ h }: Brain): number {
  const { cars } = h.game;
  const { patches } = h.game.fire;
  mouth.fromArray(h.rag.x, 3 * h.def.MOUTH);
  let smoke = 0;
  for (let n = 0; n < patches.length; n++) {
    const { x, y, z, r } = patches[n];
    const d = flat(x - mouth.x, z - mouth.z);
    if (d < 2.5 && y < mouth.y + 0.5) smoke += r * (1 - d / 2.5);
  }
  for (let n = 0; n < cars.length; n++) {
    const { burn, pos } = cars[n];
    if (!burn || burn.level < 0.2) continue;
    const d = flat(pos.x - mouth.x, pos.z - mouth.z);
    if (d < 5) smoke += 1.5 * burn.level * (1 - d / 5);
  }
  return smoke;
}

/** The chest is thrown back and down while the head drops forward, N s. */
export function cough(b: Brain, k: number, body: boolean): void {
  const { h } = b;
  if (h.phys.dead || isLiveZombie(h)) return;
  if (body) shake(b, k);
  const { audio } = h.game;
  if (!S.fx.coughs || !audio.ctx || b._scrV || mouthUnder(b)) return;
  audio.cough(mouth, sex(b), k, pitch(b));
}

const COUGH_STEP = 1 / 120; // s

function shake({ h }: Brain, k: number): void {
  const { rag, def } = h;
  const ahead = 16 * def.CHEST_BONE + 8;
  const fx = rag.frames[ahead] * k;
  const fz = rag.frames[ahead + 2] * k;
  rag.impulse(def.CHEST, -2.5 * fx, -1.6 * k, -2.5 * fz, COUGH_STEP);
  rag.impulse(def.HEAD, fx, -k, fz, COUGH_STEP);
  rag.wake();
}
