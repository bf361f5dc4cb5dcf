// loop-buffers.ts: the sounds that run on as long as their cause does: seamless loops of noise, drops, wings and wheels.
// The worker computes them after all other sounds.

import { chance, uniform } from '../../core/random';
import type { Audio } from './audio';

export type LoopName = 'spray' | 'pour' | 'trickle' | 'mop' | 'flies' | 'siren' | 'traffic' | 'electric';

type Filter = (x: number) => number;

const white = () => 2 * Math.random() - 1;

/** Share of the way that a one-pole filter at f Hz covers with each sample. */
const share = (f: number, sr: number) => 1 - Math.exp((-2 * Math.PI * f) / sr);

function lowpass(f: number, sr: number): Filter {
  const b = share(f, sr);
  let y = 0;
  return (x) => {
    y += b * (x - y);
    return y;
  };
}

function highpass(f: number, sr: number): Filter {
  const a = 1 - share(f, sr);
  let y = 0;
  let last = 0;
  return (x) => {
    y = a * (y + x - last);
    last = x;
    return y;
  };
}

/** A value that wanders at about f Hz. */
function drift(f: number, sr: number): () => number {
  const follow = lowpass(f, sr);
  return () => follow(white());
}

// ---- joining

/** Room for a loop of `length` s and the `join` s in which its end runs on into its beginning. */
interface Draft {
  readonly sr: number;
  readonly n: number; // samples of the loop
  readonly raw: Float32Array;
}

function draft(sr: number, length: number, join: number): Draft {
  const n = Math.round(length * sr);
  return { sr, n, raw: new Float32Array(n + Math.round(join * sr)) };
}

function joined({ n, raw }: Draft): Float32Array {
  const data = raw.slice(0, n);
  const overlap = raw.length - n;
  for (let i = 0; i < overlap; i++) {
    const k = i / overlap;
    data[i] = raw[i] * k + raw[n + i] * (1 - k);
  }
  return data;
}

function normalized(data: Float32Array, peak: number): Float32Array {
  const k = peak / (largest(data) || 1);
  for (let i = 0; i < data.length; i++) data[i] *= k;
  return data;
}

const largest = (data: Float32Array) => data.reduce((most, x) => Math.max(most, Math.abs(x)), 0);

// ---- grains: drops, bubbles and squelches

interface Grain {
  f0: number; // Hz
  length: number; // s
  amp: number;
  slope: number; // how far its pitch goes up, as a share
  env(u: number): number;
}

/** From `start` s on, the next one after `gap()` s, as long as they begin before `end` s. */
function scatter(to: Draft, start: number, gap: () => number, end: number, grain: () => Grain): void {
  for (let t = start; t < end; t += gap()) addGrain(to, Math.round(t * to.sr), grain());
}

function addGrain({ sr, raw }: Draft, from: number, { f0, length, amp, slope, env }: Grain): void {
  const n = Math.round(length * sr);
  let phase = 0;
  for (let j = 0; j < n && from + j < raw.length; j++) {
    const u = j / n;
    phase += (2 * Math.PI * f0 * (1 + slope * u)) / sr;
    raw[from + j] += Math.sin(phase) * amp * env(u);
  }
}

// ---- the loops

function spray(sr: number): Float32Array {
  const d = draft(sr, 2, 0.15);
  const body = [highpass(450, sr), lowpass(6500, sr), lowpass(6500, sr)];
  const gusts = drift(9, sr);
  for (let i = 0; i < d.raw.length; i++) d.raw[i] = through(body, white()) * (1 + 2.2 * gusts());
  return normalized(joined(d), 0.8);
}

const through = (filters: Filter[], x: number) => filters.reduce((y, pass) => pass(y), x);

function pour(sr: number): Float32Array {
  const d = draft(sr, 3, 0.2);
  const body = [highpass(150, sr), lowpass(2200, sr), lowpass(2200, sr)];
  const surge = drift(6, sr);
  for (let i = 0; i < d.raw.length; i++) d.raw[i] = through(body, white()) * (0.8 + 1.6 * surge());
  scatter(
    d,
    0,
    () => uniform(0.03, 0.23),
    3,
    () => ({
      f0: uniform(200, 700),
      length: uniform(0.02, 0.06),
      amp: uniform(0.15, 0.45),
      slope: 1.5,
      env: (u) => Math.min(1, 6 * u) * (1 - u),
    }),
  );
  return normalized(joined(d), 0.8);
}

function trickle(sr: number): Float32Array {
  const d = draft(sr, 3, 0.2);
  const body = [highpass(1300, sr), highpass(1300, sr), lowpass(6500, sr)];
  const surge = drift(5, sr);
  for (let i = 0; i < d.raw.length; i++) d.raw[i] = through(body, white()) * 0.22 * (0.75 + 1.2 * surge());
  scatter(
    d,
    0,
    () => uniform(0.015, 0.07),
    3,
    () => ({
      f0: uniform(1100, 3500),
      length: uniform(0.006, 0.024),
      amp: uniform(0.08, 0.38),
      slope: 0.8,
      env: (u) => Math.min(1, 12 * u) * (1 - u) ** 2,
    }),
  );
  // Air that gulps into the bottle
  scatter(
    d,
    uniform(0.3, 1.1),
    () => uniform(1.1, 2.3),
    2.8,
    () => ({
      f0: uniform(170, 290),
      length: 0.09,
      amp: 0.35,
      slope: -0.3,
      env: (u) => Math.min(1, 20 * u) * Math.exp(-4 * u),
    }),
  );
  return normalized(joined(d), 0.7);
}

