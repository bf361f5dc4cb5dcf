// maze.ts: rooms without an end: the hum of their lamps, what is heard far away, and the wind of a fall.

import { chance, uniform } from '../../../core/random';
import type { Audio } from '../audio';
import type { Spot } from '../chain';
import { filter, hiss, level, type Running, tone, wire } from '../graph';

const SILENCE = 0.0001; // where exponential ramps begin and end
const FOR_EVER = 1e9; // s
const MAINS = 120; // Hz, and a little off its double, so that the two beat

// ---- the lamps

const HUM = { tone: 0.012, noise: 0.006 };

export interface Hum {
  readonly tone: GainNode;
  readonly noise: GainNode;
}

/** Null while there is no sound. */
export function beginHum(a: Audio): Hum | null {
  const { ctx } = a;
  if (!ctx) return null;
  const t = ctx.currentTime;
  const hum = { tone: level(ctx, HUM.tone), noise: level(ctx, HUM.noise) };
  const low = filter(ctx, 'lowpass', 900);
  wire(tone(ctx, 'sawtooth', MAINS, t, FOR_EVER), low);
  wire(tone(ctx, 'square', 2 * MAINS + 0.6, t, FOR_EVER), low, hum.tone, a.lasting.master);
  wire(
    hiss(a, ctx, t, FOR_EVER, { loop: true }),
    filter(ctx, 'bandpass', 3800, 6),
    hum.noise,
    a.lasting.master,
  );
  return hum;
}

/** 0..1 */
export function setHum(hum: Hum, k: number): void {
  hum.tone.gain.value = HUM.tone * k;
  hum.noise.gain.value = HUM.noise * k;
}

// ---- the wind of a fall

export function beginWind(a: Audio): Running | null {
  const { ctx } = a;
  if (!ctx) return null;
  const t = ctx.currentTime;
  const source = hiss(a, ctx, t, FOR_EVER, { loop: true });
  const band = filter(ctx, 'bandpass', 300, 0.8);
  band.frequency.setValueAtTime(300, t).exponentialRampToValueAtTime(1400, t + 2.2);
  const gain = level(ctx, 0);
  gain.gain.setValueAtTime(SILENCE, t).exponentialRampToValueAtTime(0.3, t + 1.4);
  wire(source, band, gain, a.lasting.master);
  return { sources: [source], stages: [band, gain] };
}

// ---- far away

export const AMBIENT = ['knock', 'clang', 'groan', 'steps', 'slam', 'whine', 'buzz'] as const;
export type AmbientKind = (typeof AMBIENT)[number];

/** Where the parts of a distant sound go in, and when it begins. */
interface Distance {
  readonly a: Audio;
  readonly ctx: BaseAudioContext;
  readonly into: BiquadFilterNode;
  readonly t0: number; // s
}

const DRY = 0.35;
const LINGERS = 4; // s after its end

/** One distant sound that the rooms throw back. */
export function amb(a: Audio, kind: AmbientKind): void {
  const { ctx } = a;
  if (!ctx) return;
  const into = filter(ctx, 'lowpass', uniform(500, 1400));
  const side = 'createStereoPanner' in ctx ? new StereoPannerNode(ctx, { pan: uniform(-0.8, 0.8) }) : into;
  const dry = level(ctx, DRY);
  const wet = level(ctx, 1);
  if (side !== into) wire(into, side);
  wire(side, dry, a.lasting.master);
  wire(side, wet, a.lasting.revIn);
  const lasts = SOUNDS[kind]({ a, ctx, into, t0: ctx.currentTime + 0.05 });
  setTimeout(
    () => {
      for (const stage of [side, dry, wet]) stage.disconnect();
    },
    1000 * (lasts + LINGERS),
  );
}

interface Hit {
  gain: number;
  pitch?: number; // Hz
  decay?: number; // s
  band?: number; // Hz, of its noise
}

