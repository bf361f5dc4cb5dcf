// first-aid.ts: what helping hands and the defibrillator sound like.

import { uniform } from '../../../core/random';
import type { Audio } from '../audio';
import type { Spot } from '../chain';
import { level, tone, wire } from '../graph';

/**
 * A kind that isn't listed is itself the name of the sound.
 */
const SOUNDS: Readonly<Record<string, string>> = { o2: 'hiss', cpr: 'cprPush', velcro: 'tourniquet' };

const TEAR = 480; // ms: of a tourniquet, a strap is only the tearing start

export function med(a: Audio, kind: string, pos?: Spot | null): void {
  const voice = a.sfx(SOUNDS[kind] ?? kind, {
    pos,
    gain: kind === 'cpr' ? 0.45 : 0.55,
    ref: 1.5,
    send: 0.12,
    rate: uniform(0.96, 1.04),
  });
  if (voice && kind === 'velcro') setTimeout(() => voice.stop(0.06), TEAR);
}

/** `dur` s of charging. */
export function aed(a: Audio, kind: string, pos: Spot | null | undefined, dur: number): void {
  const ch = a._chain({ pos, gain: 0.25, ref: 1.5, send: 0.15, lasts: true });
  if (!ch || !a.ctx) return;
  const { ctx } = a;
  const { t, input } = ch;
  const g = level(ctx, 0);
  let source: OscillatorNode;
  if (kind === 'beep') {
    source = tone(ctx, 'sine', 1050, t, t + 0.2);
    // Up in 10 ms, held until 160 ms and silent at 180 ms, before the oscillator stops at 200 ms.
    press(g.gain, t, 0.6, 0.01, 0.16, 0.18);
  } else if (kind === 'charge') {
    source = tone(ctx, 'triangle', 500, t, t + dur + 0.02);
    source.frequency.setValueAtTime(500, t).exponentialRampToValueAtTime(2600, t + dur);
    // A short charge rises for half its time at most: 2 s gives a rise of 0.2 s, 0.3 s one of 0.15
    // s. Below 0.1 s the hold would come before the peak.
    press(g.gain, t, 0.35, Math.min(0.2, dur / 2), dur - 0.05, dur);
    chargeBeeps(ctx, input, t, dur);
  } else {
    // Every other kind is the shock: a falling thump, a tick without a place and a blow to the
    // body.
    source = tone(ctx, 'sine', 90, t, t + 0.22);
    source.frequency.setValueAtTime(90, t).exponentialRampToValueAtTime(40, t + 0.15);
    g.gain.setValueAtTime(0.9, t).exponentialRampToValueAtTime(0.001, t + 0.2);
    a._tick(2600, 0.02, 0.4);
    a.sfx('batFlesh', { pos, gain: 0.35, rate: 0.7, ref: 1.5 }); // the body's jolt
  }
  wire(source, g, input);
  source.onended = ch.free;
}

function press(gain: AudioParam, t: number, loud: number, up: number, held: number, end: number): void {
  gain
    .setValueAtTime(0, t)
    .linearRampToValueAtTime(loud, t + up)
    .setValueAtTime(loud, t + held)
    .linearRampToValueAtTime(0, t + end);
}

function chargeBeeps(ctx: BaseAudioContext, to: AudioNode, t: number, dur: number): void {
  const g = level(ctx, 0);
  // The beeps come every half second from 0.3 s on and stop short of the end: a charge of 2 s has
  // three, at 0.3, 0.8 and 1.3 s, and one of 0.5 s or less has none.
  for (let k = 0; k < dur / 0.5 - 1; k++) {
    const at = t + 0.3 + 0.5 * k;
    g.gain.setValueAtTime(0.12, at).setValueAtTime(0, at + 0.08);
  }
  // One tone runs throughout and the gain opens for 80 ms per beep. It goes round the whine's own
  // envelope, straight into the chain.
  wire(tone(ctx, 'square', 1400, t, t + dur), g, to);
}
