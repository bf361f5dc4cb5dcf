// layers.ts: a generated sound in the making. Recipes add layer upon layer to it: modes that ring, grains, bubbles, rubbing
// and shaped noise. Times are seconds from its start, frequencies Hz.

import {
  buf,
  envAD,
  type Frequency,
  fadeEdges,
  loopable,
  mixInto,
  normalize,
  type Pass,
  type Random,
  softClip,
  svf,
  white,
  wobble,
} from './blocks';

/** A layer of noise: coloured, shaped in time, filtered and added. */
export interface Noise {
  of?: (n: number, rnd: Random) => Float32Array; // white when left out
  length?: number; // s; the whole sound when left out
  at?: number; // s
  gain?: number;
  attack?: number; // s to full level, and
  decay?: number; // s in which it then falls by e
  shape?(t: number, i: number): number; // or its level at t s, which is sample i of the layer
  pass?: Pass; // unfiltered when left out
  f?: number | ((t: number, i: number) => number); // Hz of the filter, and
  q?: number; // its gain there
}

const RELEASE = 0.02; // s in which a layer that ends before the sound does dies away: cut off, it would tick

export interface Finish {
  peak: number;
  drive?: number; // of the saturation before it
  fadeIn?: number; // s
  fadeOut?: number; // s
}

export class Layers {
  readonly out: Float32Array;

  constructor(
    readonly sr: number,
    readonly rnd: Random,
    length: number, // s
  ) {
    this.out = buf(sr, length);
  }

  uniform(a: number, b: number): number {
    return a + (b - a) * this.rnd();
  }

  /** A tone that dies away within 7 `tau`. `chirp` is the share by which its pitch rises a second. */
  mode(at: number, f: number, tau: number, amp: number, chirp = 0, phase = 0): void {
    const { sr, out } = this;
    const from = Math.round(at * sr);
    const n = Math.min(Math.ceil(7 * tau * sr), out.length - from);
    const step = (2 * Math.PI * f) / sr;
    const fade = Math.exp(-1 / (tau * sr));
    let turn = phase;
    let level = amp;
    for (let i = 0; i < n; i++) {
      turn += step * (1 + (chirp * i) / sr);
      out[from + i] += Math.sin(turn) * level;
      level *= fade;
    }
  }

  /** A click, crack or slap: noise that is there at once and falls by e every `dur` s. */
  burst(at: number, dur: number, amp: number, f: number, q: number, pass: Pass = 'band'): void {
    const { sr, rnd, out } = this;
    const ring = q / (Math.PI * f); // s in which the filter itself falls by e
    const x = buf(sr, 8 * dur + 7 * ring);
    const n = Math.ceil(8 * dur * sr);
    for (let i = 0; i < n; i++) x[i] = (2 * rnd() - 1) * Math.exp(-i / (dur * sr));
    mixInto(out, svf(x, sr, f, q, pass), Math.round(at * sr), amp);
  }

  /** An air bubble in water rings the lower the larger it is, and higher as it rises. `radius` in m. */
  bubble(at: number, radius: number, amp: number): void {
    const f = 3.26 / Math.max(0.0004, radius);
    const tau = Math.min(0.09, 0.006 + 6 * radius);
    this.mode(at, f, tau, amp, this.uniform(2, 9), this.uniform(0, 2 * Math.PI));
  }

  /** Cloth, straps or soles that rub: they catch and let go `rate` times a second. */
  friction(at: number, dur: number, f: number, q: number, rate: number, amp: number, smooth = 0.4): void {
    const { sr, rnd, out } = this;
    const n = Math.ceil(dur * sr);
    const grip = wobble(n, sr, rate, rnd);
    const x = white(n, rnd);
    for (let i = 0; i < n; i++) {
      x[i] *= Math.sin((Math.PI * i) / n) ** smooth * Math.max(0, 0.25 + grip[i]);
    }
    mixInto(out, svf(x, sr, f, q, 'band'), Math.round(at * sr), amp);
  }

  /** Velcro or paper: about `rate` tiny clicks a second, between f0 and f1 Hz. */
  crinkle(at: number, dur: number, rate: number, f0: number, f1: number, amp: number): void {
    for (let t = 0; t < dur; ) {
      t += this.gap(rate);
      const loud = this.rnd() ** 1.4 * Math.sin(Math.PI * Math.min(1, t / dur)) * amp;
      this.burst(at + t, this.uniform(0.0002, 0.0012), loud, this.uniform(f0, f1), this.uniform(1.5, 4));
    }
  }

  /** s until the next of events that come by chance, `rate` a second. */
  gap(rate: number): number {
    return -Math.log(1 - this.rnd()) / rate;
  }

  /** A `wobble` for the shape of a layer, as long as the whole sound. */
  wobble(rate: number): Float32Array {
    return wobble(this.out.length, this.sr, rate, this.rnd);
  }

  noise({ of = white, length, at = 0, gain = 1, attack = 0, decay, shape, pass, f = 0, q = 1 }: Noise): void {
    const { sr, rnd, out } = this;
    const x = of(length === undefined ? out.length : Math.ceil(length * sr), rnd);
    if (decay) envAD(x, sr, attack, decay);
    if (shape) for (let i = 0; i < x.length; i++) x[i] *= shape(i / sr, i);
    const tuned: Frequency = typeof f === 'function' ? (i) => f(i / sr, i) : f;
    if (pass) svf(x, sr, tuned, q, pass);
    if (length !== undefined) fadeEdges(x, sr, 0, RELEASE);
    mixInto(out, x, Math.round(at * sr), gain);
  }

  /** A sine that glides: `pitch` in Hz and `level` at t s after its start. */
  glide(at: number, length: number, pitch: (t: number) => number, level: (t: number) => number): void {
    const { sr, out } = this;
    const from = Math.round(at * sr);
    const n = Math.min(Math.ceil(length * sr), out.length - from);
    let turn = 0;
    for (let i = 0; i < n; i++) {
      turn += (2 * Math.PI * pitch(i / sr)) / sr;
      out[from + i] += Math.sin(turn) * level(i / sr) * Math.min(1, (length - i / sr) / RELEASE);
    }
  }

  finish({ peak, drive, fadeIn = 0, fadeOut = 0.01 }: Finish): Float32Array {
    if (drive) softClip(this.out, drive);
    return fadeEdges(normalize(this.out, peak), this.sr, fadeIn, fadeOut);
  }

  /** In place of `finish`, for what repeats. */
  loop(peak: number, join: number): Float32Array {
    return loopable(normalize(this.out, peak), this.sr, join);
  }
}