/** Something heavy on something hollow. */
function hit(
  { a, ctx, into }: Distance,
  t: number,
  { gain, pitch = 95, decay = 0.18, band = 180 }: Hit,
): void {
  const noise = level(ctx, 0);
  noise.gain.setValueAtTime(gain, t).exponentialRampToValueAtTime(SILENCE, t + 0.6 * decay);
  wire(hiss(a, ctx, t, t + decay, { scatter: 0.3 }), filter(ctx, 'bandpass', band, 0.9), noise, into);
  const body = level(ctx, 0);
  body.gain.setValueAtTime(0.8 * gain, t).exponentialRampToValueAtTime(SILENCE, t + decay);
  const source = tone(ctx, 'sine', pitch, t, t + decay + 0.05);
  source.frequency.setValueAtTime(pitch, t).exponentialRampToValueAtTime(0.6 * pitch, t + decay);
  wire(source, body, into);
}

/** Swells to `gain` within `attack` s, and dies away until `lasts`. */
function swell(
  { ctx, into, t0 }: Distance,
  type: OscillatorType,
  pitch: number,
  lasts: number,
  gain: number,
  attack = 0.02,
): OscillatorNode {
  const source = tone(ctx, type, pitch, t0, t0 + lasts + 0.05);
  const swells = level(ctx, 0);
  swells.gain
    .setValueAtTime(SILENCE, t0)
    .exponentialRampToValueAtTime(gain, t0 + attack)
    .exponentialRampToValueAtTime(SILENCE, t0 + lasts);
  wire(source, swells, into);
  return source;
}

/** Each plays one and returns how long it lasts, s. */
const SOUNDS: Readonly<Record<AmbientKind, (d: Distance) => number>> = {
  knock(d) {
    const hits = Math.floor(uniform(3, 6));
    const apart = uniform(0.32, 0.52);
    for (let n = 0; n < hits; n++) hit(d, d.t0 + n * apart, { gain: 0.5 });
    return 0.6 * hits;
  },
  steps(d) {
    const hits = Math.floor(uniform(6, 11));
    const apart = uniform(0.52, 0.58);
    const comes = chance(0.5);
    for (let n = 0; n < hits; n++) {
      const near = comes ? n / hits : 1 - n / hits;
      hit(d, d.t0 + n * apart, { gain: 0.12 + 0.25 * near, pitch: 70, decay: 0.12, band: 400 });
    }
    return 0.6 * hits;
  },
  slam(d) {
    d.into.frequency.value = 260;
    hit(d, d.t0, { gain: 1.2, pitch: 46, decay: 0.9, band: 140 });
    return 2;
  },
  clang(d) {
    d.into.frequency.value = 2400;
    const pitch = uniform(160, 320);
    [1, 2.76, 5.4, 8.93].forEach((overtone, i) => {
      swell(d, 'sine', pitch * overtone, 2.8 / (i + 1), 0.12 / (i + 1), 0.005);
    });
    return 3;
  },
  groan(d) {
    d.into.frequency.value = 260;
    const pitch = uniform(48, 58);
    const source = swell(d, 'sawtooth', pitch, 3.8, 0.3, 1.1);
    source.frequency.setValueAtTime(pitch, d.t0).exponentialRampToValueAtTime(36, d.t0 + 3.8);
    return 4;
  },
  whine(d) {
    d.into.frequency.value = 6000;
    const source = swell(d, 'sine', uniform(1900, 2600), 4, 0.025, 1.2);
    const far = level(d.ctx, 18); // Hz
    wire(tone(d.ctx, 'sine', 5.5, d.t0, d.t0 + 4.1), far);
    far.connect(source.frequency);
    return 4.5;
  },
  buzz(d) {
    d.into.frequency.value = 3000;
    swell(d, 'sawtooth', MAINS, 1.4, 0.06, 0.05);
    swell(d, 'square', 2 * MAINS + 0.6, 1.2, 0.03, 0.05);
    return 2;
  },
};

// ---- walls

/** Plaster board that gives way: a dull blow, and what crumbles after it. */
export function plasterBreaks(a: Audio, pos: Spot): void {
  const struck = { pos, ref: 2, send: 0.35, key: 'plaster', max: 4 };
  a.sfx('punch', { ...struck, gain: 0.7, rate: uniform(0.5, 0.6), lp: 1400 });
  a.sfx('hard', { ...struck, gain: 0.3, rate: uniform(0.6, 0.75), lp: 4000 });
  a.sfx('hard', { ...struck, gain: 0.35, rate: uniform(0.45, 0.6), lp: 3200, at: 0.05 });
}
