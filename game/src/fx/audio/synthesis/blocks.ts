// blocks.ts: what generated sounds are built of: noise, filters, envelopes and the last touches. All work on whole buffers
// of samples; `sr` is their rate in samples/s.

/** Numbers from 0 up to 1. */
export type Random = () => number;

/** Numbers in 0..1 that repeat with their seed (Mulberry32). */
export function rng(seed: number): Random {
  let a = seed >>> 0;
  return () => {
    a = (a + 1831565813) >>> 0;
    let t = Math.imul(a ^ (a >>> 15), a | 1);
    t = (t + Math.imul(t ^ (t >>> 7), t | 61)) ^ t;
    return ((t ^ (t >>> 14)) >>> 0) / 4294967296;
  };
}

/** Silence of so many seconds, one sample at least. */
export const buf = (sr: number, s: number): Float32Array => new Float32Array(Math.max(1, Math.ceil(sr * s)));

// ---- noise

/** The same power at every frequency. */
export function white(n: number, rnd: Random): Float32Array {
  const out = new Float32Array(n);
  for (let i = 0; i < n; i++) out[i] = 2 * rnd() - 1;
  return out;
}

/** 3 dB less power with every octave: six one-pole filters side by side. */
export function pink(n: number, rnd: Random): Float32Array {
  const out = new Float32Array(n);
  let [b0, b1, b2, b3, b4, b5, b6] = [0, 0, 0, 0, 0, 0, 0];
  for (let i = 0; i < n; i++) {
    const w = 2 * rnd() - 1;
    b0 = 0.99886 * b0 + 0.0555179 * w;
    b1 = 0.99332 * b1 + 0.0750759 * w;
    b2 = 0.969 * b2 + 0.153852 * w;
    b3 = 0.8665 * b3 + 0.3104856 * w;
    b4 = 0.55 * b4 + 0.5329522 * w;
    b5 = -0.7616 * b5 - 0.016898 * w;
    out[i] = 0.11 * (b0 + b1 + b2 + b3 + b4 + b5 + b6 + 0.5362 * w);
    b6 = 0.115926 * w;
  }
  return out;
}

/** 6 dB less power with every octave. */
export function brown(n: number, rnd: Random): Float32Array {
  const out = new Float32Array(n);
  let v = 0;
  for (let i = 0; i < n; i++) {
    v = 0.998 * (v + 0.02 * (2 * rnd() - 1));
    out[i] = 3.5 * v;
  }
  return out;
}

/** A smooth course in -1..1 past `rate` random points a second: the swell of turbulence, the roughness of spray. */
export function wobble(n: number, sr: number, rate: number, rnd: Random): Float32Array {
  const out = new Float32Array(n);
  const segment = sr / rate;
  let a = 2 * rnd() - 1;
  let b = 2 * rnd() - 1;
  let k = 0;
  for (let i = 0; i < n; i++, k++) {
    if (k >= segment) {
      k -= segment;
      a = b;
      b = 2 * rnd() - 1;
    }
    out[i] = a + ((b - a) * (1 - Math.cos((Math.PI * k) / segment))) / 2;
  }
  return out;
}

// ---- filters and envelopes, in place

export type Pass = 'low' | 'band' | 'high';

/** Hz, fixed or for each sample i. */
export type Frequency = number | ((i: number) => number);

const HELD = 16; // samples between two looks at a moving frequency: each costs a tangent

/** State-variable filter, trapezoidal. Its gain at f is q, the band-pass's too. */
export function svf(x: Float32Array, sr: number, f: Frequency, q: number, pass: Pass = 'low'): Float32Array {
  const k = 1 / q;
  let [a1, a2, a3] = [0, 0, 0];
  const tune = (hz: number) => {
    const g = Math.tan((Math.PI * Math.min(0.49 * sr, Math.max(10, hz))) / sr);
    a1 = 1 / (1 + g * (g + k));
    a2 = g * a1;
    a3 = g * a2;
  };
  if (typeof f === 'number') tune(f);
  let z1 = 0;
  let z2 = 0;
  for (let i = 0; i < x.length; i++) {
    if (typeof f === 'function' && i % HELD === 0) tune(f(i));
    const s = x[i];
    const d = s - z2;
    const bp = a1 * z1 + a2 * d;
    const lp = z2 + a2 * z1 + a3 * d;
    z1 = 2 * bp - z1;
    z2 = 2 * lp - z2;
    x[i] = pass === 'low' ? lp : pass === 'band' ? bp : s - k * bp - lp;
  }
  return x;
}

export function onePole(x: Float32Array, sr: number, f: number, pass: 'low' | 'high' = 'low'): Float32Array {
  const c = Math.exp((-2 * Math.PI * f) / sr);
  let y = 0;
  for (let i = 0; i < x.length; i++) {
    y = (1 - c) * x[i] + c * y;
    x[i] = pass === 'low' ? y : x[i] - y;
  }
  return x;
}

/** Up from 0 within `att` s, then down by e every `tau` s. */
export function envAD(x: Float32Array, sr: number, att: number, tau: number, at = 0): Float32Array {
  for (let i = 0; i < x.length; i++) {
    const t = i / sr - at;
    x[i] *= t < 0 ? 0 : t < att ? t / att : Math.exp(-(t - att) / tau);
  }
  return x;
}

// ---- mixing and finishing

/** Adds what of `src` fits into `dst` from sample `at` on. */
export function mixInto(dst: Float32Array, src: Float32Array, at = 0, gain = 1): void {
  const n = Math.min(src.length, dst.length - at);
  for (let i = 0; i < n; i++) dst[at + i] += src[i] * gain;
}

/** Saturates; 1 stays 1. */
export function softClip(x: Float32Array, drive = 1): Float32Array {
  const k = 1 / Math.tanh(drive);
  for (let i = 0; i < x.length; i++) x[i] = k * Math.tanh(drive * x[i]);
  return x;
}

export function normalize(x: Float32Array, peak = 0.9): Float32Array {
  let most = 0;
  for (const s of x) most = Math.max(most, Math.abs(s));
  if (most <= 1e-9) return x;
  for (let i = 0; i < x.length; i++) x[i] *= peak / most;
  return x;
}

/** An edge of 0 s stays as it is; a faded one ends at 0. */
export function fadeEdges(x: Float32Array, sr: number, inS = 0, outS = 0.01): Float32Array {
  const a = Math.min(x.length, Math.round(inS * sr));
  const b = Math.min(x.length, Math.round(outS * sr));
  for (let i = 0; i < a; i++) x[i] *= i / a;
  for (let i = 0; i < b; i++) x[x.length - 1 - i] *= i / b;
  return x;
}

/** Lets the last `fade` s run on into the beginning, at equal power: what is left repeats without a seam. */
export function loopable(x: Float32Array, sr: number, fade: number): Float32Array {
  const f = Math.round(fade * sr);
  const n = x.length - f;
  const out = x.slice(0, n);
  for (let i = 0; i < f; i++) out[i] = x[i] * Math.sqrt(i / f) + x[n + i] * Math.sqrt(1 - i / f);
  return out;
}
