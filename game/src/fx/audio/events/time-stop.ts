// time-stop.ts: the world sinks away as its time stops, and comes back when it runs on.

import type { Audio } from '../audio';
import { filter, hiss, level, tone, wire } from '../graph';

const SLOWING = 0.52; // s, as long as the picture takes

/** The sounds of the change itself pass by the filter that dulls the world. */
export function timeStop(a: Audio, on: boolean): void {
  const { ctx } = a;
  if (!ctx) return;
  const t = ctx.currentTime;
  a.freezeLP.frequency.cancelScheduledValues(t).setTargetAtTime(on ? 650 : 22_000, t, on ? 0.14 : 0.18);
  a.freezeG.gain.cancelScheduledValues(t).setTargetAtTime(on ? 0.45 : 1, t, 0.15);
  tape(a, ctx, t, on);
  wind(a, ctx, t, on);
  stopMark(a, ctx, t + SLOWING - 0.02, on);
}

/** From one value to the other when time stops, back when it runs on. */
function sweep(param: AudioParam, t: number, on: boolean, running: number, stopped: number): void {
  const [from, to] = on ? [running, stopped] : [stopped, running];
  param.setValueAtTime(from, t).exponentialRampToValueAtTime(to, t + SLOWING);
}

/** A tape that is braked by hand. */
function tape(a: Audio, ctx: BaseAudioContext, t: number, on: boolean): void {
  const lp = filter(ctx, 'lowpass', 2600, 3.5);
  sweep(lp.frequency, t, on, 2600, 180);
  const g = level(ctx, 0);
  g.gain
    .setValueAtTime(0, t)
    .linearRampToValueAtTime(0.1, t + 0.04)
    .setValueAtTime(0.1, t + SLOWING - 0.12)
    .linearRampToValueAtTime(0, t + SLOWING + 0.06);
  for (const detune of [1, 1.006]) {
    const saw = tone(ctx, 'sawtooth', 330 * detune, t, t + SLOWING + 0.1);
    sweep(saw.frequency, t, on, 330 * detune, 42 * detune);
    wire(saw, lp);
  }
  wire(lp, g, a.out);
}

function wind(a: Audio, ctx: BaseAudioContext, t: number, on: boolean): void {
  const band = filter(ctx, 'bandpass', 3200, 1.4);
  sweep(band.frequency, t, on, 3200, 260);
  const g = level(ctx, 0);
  g.gain
    .setValueAtTime(0, t)
    .linearRampToValueAtTime(0.16, t + 0.45 * SLOWING)
    .linearRampToValueAtTime(0, t + SLOWING + 0.05);
  wire(hiss(a, ctx, t, t + SLOWING + 0.1, { loop: true }), band, g, a.out);
}

/** A soft blow; a world that stands also rings faintly. */
function stopMark(a: Audio, ctx: BaseAudioContext, t: number, on: boolean): void {
  const low = tone(ctx, 'sine', 78, t, t + 0.35);
  low.frequency.setValueAtTime(on ? 78 : 110, t).exponentialRampToValueAtTime(on ? 46 : 70, t + 0.25);
  const g = level(ctx, 0);
  g.gain
    .setValueAtTime(0, t)
    .linearRampToValueAtTime(on ? 0.3 : 0.18, t + 0.01)
    .exponentialRampToValueAtTime(0.0008, t + 0.32);
  wire(low, g, a.out);
  if (!on) return;
  for (const [freq, peak] of [
    [1760, 0.035],
    [2637, 0.018],
  ]) {
    const ringing = level(ctx, 0);
    ringing.gain
      .setValueAtTime(0, t)
      .linearRampToValueAtTime(peak, t + 0.006)
      .exponentialRampToValueAtTime(0.0005, t + 1.1);
    wire(tone(ctx, 'sine', freq, t, t + 1.15), ringing, a.out);
  }
}