/** Strokes to and fro, loud in their middle. */
function mop(sr: number): Float32Array {
  const d = draft(sr, 2, 0.15);
  const { raw } = d;
  const high = highpass(500, sr);
  const cloth = lowpass(3200, sr);
  const water = lowpass(900, sr);
  const stroke = () => Math.round(uniform(0.3, 0.45) * sr);
  let [from, to] = [0, stroke()];
  for (let i = 0, k = 0; i < raw.length; i++) {
    if (i === to) {
      [from, to] = [to, to + stroke()];
      k++;
    }
    const u = (i - from) / (Math.min(to, raw.length) - from);
    const p1 = cloth(high(white()));
    raw[i] = (0.6 * p1 + 0.5 * water(p1)) * Math.sin(Math.PI * u) ** 0.8 * (0.7 + 0.3 * ((0.37 * k) % 1));
  }
  scatter(
    d,
    0.05,
    () => uniform(0.08, 0.33),
    2,
    () => ({
      f0: uniform(700, 2100),
      length: uniform(0.008, 0.023),
      amp: uniform(0.05, 0.17),
      slope: 0.6,
      env: (u) => Math.min(1, 10 * u) * (1 - u) ** 2,
    }),
  );
  return normalized(joined(d), 0.7);
}

function flies(sr: number): Float32Array {
  const d = draft(sr, 4, 0.25);
  for (let fly = 0; fly < 5; fly++) addFly(d);
  const high = highpass(120, sr);
  for (let i = 0; i < d.raw.length; i++) d.raw[i] = high(d.raw[i]);
  return normalized(joined(d), 0.7);
}

const FLY_MIND = 2048; // samples after which a fly changes its course

function addFly({ sr, raw }: Draft): void {
  const f0 = uniform(180, 235);
  const louder = share(uniform(0.6, 1.4), sr);
  const higher = share(0.9, sr);
  const tone = lowpass(2600, sr);
  let phase = Math.random();
  let loud = Math.random();
  let pitch = 0;
  let loudGoal = 0;
  let pitchGoal = 0;
  for (let i = 0; i < raw.length; i++) {
    if (i % FLY_MIND === 0) {
      loudGoal = chance(0.35) ? 0.05 : uniform(0.3, 1);
      pitchGoal = uniform(-0.06, 0.06);
    }
    loud += louder * (loudGoal - loud);
    pitch += higher * (pitchGoal - pitch);
    phase = (phase + (f0 * (1 + pitch)) / sr) % 1;
    raw[i] += tone(0.7 * (2 * phase - 1) + (phase < 0.42 ? 0.3 : -0.3)) * loud;
  }
}

/** One wail up and down. */
function siren(sr: number): Float32Array {
  const data = new Float32Array(Math.round(4.2 * sr));
  const horn = [lowpass(3200, sr), highpass(350, sr)];
  let phase = 0;
  for (let i = 0; i < data.length; i++) {
    const k = 0.5 - 0.5 * Math.cos((2 * Math.PI * i) / data.length);
    phase = (phase + (600 + 750 * k ** 0.8) / sr) % 1;
    const wave = (phase < 0.5 ? 0.75 : -0.75) + 0.25 * (2 * phase - 1);
    data[i] = Math.tanh(1.6 * through(horn, wave)) * 0.6;
  }
  return data;
}

/** Wheels on the road and what drives them. Every tone fits into the loop as a whole number of waves. */
const traffic = (engine: (t: number) => number) => (sr: number) => {
  const d = draft(sr, 2, 0.25);
  const road = lowpass(260, sr);
  const tyres = [lowpass(1400, sr), highpass(500, sr)];
  let brown = 0;
  for (let i = 0; i < d.raw.length; i++) {
    brown = (brown + 0.02 * white()) * 0.998;
    d.raw[i] = 7 * road(brown) + 0.5 * through(tyres, white()) + engine((i % d.n) / sr);
  }
  const data = joined(d);
  const peak = largest(data) || 1;
  return data.map((x) => Math.tanh((1.2 * x) / peak) * 0.7);
};

const sine = (f: number, t: number) => Math.sin(2 * Math.PI * f * t);

const BUILDERS: Readonly<Record<LoopName, (sr: number) => Float32Array>> = {
  spray,
  pour,
  trickle,
  mop,
  flies,
  siren,
  traffic: traffic(
    (t) =>
      0.22 * (2 * ((46 * t) % 1) - 1) * (0.7 + 0.3 * sine(3, t)) + 0.1 * sine(92, t) + 0.05 * sine(138, t),
  ),
  electric: traffic((t) => 0.05 * sine(700, t) + 0.03 * sine(310, t)),
};

export const LOOP_NAMES = Object.keys(BUILDERS) as LoopName[];

export const computeLoop = (name: LoopName, sr: number): Float32Array => BUILDERS[name](sr);

export function loopBuffer(a: Audio, name: LoopName): AudioBuffer | null {
  const { ctx, _loopBuffers, _awaited } = a;
  const held = _loopBuffers.get(name) ?? null;
  if (held || !ctx || _awaited) return held; // who needs it asks again in the next frame
  return bankLoop(a, ctx, name, computeLoop(name, ctx.sampleRate));
}

export function bankLoop(
  { _loopBuffers }: Audio,
  ctx: BaseAudioContext,
  name: LoopName,
  data: Float32Array,
): AudioBuffer {
  const buffer = ctx.createBuffer(1, data.length, ctx.sampleRate);
  buffer.getChannelData(0).set(data);
  _loopBuffers.set(name, buffer);
  return buffer;
}
