// reloads.ts: magazines, bolts and the empty click.

import type { Audio } from '../audio';
import type { SoundOptions, Spot } from '../chain';

const BOLT_PULL = 0.95; // s of the AK's reload; what follows is heard again when it is done

/** `pos` is the hand of somebody else. */
export function reload(
  a: Audio,
  gun: string,
  part: string,
  sample: string | undefined,
  pos: Spot | null | undefined,
): void {
  if (!a.ctx) return;
  const o: SoundOptions = pos
    ? { pos, ref: 1.2, gain: 0.7, send: 0.12, key: 'rlN', max: 4 }
    : { gain: 0.75, send: 0.12, key: 'rl', max: 3, jit: 0.025 };
  if (sample) {
    const own = a.samples.get(sample);
    if (own) {
      a.play(own, o);
      return;
    }
    a._decodeMod(sample);
  }
  const key = `${gun}_${part}`;
  const buffer = a.samples.get(key);
  if (buffer) a.play(buffer, key === 'ak_reload' ? { ...o, dur: BOLT_PULL } : o);
  else if (!pos && part === 'done') a._tick(2200, 0.03, 0.2);
  else if (!pos) a._tick(1500, 0.04, 0.15);
}

/** s of what is heard of a gun's closing sound. */
export function doneLength(a: Audio, gun: string, sample?: string): number {
  if (sample) {
    const own = a.samples.get(sample);
    if (own) return own.duration;
    a._decodeMod(sample);
  }
  return a.sampleEnd.get(`${gun}_done`) ?? 0.3;
}

export function dryFire(a: Audio): void {
  if (!a.play(a.samples.get('dryfire'), { gain: 0.7, send: 0.1 })) a.click();
}
