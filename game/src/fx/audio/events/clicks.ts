// clicks.ts: short sounds made of a little noise and a few tones: switches, catches, metal, menus, the radio.

import { uniform } from '../../../core/random';
import type { Audio } from '../audio';
import type { Spot } from '../chain';
import { filter, hiss, level, tone, wire } from '../graph';

/**
 * Nor can it start from zero, so gains that rise exponentially begin here as well.
 */
const SILENCE = 0.0001; // an exponential glide can't reach zero

/** The building block of most clicks: `dur` s of noise around `freq` Hz. */
export function tick(a: Audio, freq: number, dur: number, vol: number, pos?: Spot | null): void {
  // `vol` isn't passed on as gain: whether the tick is worth playing is judged by its way to the
  // ear, not by its own level.
  const ch = a._chain({ pos, send: 0.12, ref: 1.5 });
  if (!ch || !a.ctx) return;
  const { ctx } = a;
  const g = level(ctx, vol);
  // The noise outlasts the fade by 20 ms, so that it stops when nothing is left to hear and the
  // cut makes no click.
  const src = hiss(a, ctx, ch.t, ch.t + dur + 0.02, { scatter: 0.4 });
  wire(src, filter(ctx, 'bandpass', freq, 3), g, ch.input);
  // The first event pins the start of the glide; a ramp runs from the event before it, and ch.t
  // may lie ahead by the travel time.
  g.gain.setValueAtTime(vol, ch.t).exponentialRampToValueAtTime(SILENCE, ch.t + dur);
  // An arrow property, so it can be handed over unbound. Without this call the stages would stay
  // wired, and one with HRTF would keep its place in the count.
  src.onended = ch.free;
}

/** The same grain every time. */
export function click(a: Audio, vol: number): void {
  // Here the volume is the chain's gain, so a click that is too weak is dropped before any node is
  // made.
  const ch = a._chain({ gain: vol, send: 0.08 });
  if (!ch || !a.ctx) return;
  const { ctx } = a;
  const g = level(ctx, 0.25);
  const src = hiss(a, ctx, ch.t, ch.t + 0.03);
  wire(src, filter(ctx, 'highpass', 2500), g, ch.input);
  g.gain.setValueAtTime(0.25, ch.t).exponentialRampToValueAtTime(SILENCE, ch.t + 0.025);
  src.onended = ch.free;
}

/** The tail switch of a weapon light: press, spring, release. */
export function flashClick(a: Audio, on: boolean): void {
  const ch = a._chain({ gain: 0.9, send: 0.05 });
  if (!ch || !a.ctx) return;
  const { ctx } = a;
  const { t, input } = ch;
  // `s` counts from the chain's start. The source is returned so that the last hit can release the
  // chain.
  const hit = (s: number, f: number, loud: number, d: number) => {
    const g = level(ctx, loud);
    const src = hiss(a, ctx, t + s, t + s + d + 0.01, { scatter: 0.5 });
    wire(src, filter(ctx, 'bandpass', f, 2.2), g, input);
    g.gain.setValueAtTime(loud, t + s).exponentialRampToValueAtTime(SILENCE, t + s + d);
    return src;
  };
  hit(0, on ? 4200 : 3400, 0.5, 0.018);
  const spring = level(ctx, 0.05);
  wire(tone(ctx, 'sine', on ? 6100 : 5200, t, t + 0.035), spring, input);
  spring.gain.setValueAtTime(0.05, t).exponentialRampToValueAtTime(SILENCE, t + 0.03);
  // The last to end: 75 + 14 + 10 = 99 ms, against 28 for the press and 35 for the spring. Freed
  // by either of those, the release would be cut off.
  hit(0.075, on ? 3000 : 2500, 0.22, 0.014).onended = ch.free;
}

