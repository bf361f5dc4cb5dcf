// noises.ts: rushing air, cloth, spray and powder: noise that swells, thins out and never runs quite evenly.

import { type Random, svf, white, wobble } from '../../../game/src/fx/audio/synthesis/blocks';
import { STUDIO } from './studio';

export interface Rush {
  at?: number; // s
  rise?: number; // s
  hold?: number; // s
  fall: number; // s in which it falls by e
  low: number; // Hz
  high: number; // Hz
  end?: number; // Hz that `high` sinks to
  grain?: number; // changes of level a second; 0 for none
  level?: number;
}

/** Adds a rush of air to `out`. Its loudest samples lie near `level`. */
export function rush(out: Float32Array, rnd: Random, r: Rush): void {
  const { at = 0, rise = 0.001, hold = 0, fall, low, high, end = high, grain = 60, level = 1 } = r;
  const start = Math.round(at * STUDIO);
  const n = Math.min(out.length - start, Math.round((rise + hold + 7 * fall) * STUDIO));
  if (n <= 0) return;
  const x = white(n, rnd);
  const sink = (i: number) => end + (high - end) * Math.exp(-i / (STUDIO * (hold + 1.5 * fall)));
  svf(x, STUDIO, end === high ? high : sink, 0.7);
  if (low > 0) svf(x, STUDIO, low, 0.7, 'high');
  const swell = grain > 0 ? wobble(n, STUDIO, grain, rnd) : null;
  const gain = level / (2.6 * spread(x, Math.min(n, Math.round((rise + hold + fall) * STUDIO))));
  for (let i = 0; i < n; i++) {
    const t = i / STUDIO;
    const shape = t < rise ? t / rise : t < rise + hold ? 1 : Math.exp(-(t - rise - hold) / fall);
    out[start + i] += gain * shape * x[i] * (swell ? 0.65 + 0.55 * swell[i] : 1);
  }
}

function spread(x: Float32Array, n: number): number {
  let sum = 1e-12;
  for (let i = 0; i < n; i++) sum += x[i] ** 2;
  return Math.sqrt(sum / Math.max(1, n));
}

/** s until the next of so many events a second that know nothing of each other. */
export const wait = (rnd: Random, rate: number): number => -Math.log(1 - rnd()) / rate;

/** Silence of so many seconds at the studio's rate. */
export const silence = (seconds: number): Float32Array => new Float32Array(Math.round(seconds * STUDIO));

/** Adds `x` from `at` s on; what does not fit is lost. */
export function lay(out: Float32Array, x: Float32Array, at: number, level = 1): void {
  const start = Math.round(at * STUDIO);
  const n = Math.min(x.length, out.length - start);
  for (let i = 0; i < n; i++) out[start + i] += level * x[i];
}

/** Several events, one after the other, each followed by so much silence. */
export function inARow(events: readonly Float32Array[], pause: number, lead = 0.03): Float32Array {
  const gap = Math.round(pause * STUDIO);
  const first = Math.round(lead * STUDIO);
  const out = new Float32Array(events.reduce((n, x) => n + x.length + gap, first) - gap);
  let at = first;
  for (const x of events) {
    out.set(x, at);
    at += x.length + gap;
  }
  return out;
}

/** A level that differs by up to `dB` either way: even rows give the machine away. */
export const uneven = (rnd: Random, dB = 3): number => 10 ** (((2 * rnd() - 1) * dB) / 20);
