// plane-sounds.ts: the cabin, the engines, and what the cockpit sounds when something is wrong.

import type { Vector3 } from 'three';
import type { Audio } from '../../fx/audio/audio';
import type { PlaneCues } from './cues';

export class PlaneSounds {
  constructor(readonly audio: Audio) {}

  /** Once a frame. */
  tick(_dt: number, _st: PlaneCues): void {}

  /** One tone of f Hz for `dur` s. */
  beep(
    _pos: Vector3 | null,
    _f: number,
    _dur: number,
    _gain: number,
    _type: OscillatorType = 'sine',
    _delay = 0,
  ): void {}

  caution(_pos: Vector3): void {}

  seatbelt(_pos: Vector3): void {}

  /** The autopilot is off, told n times. */
  cavalry(_pos: Vector3, _n = 1): void {}

  /** Speaks, at most once in `every` s for each key. */
  say(_text: string, _key: string, _every = 4): void {}

  silence(): void {}
}