/** A heavy breaker; by day the lamps hum as they start. */
export function breaker(a: Audio, night: boolean): void {
  const ch = a._chain({ send: 0.35 });
  if (!ch || !a.ctx) return;
  const { ctx } = a;
  const { t, input } = ch;
  const thump = tone(ctx, 'sine', 140, t, t + 0.2);
  // The pitch drops within 120 ms while the level takes 180, so the thump dies away on its lowest
  // note.
  thump.frequency.setValueAtTime(140, t).exponentialRampToValueAtTime(55, t + 0.12);
  const thumpG = level(ctx, 0.5);
  thumpG.gain.setValueAtTime(0.5, t).exponentialRampToValueAtTime(SILENCE, t + 0.18);
  wire(thump, thumpG, input);

  const contactG = level(ctx, 0.35);
  contactG.gain.setValueAtTime(0.35, t).exponentialRampToValueAtTime(SILENCE, t + 0.04);
  wire(hiss(a, ctx, t, t + 0.05), filter(ctx, 'highpass', 1800), contactG, input);

  // The chain belongs to whichever source ends last: the thump at 0.2 s by night, the hum at 1.25
  // s by day.
  if (night) {
    thump.onended = ch.free;
    return;
  }
  const hum = tone(ctx, 'sawtooth', 120, t + 0.15, t + 1.25);
  const humG = level(ctx, SILENCE);
  humG.gain
    .setValueAtTime(SILENCE, t + 0.15)
    .exponentialRampToValueAtTime(0.03, t + 0.3)
    .exponentialRampToValueAtTime(SILENCE, t + 1.2);
  wire(hum, filter(ctx, 'lowpass', 600), humG, input);
  hum.onended = ch.free;
}

// ---- ticks in series

export function pin(a: Audio): void {
  a._tick(3500, 0.04, 0.3);
  // The second tick asks for its chain only when the timer fires, 90 ms later.
  setTimeout(() => a._tick(2200, 0.05, 0.2), 90);
}

export const lever = (a: Audio): void => a._tick(4200, 0.03, 0.35);

/** Two bites of a ratchet. */
export function cuffs(a: Audio, pos: Spot): void {
  // Each tooth is softer than the one before: 0.55 for the first, 0.31 for the seventh.
  series(7, 38, 4, 160, pos, (i, at) => a._tick(uniform(3600, 4500), 0.018, 0.55 - 0.04 * i, at));
}

/** A cable tie: lower, denser and softer. */
export function zip(a: Audio, pos: Spot): void {
  series(12, 22, 8, 120, pos, (i, at) => a._tick(uniform(1500, 2200), 0.012, 0.32 - 0.015 * i, at));
}

/** `gap` ms apart, with a pause before tick `second`. The caller may reuse its position meanwhile. */
function series(
  count: number,
  gap: number,
  second: number,
  pause: number,
  { x, y, z }: Spot,
  sound: (i: number, at: Spot) => void,
): void {
  for (let i = 0; i < count; i++) {
    // The pause comes on top of the gap: for the handcuffs, tick 4 falls at 4 * 38 + 160 = 312 ms,
    // 198 after tick 3. Each tick gets a fresh object built from numbers read at the call.
    setTimeout(() => sound(i, { x, y, z }), gap * i + (i < second ? 0 : pause));
  }
}

/** Metal on metal, `v` 0..1. */
export function clank(a: Audio, v: number, pos?: Spot | null): void {
  a._tick(uniform(1800, 2400), 0.08, 0.25 * v, pos);
  // Only a harder knock at a known place gets the ringing layer; at 0.3 or less the tick stands
  // alone.
  if (pos && v > 0.3) a.sfx('metal', { pos, gain: 0.15 * v, rate: uniform(1.6, 2), ref: 1.5, send: 0.2 });
}

// ---- the player's radio and phone

export function radio(a: Audio, vol: number): void {
  const ch = a._chain({ gain: vol, send: 0.02 });
  if (!ch || !a.ctx) return;
  const { ctx } = a;
  const { t } = ch;
  const g = level(ctx, SILENCE);
  const src = hiss(a, ctx, t, t + 0.22);
  wire(src, filter(ctx, 'bandpass', 1900, 0.9), g, ch.input);
  // The second setValueAtTime holds the level until 0.12 s. Without it the closing ramp would
  // start at 0.01 s and the hiss would fade from the outset.
  g.gain
    .setValueAtTime(SILENCE, t)
    .exponentialRampToValueAtTime(0.5, t + 0.01)
    .setValueAtTime(0.5, t + 0.12)
    .exponentialRampToValueAtTime(SILENCE, t + 0.2);
  src.onended = ch.free;
  // It has a chain of its own, so `vol` doesn't scale it.
  a._tick(3200, 0.012, 0.5);
}

