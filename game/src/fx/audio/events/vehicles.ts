// vehicles.ts: the player's engine, crashes, and the chimes of cars.

import { chance, uniform } from '../../../core/random';
import type { Audio } from '../audio';
import { distanceTo } from '../between';
import type { SoundOptions, Spot } from '../chain';
import { filter, level, wire } from '../graph';
import type { Voice } from '../playing';
import { anyBut } from './cuts';

// ---- engine

/** Built once; silent between drives. */
export interface EngineSound {
  readonly o: OscillatorNode;
  readonly o2: OscillatorNode;
  readonly lp: BiquadFilterNode;
  readonly g: GainNode; // of the combustion engine
  readonly m: OscillatorNode;
  readonly m2: OscillatorNode;
  readonly eg: GainNode; // of the electric motor
}

/** Each frame; both 0..1. */
export function engine(a: Audio, rpm: number, vol: number, electric: boolean): void {
  const { ctx } = a;
  if (!ctx) return;
  a._eng ??= buildEngine(ctx, a.master);
  const { o, o2, lp, g, m, m2, eg } = a._eng;
  const now = ctx.currentTime;
  o.frequency.setTargetAtTime(38 + 110 * rpm, now, 0.05);
  o2.frequency.setTargetAtTime((38 + 110 * rpm) / 2, now, 0.05);
  lp.frequency.setTargetAtTime(350 + 900 * rpm, now, 0.05);
  g.gain.setTargetAtTime(electric ? 0 : 0.16 * vol, now, 0.08);
  m.frequency.setTargetAtTime(120 + 1500 * rpm, now, 0.05);
  m2.frequency.setTargetAtTime(60 + 520 * rpm, now, 0.05);
  eg.gain.setTargetAtTime(electric ? vol * (0.004 + 0.022 * rpm) : 0, now, 0.08);
}

function buildEngine(ctx: BaseAudioContext, master: GainNode): EngineSound {
  const running = (type: OscillatorType) => {
    const source = new OscillatorNode(ctx, { type });
    source.start();
    return source;
  };
  const sound = {
    o: running('sawtooth'),
    o2: running('square'),
    lp: filter(ctx, 'lowpass', 500),
    g: level(ctx, 0),
    m: running('sine'),
    m2: running('sine'),
    eg: level(ctx, 0),
  };
  wire(sound.o, sound.lp, sound.g, master);
  wire(sound.o2, level(ctx, 0.35), sound.lp);
  wire(sound.m, sound.eg, master);
  wire(sound.m2, level(ctx, 0.45), sound.eg);
  return sound;
}

// ---- crashes

/** At `v` m/s. False without a recording. */
export function crash(a: Audio, v: number, pos: Spot | null | undefined): boolean {
  const there = ['car_crash_01', 'car_crash_02', 'car_crash_03'].filter((key) => a.samples.has(key));
  const key = anyBut(there, a._lastCrash);
  if (!key) return false;
  a._lastCrash = key;
  const o = { pos, ref: 2, send: 0.3, echo: 0.3, key: 'crash', max: 3 };
  return a.smp(key, { ...o, gain: Math.min(1, 0.25 + 0.05 * v), rate: uniform(0.94, 1.06) }) !== null;
}

// ---- the chime of an open door, whose wiring may burn away

export interface Chime {
  voice: Voice;
  readonly k: string; // recording
  g: number; // 0 in a drop-out
  gT: number; // s of the context's clock, of the next drop-out's chance
  skipT: number; // of the next jump back
  t0: number; // when the recording's start would have sounded
  sway: number; // rad, of an unsteady voltage
  swayT: number; // s of the context's clock, when it was that
}

export interface ChimeOptions {
  k?: string; // recording
  gain?: number;
  q?: number; // health of its wiring, 0..1
}

const STARTS = 25; // m
const ENDS = 30; // m

