// throat.ts: a voice: pulses of the vocal folds, rough and breathy, shaped by a mouth that moves from vowel to vowel.

import { fadeEdges, mixInto, normalize, onePole, type Random, softClip, svf, white, wobble } from './blocks';

/** Hz of the four resonances of the mouth. */
const VOWEL = {
  u: [300, 870, 2240, 3200],
  o: [570, 840, 2410, 3300],
  a: [730, 1090, 2440, 3400],
  e: [600, 1170, 2390, 3300],
  ae: [660, 1720, 2410, 3300],
  i: [300, 2200, 2950, 3500],
} as const;

/** Points (share of the length, value); read with smooth transitions. The first is at 0, the last at 1. */
type Path = readonly (readonly [u: number, value: number])[];

export interface VoiceParams {
  dur: number; // s
  f0: Path; // Hz
  vow: readonly (readonly [u: number, vowel: keyof typeof VOWEL])[];
  jit: number; // spread of the pitch from pulse to pulse, as a share
  shim: number; // spread of the loudness from pulse to pulse
  sub: number; // 0..1, how much every second pulse is late and weak: the roughness of a growl
  br: number; // breath that comes through while the folds are open
  fs: number; // resonances, above 1 in a small throat
  drive?: number; // saturation
  bwK?: number; // widens the resonances
  env?: Path; // loudness
  lp?: number; // Hz above which throat and lips swallow the sound
}

const BANDWIDTHS = [90, 110, 160, 220]; // Hz
const LEVELS = [1, 0.55, 0.28, 0.14];
const SWELL: Path = [
  [0, 0],
  [0.1, 1],
  [0.75, 0.85],
  [1, 0],
];

export function voice(sr: number, rnd: Random, p: VoiceParams): Float32Array {
  const { env = SWELL, lp = 3600, fs, drive } = p;
  const source = glottis(sr, rnd, p);
  for (let i = 0; i < source.length; i++) source[i] *= along(env, i / source.length);
  const out = mouth(source, sr, p);
  onePole(out, sr, 60, 'high');
  // Twice: the breath would leak through the wide skirts of the resonances and turn the voice into hiss
  for (let n = 0; n < 2; n++) svf(out, sr, lp * Math.sqrt(fs), 0.7);
  if (drive) softClip(normalize(out, 1), drive);
  return fadeEdges(normalize(out, 0.85), sr, 0.004, 0.03);
}

/** The air that the vocal folds let through, as it leaves the lips. */
function glottis(sr: number, rnd: Random, { dur, f0, jit, shim, sub, br }: VoiceParams): Float32Array {
  const out = white(Math.ceil(dur * sr), rnd); // breath
  const n = out.length;
  const drift = wobble(n, sr, 5, rnd);
  const spread = (k: number) => k * (2 * rnd() - 1);
  let before = 0;
  for (let i = 0, side = 1; i < n; side = -side) {
    const pitch = Math.max(30, along(f0, i / n) * (1 + spread(jit) + 0.03 * drift[i]));
    const period = Math.round((sr / pitch) * (1 + 0.3 * sub * side));
    const amp = (1 + spread(shim)) * (side < 0 ? 1 - 0.5 * sub : 1);
    const end = Math.min(n, i + period);
    for (let k = 0; i < end; i++, k++) {
      const open = opening(k / period);
      const pulse = open * amp;
      out[i] = 30 * (pulse - before) + out[i] * br * (0.25 + 0.75 * open);
      before = pulse;
    }
  }
  return out;
}

const OPENING = 0.42; // shares of a period
const CLOSING = 0.16;

/** Of the folds, 0..1, at the share u of a period: they open softly and snap shut. */
function opening(u: number): number {
  if (u < OPENING) return 0.5 * (1 - Math.cos((Math.PI * u) / OPENING));
  if (u < OPENING + CLOSING) return Math.cos((Math.PI * (u - OPENING)) / (2 * CLOSING));
  return 0;
}

function mouth(source: Float32Array, sr: number, { vow, fs, bwK = 1 }: VoiceParams): Float32Array {
  const out = new Float32Array(source.length);
  LEVELS.forEach((level, j) => {
    const resonance = vow.map(([u, vowel]) => [u, VOWEL[vowel][j] * fs] as const);
    const q = (VOWEL.a[j] * fs) / (BANDWIDTHS[j] * bwK);
    const band = svf(source.slice(), sr, (i) => along(resonance, i / source.length), q, 'band');
    mixInto(out, band, 0, level);
  });
  return out;
}

function along(path: Path, u: number): number {
  for (let k = 1; k < path.length; k++) {
    const [u1, b] = path[k];
    if (u > u1) continue;
    const [u0, a] = path[k - 1];
    const s = (u - u0) / Math.max(1e-6, u1 - u0);
    return a + ((b - a) * (1 - Math.cos(Math.PI * s))) / 2;
  }
  return path[path.length - 1][1];
}
