// plane-sounds.ts: the cabin, the engines, and what the cockpit sounds when something is wrong.

import type { Vector3 } from 'three';
import { FRACTION } from '../../core/maths';
import type { Audio } from '../../fx/audio/audio';
import * as alerts from './alerts';
import type { PlaneCues } from './cues';
import * as loops from './loops';

/** Silent until there is an audio context. */
export class PlaneSounds {
  readonly recorded = new Map<loops.Recording, AudioBuffer>();
  readonly running = new Map<loops.Recording, loops.RecordedLoop>();
  made: loops.MadeLoops | null = null; // what sounds until its recording is there, and what has none
  chimeT = FRACTION; // s until the master warning's next stroke
  cricketT = FRACTION; // s until the next word of a stall
  readonly said = new Map<string, number>(); // s of the page's clock, by key

  constructor(readonly audio: Audio) {}

  /** Once a frame of dt s. */
  tick(dt: number, st: PlaneCues): void {
    const { ctx } = this.audio;
    if (!ctx) return;
    this.made ??= loops.begin(this, ctx);
    loops.mix(this, ctx, this.made, st);
    alerts.warn(this, ctx, dt, st);
  }

  /** One tone of f Hz for `dur` s. */
  beep(
    pos: Vector3 | null,
    f: number,
    dur: number,
    gain: number,
    type: OscillatorType = 'sine',
    delay = 0,
  ): void {
    alerts.beep(this, pos, f, dur, gain, type, delay);
  }

  caution(pos: Vector3): void {
    this.beep(pos, 880, 0.55, 0.35, 'triangle');
  }

  /** High, then low. */
  seatbelt(pos: Vector3): void {
    this.beep(pos, 1175, 0.6, 0.18);
    this.beep(pos, 880, 0.9, 0.18, 'sine', 0.45);
  }

  /** The autopilot is off, told n times. */
  cavalry(pos: Vector3, n = 1): void {
    alerts.cavalry(this, pos, n);
  }

  /** Speaks, at most once in `every` s for each key. */
  say(text: string, key: string, every = 4): void {
    alerts.say(this, text, key, every);
  }

  silence(): void {
    loops.silence(this);
  }
}
