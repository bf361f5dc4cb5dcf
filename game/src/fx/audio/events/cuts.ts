// cuts.ts: plays one of the sounds that a recording was cut into.

import { uniform } from '../../../core/random';
import type { Audio } from '../audio';
import type { SoundOptions } from '../chain';
import type { Voice } from '../playing';
import type { SoundCut } from '../slicing';

export const anyOf = <T>(list: readonly T[]): T | undefined => list[Math.floor(uniform(0, list.length))];

/** Any but the one played last. */
export function anyBut<T>(list: readonly T[], last: T | null): T | undefined {
  const i = Math.floor(uniform(0, list.length));
  return list.length > 1 && list[i] === last ? list[(i + 1) % list.length] : list[i];
}

/** From its start for its length, unless the options say otherwise. */
export const playCut = (a: Audio, cut: SoundCut, o: SoundOptions): Voice | null =>
  a.play(cut.b, { offset: cut.at, dur: cut.dur, ...o });
