// blasts.ts: explosions in the air and under water, and ears that ring and grow dull after them.

import { clamp01 } from '../../../core/maths';
import { uniform } from '../../../core/random';
import type { Audio } from '../audio';
import { distanceTo } from '../between';
import type { SoundOptions, Spot } from '../chain';
import { level, tone, wire } from '../graph';

export interface BoomOptions {
  size?: number; // charge, as a multiple of a hand grenade's
  water?: boolean; // it goes off below the surface
}

const DEAFENS = 16; // m

export function boom(a: Audio, dist: number, pos: Spot | null | undefined, o: BoomOptions): void {
  if (!a.ctx) return;
  const { size = 1, water = false } = o;
  const d = pos ? distanceTo(a, pos) : dist;
  if (water) underWater(a, d, pos, size);
  else inAir(a, d, pos, size);
  const k = Math.min(1, (1 - d / DEAFENS) * Math.cbrt(size));
  if (d < DEAFENS) a.deafen(water ? 0.6 * k : k);
}

const loudness = (size: number) => Math.min(1.6, 1.1 * Math.cbrt(size));

/** Close by a sharp clap, far away a dark roll. */
function inAir(a: Audio, dist: number, pos: Spot | null | undefined, size: number): void {
  const base = loudness(size);
  const near = clamp01(1 - (dist - 15) / 70);
  const far = clamp01((dist - 10) / 50);
  if (near > 0.01) {
    const name = size > 1.6 ? 'boomBig' : 'boomNear';
    const rate = uniform(0.95, 1.05);
    a.sfx(name, { pos, dist, gain: base * near, rate, ref: 8, roll: 0.85, send: 0.6, echo: 1.6 });
  }
  if (far > 0.01) {
    const rate = uniform(0.9, 1.05);
    a.sfx('boomFar', { pos, dist, gain: 1.2 * base * far, rate, ref: 8, roll: 0.75, send: 0.8, echo: 1.2 });
  }
  if (dist >= 45) return;
  const above = pos && { x: pos.x, y: pos.y + 0.5, z: pos.z };
  a.sfx('debris', { pos: above, dist, gain: 0.5 * Math.cbrt(size), ref: 4, send: 0.3, at: 0.05 });
}

/** A dull thud, a column of water that bursts out and falls back, bubbles. */
function underWater(a: Audio, dist: number, source: Spot | null | undefined, size: number): void {
  const pos = source && heardFrom(a, source);
  const base = loudness(size);
  const c = Math.cbrt(size);
  const sea: SoundOptions = { pos, dist, ref: 4, roll: 0.9, send: 0.4, echo: 0.3 };
  const thud: SoundOptions = { pos, dist, ref: 8 };
  a.sfx('boomFar', { ...thud, gain: 1.6 * base, rate: 0.75, roll: 0.8, send: 0.5, echo: 0.8 });
  a.sfx('boomNear', { ...thud, gain: 0.45 * base, rate: 0.6, roll: 0.85, send: 0.4, echo: 0.6, at: 0.02 });
  a.smp('water_01', { ...sea, gain: 1.1, rate: 0.55, jit: 0.05, at: 0.06 }) ??
    a.sfx('wBig', { ...sea, gain: 0.9, rate: 0.7, at: 0.05 });
  a.sfx('wBig', { ...sea, gain: 0.7, rate: 0.6, at: 0.9 + 0.4 * c });
  a.smp('water_01', { ...sea, gain: 0.6, rate: 0.75, jit: 0.1, at: 1.3 + 0.5 * c }) ??
    a.sfx('wBig', { ...sea, gain: 0.5, rate: 0.85, at: 1.3 });
  for (let n = 0; n < 6; n++) a.bubble(pos, { dist, gain: 0.25, at: uniform(0.2, 1.7) });
}

/** From the air, where the column breaks the surface: the water itself would swallow it. */
function heardFrom({ lis, world }: Audio, pos: Spot): Spot {
  if (lis.under || !world) return pos;
  return { x: pos.x, y: world.nearestPool(pos.x, pos.z).water + 0.05, z: pos.z };
}

// ---- deafness

/** What the latest blast does to the ears. */
export interface Deafness {
  readonly cutoff: number; // Hz
  readonly until: number; // s of the context's clock, when it begins to wear off
  readonly tau: number; // s, time constant of that
}

const OPEN = 22_000; // Hz

/** `k` 0..1. A weak blast after a strong one doesn't give the hearing back. */
export function deafen(a: Audio, k: number): void {
  const { ctx } = a;
  if (!ctx || k <= 0.02) return;
  const now = ctx.currentTime;
  const cutoff = Math.max(180, OPEN * (1 - k) ** 3);
  if (!a._deaf || hearing(a._deaf, now) >= cutoff) {
    a._deaf = { cutoff, until: now + 0.6 + 2.5 * k, tau: 1.2 + 2 * k };
    a.muffle.frequency
      .cancelScheduledValues(now)
      .setValueAtTime(cutoff, now + 0.03)
      .setTargetAtTime(OPEN, a._deaf.until, a._deaf.tau);
  }
  ring(a, ctx, k);
}

/** Hz that are heard at the time t. */
function hearing({ cutoff, until, tau }: Deafness, t: number): number {
  return t < until ? cutoff : OPEN - (OPEN - cutoff) * Math.exp((until - t) / tau);
}

/** In the ears themselves: nothing muffles it. */
function ring(a: Audio, ctx: BaseAudioContext, k: number): void {
  const t = ctx.currentTime;
  const g = level(ctx, 0);
  g.gain
    .setValueAtTime(0, t)
    .linearRampToValueAtTime(0.035 * k, t + 0.15)
    .setTargetAtTime(0, t + 0.8, 1.4 + 2.5 * k);
  const f = uniform(3700, 4300);
  const tones = [f, 1.004 * f].map((freq) => tone(ctx, 'sine', freq, t, t + 14));
  for (const source of tones) wire(source, g, a.lasting.out);
  tones[1].onended = () => g.disconnect();
}