/** On every physics step of the car. */
export function carBell(a: Audio, owner: object, on: boolean, pos: Spot, o: ChimeOptions): void {
  const { ctx, _bells } = a;
  if (!ctx) return;
  const { q = 1 } = o;
  const held = _bells.get(owner);
  const d = distanceTo(a, pos);
  if (!on || q <= 0 || d > ENDS) {
    held?.voice.stop(q <= 0 ? 0.02 : on ? 0.2 : 0.15);
    _bells.delete(owner);
    return;
  }
  const chime = held && !held.voice.stopped ? held : d <= STARTS ? startChime(a, owner, pos, o) : null;
  if (!chime) return;
  a.follow(chime.voice, pos);
  const now = ctx.currentTime;
  const loud = q < 0.85 ? fail(a, chime, pos, o, now) : 1;
  const { src, ch } = chime.voice;
  src.playbackRate.value = q < 0.6 ? wobble(chime, now, 1 - q) : 1;
  ch.vg.gain.value = 0.9 * Math.min(1, 2.5 / Math.max(0.3, d)) * loud;
}

const chimeOptions = (pos: Spot, { gain = 0.4 }: ChimeOptions): SoundOptions => ({
  pos,
  loop: true,
  gain,
  jit: 0,
  send: 0.05,
  ref: 1,
});

function startChime(a: Audio, owner: object, pos: Spot, o: ChimeOptions): Chime | null {
  const { k = 'car_door_bell' } = o;
  const voice = a.smp(k, chimeOptions(pos, o));
  if (!voice) return null;
  const chime = { voice, k, g: 1, gT: 0, skipT: 0, t0: voice.t0, sway: 0, swayT: a.ctx?.currentTime ?? 0 };
  a._bells.set(owner, chime);
  return chime;
}

/** Drop-outs, and jumps back like those of a player that is stuck. Returns what is left of its level. */
function fail(a: Audio, chime: Chime, pos: Spot, o: ChimeOptions, t: number): number {
  const { q = 1 } = o;
  const bad = 1 - q;
  if (t > chime.gT) {
    const out = chance(0.15 + 0.9 * bad);
    chime.g = !out ? 1 : q < 0.3 ? 0 : uniform(0, 0.25);
    chime.gT = t + (out ? 0.04 + uniform(0, 0.08 + 0.5 * bad) : 0.1 + uniform(0, 1.4 - 1.3 * bad));
  }
  if (t > chime.skipT && q > 0.15) {
    chime.skipT = t + 0.6 + uniform(0, 3 - 2.4 * bad);
    if (chance(0.5)) skipBack(a, chime, pos, o, t);
  }
  return chime.g;
}

function skipBack(a: Audio, chime: Chime, pos: Spot, o: ChimeOptions, t: number): void {
  const length = a.samples.get(chime.k)?.duration ?? 1;
  const offset = Math.max(0, ((t - chime.t0) % length) - uniform(0.05, 0.3));
  const voice = a.smp(chime.k, { ...chimeOptions(pos, o), offset });
  if (!voice) return;
  chime.voice.stop(0.01);
  chime.voice = voice;
  chime.t0 = t - offset;
}

/** An unsteady voltage, the faster the worse it gets. */
function wobble(chime: Chime, t: number, bad: number): number {
  chime.sway += (t - chime.swayT) * (3 + 9 * bad);
  chime.swayT = t;
  return 1 + Math.sin(chime.sway) * 0.12 * bad + uniform(-0.05, 0.05) * bad;
}

// ---- emergency braking

export const aebSwitch = (a: Audio): Voice | null =>
  a.smp('ele_aeb_onoff', { gain: 0.6, jit: 0, send: 0.02 });

/** Its recording was brought to full level, and a tone at that level is louder than a gun. */
export const aebAlert = (a: Audio): Voice | null =>
  a.smp('aeb', { gain: 0.2, rate: 1.18, jit: 0, send: 0.02, key: 'aeb', max: 1 });
