// modes.ts: struck things. Hands, triggers and falls push with a force; the thing answers in its own tones, which die the
// sooner the higher they are.

import type { Random } from '../../../game/src/fx/audio/synthesis/blocks';
import { lay, rush, wait } from './noises';
import { STUDIO } from './studio';

/** Share of its energy that a swing loses, by what the thing is made of and held by. */
export const LOSS = {
  brass: 0.0012, // flying free
  glass: 0.003,
  steel: 0.02, // in a hand
  wood: 0.022,
  sheet: 0.03, // of a car
  plastic: 0.05,
  bone: 0.05,
  flesh: 0.35,
} as const;

/** s that a blow lasts: the shorter, the brighter. */
export const BLOW = { steel: 0.0001, plastic: 0.0003, wood: 0.0007, flesh: 0.01 } as const;

export interface Thing {
  low: number; // Hz of its deepest tone
  high: number; // Hz of its highest that matters
  modes: number;
  loss: number;
  blow: number; // s
  held?: number; // 1/s by which hands, hinges and rubber damp every tone, the deep ones too
  tilt?: number; // how much weaker the higher tones are, as a power of the pitch
}

/** One event on a thing: a knock, or with `to` a scrape that lasts until then. */
export interface Touch {
  at: number; // s
  to?: number; // s
  level: number;
}

/** Everything that happens to one thing, `seconds` long. A knock of level 1 peaks near 1. */
export function struck(seconds: number, thing: Thing, touches: readonly Touch[], rnd: Random): Float32Array {
  const force = new Float32Array(Math.round(seconds * STUDIO));
  for (const { at, to, level } of touches) if (to === undefined) knock(force, at, level, thing.blow, rnd);
  const out = answer(force, thing, rnd);
  for (const { at, to, level } of touches) if (to !== undefined) scrape(out, thing, at, to, level, rnd);
  return out;
}

/** Solid parts meet more than once: the rest follows within 20 ms. */
function knock(force: Float32Array, at: number, level: number, blow: number, rnd: Random): void {
  push(force, at, level, blow);
  let late = 0.0015 + 0.002 * rnd();
  for (let k = 0, again = 0.55; k < 4; k++, again *= 0.6) {
    push(force, at + late, level * again * (0.5 + rnd()), blow * (0.7 + rnd()));
    late += 0.0015 + 0.006 * rnd();
  }
}

const GRAINS = 900; // a second
const SLIP = 0.007; // s between two jerks
const RINGS = 0.03; // s for which one is heard
const SHIFT = 0.35; // share by which the tones rise on the way: what still swings grows shorter

/**
 * Sticks and slips: jerks of tiny blows, none like the other. The contact moves, and the thing's tones with it: fixed ones
 * would whistle. Half of it is plain friction.
 */
function scrape(out: Float32Array, thing: Thing, from: number, to: number, level: number, rnd: Random): void {
  const length = to - from;
  const { low, high, modes, blow } = thing;
  for (let t = 0; t < length; t += SLIP * (0.6 + 0.8 * rnd())) {
    const u = t / length;
    const swell = level * Math.min(1, 6 * u, 5 * (1 - u)) * (0.5 + rnd());
    const force = new Float32Array(Math.round(RINGS * STUDIO));
    for (let at = 0; at < SLIP; at += wait(rnd, GRAINS)) {
      push(force, at, swell * (rnd() < 0.5 ? -1 : 1) * rnd() ** 3, blow * (0.5 + 1.5 * rnd()));
    }
    const place = (1 + SHIFT * (u - 0.5)) * (0.85 + 0.3 * rnd());
    const jerk = answer(force, { ...thing, low: low * place, modes: Math.ceil(modes / 3) }, rnd);
    for (let i = 0; i < jerk.length; i++) jerk[i] *= Math.min(1, (jerk.length - i) / 300);
    lay(out, jerk, from + t);
  }
  const rubs = { at: from, rise: 0.15 * length, hold: 0.6 * length, fall: 0.05 * length, grain: 140 };
  rush(out, rnd, { ...rubs, low: 1.5 * low, high: 0.8 * high, level: FRICTION * level });
}

const FRICTION = 0.35;

/** A smooth push of `blow` s; a long one has the same strength but leaves the high tones alone. */
function push(force: Float32Array, at: number, level: number, blow: number): void {
  const start = Math.round(at * STUDIO);
  const n = Math.max(2, Math.round(blow * STUDIO));
  for (let i = 0; i < n && start + i < force.length; i++) {
    force[start + i] += (level / n) * (1 - Math.cos((2 * Math.PI * (i + 0.5)) / n));
  }
}

const FALL = 2.2; // s x Hz x loss for 60 dB
const HELD = 7;

/** 60 dB a second, in units of one. */
const fallOf = ({ loss, held = HELD }: Thing, hz: number) => (loss * hz) / FALL + held;

const SPLIT = [0.003, 0.015]; // nothing is quite symmetric: each tone is two that beat

/** The thing's tones under a force. */
function answer(force: Float32Array, thing: Thing, rnd: Random): Float32Array {
  const { low, high, modes, tilt = 0.4 } = thing;
  const tones: { hz: number; gain: number }[] = [];
  for (let k = 0; k < modes; k++) {
    const hz = low * (high / low) ** ((k + 0.8 * rnd()) / modes);
    const gain = (0.35 + rnd()) * (hz / low) ** -tilt * (rnd() < 0.5 ? -1 : 1);
    tones.push(
      { hz, gain },
      { hz: hz * (1 + SPLIT[0] + (SPLIT[1] - SPLIT[0]) * rnd()), gain: gain * (0.4 + 0.5 * rnd()) },
    );
  }
  const scale = 1 / unitPeak(tones, thing);
  const out = new Float32Array(force.length);
  for (const { hz, gain } of tones) resonate(out, force, hz, fallOf(thing, hz), gain * scale);
  return out;
}

/** Adds a swing that the force drives and that falls by 60 dB `fall` times a second, as a filter of two poles. */
function resonate(out: Float32Array, force: Float32Array, hz: number, fall: number, gain: number): void {
  const w = (2 * Math.PI * hz) / STUDIO;
  const r = Math.exp((-6.908 * fall) / STUDIO);
  const a = 2 * r * Math.cos(w);
  const b = r * r;
  const g = gain * Math.sin(w);
  let y1 = 0;
  let y2 = 0;
  for (let i = 0; i < force.length; i++) {
    const y = g * force[i] + a * y1 - b * y2;
    out[i] += y;
    y2 = y1;
    y1 = y;
  }
}

function unitPeak(tones: readonly { hz: number; gain: number }[], thing: Thing): number {
  const { blow, low } = thing;
  const force = new Float32Array(Math.round((blow + 1.5 / low) * STUDIO));
  push(force, 0, 1, blow);
  const out = new Float32Array(force.length);
  for (const { hz, gain } of tones) resonate(out, force, hz, fallOf(thing, hz), gain);
  return out.reduce((most, x) => Math.max(most, Math.abs(x)), 1e-9);
}
