// alerts.ts: the cockpit's chimes and words.

import type { Vector3 } from 'three';
import { level, tone, wire } from '../../fx/audio/graph';
import type { PlaneCues } from './cues';
import { record } from './loops';
import type { PlaneSounds } from './plane-sounds';

/**
 * Sounds the cockpit's warnings. warn takes the cues and the time since its last call, and works
 * with countdowns kept in the PlaneSounds object; beeps stand in where the alarm's recording
 * doesn't play. Words go through say, which limits how often they come, and beep shapes single
 * tones that the chime, the cricket and cavalry's tune are made of.
 */
const STROKE = 0.42; // s between two of the master warning
const CRICKET = { every: 1.4, chirps: 6, apart: 0.06 }; // s
const CHARGE = 1.33; // s of its recording
const BUGLE = [392, 523, 659, 784, 659, 784]; // Hz
const REACH = { ref: 3, send: 0.15 };

export function warn(s: PlaneSounds, ctx: BaseAudioContext, dt: number, st: PlaneCues): void {
  const { ck, ckPos, crc, stall, pullup, bank, dead } = st;
  const share = dead ? 0 : 0.15 + 0.85 * ck;
  // record is called even without a warning, then with a level of 0. A countdown of 0 lets the
  // next chime start at once.
  if (record(s, ctx, 'alarm', crc ? 0.55 * share : 0, ck) || !crc) s.chimeT = 0;
  else chime(s, ckPos, dt);
  if (dead) return;
  if (stall) cricket(s, ckPos, dt);
  // Pulling up is more urgent, so it silences the call about the bank.
  if (pullup) s.say('PULL UP. PULL UP.', 'gpws', 2.5);
  else if (bank) s.say('BANK ANGLE. BANK ANGLE.', 'bank', 2.5);
}

function chime(s: PlaneSounds, pos: Vector3, dt: number): void {
  s.chimeT -= dt;
  if (s.chimeT > 0) return;
  s.chimeT = STROKE;
  s.beep(pos, 1046, 0.13, 0.32, 'triangle');
  s.beep(pos, 1318, 0.13, 0.18, 'triangle');
}

function cricket(s: PlaneSounds, pos: Vector3, dt: number): void {
  s.cricketT -= dt;
  if (s.cricketT > 0) return;
  s.cricketT = CRICKET.every;
  // All six are scheduled at once, the last 0.3 s from now.
  for (let n = 0; n < CRICKET.chirps; n++) s.beep(pos, 3900, 0.025, 0.2, 'square', CRICKET.apart * n);
  s.say('STALL. STALL.', 'stall', 2.6);
}

export function beep(
  { audio }: PlaneSounds,
  pos: Vector3 | null,
  f: number,
  dur: number,
  gain: number,
  type: OscillatorType,
  delay: number,
): void {
  const { ctx } = audio;
  const chain = ctx && audio._chain({ pos, gain, at: delay, ...REACH });
  if (!ctx || !chain) return;
  const { t } = chain;
  const swell = level(ctx, 0);
  // An exponential ramp cannot start from or reach 0, hence 0.0001.
  swell.gain.setValueAtTime(0.0001, t);
  swell.gain.exponentialRampToValueAtTime(1, t + 0.008);
  // Holds the level until the fall begins; without it the fall would start right after the swell.
  // It must come later than 0.008 s: the cricket's 0.025 s gives 0.015.
  swell.gain.setValueAtTime(1, t + 0.6 * dur);
  swell.gain.exponentialRampToValueAtTime(0.0001, t + dur);
  const source = tone(ctx, type, f, t, t + dur + 0.02);
  wire(source, swell, chain.input);
  source.onended = () => chain.free();
}

export function cavalry(s: PlaneSounds, pos: Vector3, n: number): void {
  const buffer = s.recorded.get('apoff');
  if (buffer) {
    for (let r = 0; r < n; r++) {
      // Laid end to end: the third starts at 2.66 s.
      s.audio.play(buffer, { pos, gain: 0.7, ...REACH, offset: 0, dur: CHARGE, jit: 0, at: r * CHARGE });
    }
    return;
  }
  // The last note starts at 0.7 s and lasts 0.32 s, so the first round ends just before the second
  // begins at 1.05 s.
  for (const again of [0, 1.05]) {
    BUGLE.forEach((f, k) => {
      s.beep(pos, f, k === BUGLE.length - 1 ? 0.32 : 0.13, 0.22, 'sawtooth', again + 0.14 * k);
    });
  }
}

/** By the player's own device. While it speaks nothing is added: the words would go on after the danger. */
export function say({ audio, said }: PlaneSounds, text: string, key: string, every: number): void {
  if (!audio.ctx || typeof speechSynthesis === 'undefined') return;
  const now = performance.now() / 1000;
  const last = said.get(key) ?? Number.NEGATIVE_INFINITY;
  if (now - last < every || speechSynthesis.speaking || speechSynthesis.pending) return;
  // Noted before speaking, so that a device that throws is not tried again until the interval has
  // passed.
  said.set(key, now);
  try {
    const words = new SpeechSynthesisUtterance(text);
    Object.assign(words, {
      lang: 'en-US',
      rate: 1.05,
      pitch: 0.6,
      volume: Math.min(1, 0.8 * audio.out.gain.value),
    });
    speechSynthesis.speak(words);
  } catch {
    // Some devices have no voice.
  }
}