export function panic(a: Audio): void {
  a.smp('panic_button', { gain: 0.85, jit: 0, send: 0.03 });
}

export function notify({ ctx, master }: Audio): void {
  if (!ctx) return;
  // The second note enters after 110 ms, while the first, 220 ms long, is still fading.
  [1318, 1760].forEach((freq, i) => {
    const t = ctx.currentTime + 0.11 * i;
    const g = level(ctx, 0);
    // A linear rise may start from a true zero; the exponential fall then starts from 0.07.
    g.gain
      .setValueAtTime(0, t)
      .linearRampToValueAtTime(0.07, t + 0.01)
      .exponentialRampToValueAtTime(SILENCE, t + 0.22);
    wire(tone(ctx, 'sine', freq, t, t + 0.25), g, master);
  });
}

// ---- menus

export function uiTick({ ctx, ui }: Audio, freq: number, vol: number): void {
  if (!ctx) return;
  const t = ctx.currentTime;
  const g = level(ctx, vol);
  g.gain.setValueAtTime(vol, t).exponentialRampToValueAtTime(SILENCE, t + 0.03);
  wire(tone(ctx, 'square', freq, t, t + 0.04), g, ui);
}

export function uiHover(a: Audio): void {
  // The generated tick stands in when the sample call returns nothing.
  if (!a.smp('ui_hover', { bus: a.ui, gain: 0.8, send: 0, jit: 0.03 })) a.uiTick(1800, 0.05);
}

/** A sheet that burns for `dur` s: two beds of noise and many crackles. */
export function paperBurn(a: Audio, dur: number): void {
  const { ctx, ui } = a;
  if (!ctx) return;
  const t = ctx.currentTime;
  const bed = (type: BiquadFilterType, f: number, q: number, peak: number, rise: number) => {
    // Looped, since `dur` may exceed the length of the noise; it stops 50 ms after the fade is
    // over.
    const src = hiss(a, ctx, t, t + dur + 0.45, { rate: uniform(0.7, 0.9), loop: true });
    const pass = filter(ctx, type, f, q);
    pass.frequency
      .setValueAtTime(0.6 * f, t)
      .linearRampToValueAtTime(1.25 * f, t + dur / 2)
      .linearRampToValueAtTime(0.7 * f, t + dur);
    const g = level(ctx, SILENCE);
    // With `dur` 2 and a rise of 0.25 the bed holds its peak from 0.25 to 1.3 s and is gone at
    // 2.4. The events keep this order only while `rise` is below 0.65 * dur: for the slower bed,
    // `dur` above about 0.77 s.
    g.gain
      .setValueAtTime(SILENCE, t)
      .exponentialRampToValueAtTime(peak, t + rise)
      .setValueAtTime(peak, t + 0.65 * dur)
      .exponentialRampToValueAtTime(SILENCE, t + dur + 0.4);
    wire(src, pass, g, ui);
  };
  bed('bandpass', 1100, 0.8, 0.22, 0.25);
  bed('lowpass', 260, 0.7, 0.3, 0.5);
  // The power crowds the crackles towards the start: of 52 in a 2 s burn, about half fall within
  // the first 0.8 s. All are scheduled at once on the audio clock.
  for (let n = Math.round(26 * dur); n > 0; n--) crackle(a, ctx, t + 0.05 + Math.random() ** 1.4 * dur);
}

function crackle(a: Audio, ctx: BaseAudioContext, t: number): void {
  // Even the shortest, 4 ms, leaves room for the 1 ms attack before the fall.
  const d = uniform(0.004, 0.02);
  const g = level(ctx, SILENCE);
  g.gain
    .setValueAtTime(SILENCE, t)
    .exponentialRampToValueAtTime(uniform(0.05, 0.27), t + 0.001)
    .exponentialRampToValueAtTime(SILENCE, t + d);
  const src = hiss(a, ctx, t, t + d + 0.01, { scatter: 0.4 });
  wire(src, filter(ctx, 'highpass', uniform(1800, 5300)), g, a.ui);
}
