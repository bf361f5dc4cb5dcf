// splashes.ts: what falls into water, from a bullet to a car.

import { uniform } from '../../../core/random';
import type { Audio } from '../audio';
import type { SoundOptions, Spot } from '../chain';

const SPLASH = 0.28; // of `k`: what is smaller goes in short and sharp
const BIG = 0.6;

/** `k` 0..1; `dist` m away where it has no place. */
export function splash(a: Audio, k: number, dist: number, pos: Spot | null | undefined): void {
  const big: SoundOptions = { pos, dist, ref: 2, send: 0.25, echo: k > BIG ? 0.2 : 0, key: 'spl', max: 6 };
  const recorded =
    k >= SPLASH && a.smp('water_01', { ...big, gain: 0.35 + 0.5 * k, rate: 1.25 - 0.5 * k, jit: 0.08 });
  if (!recorded) {
    const name = k < SPLASH ? 'wBullet' : k < BIG ? 'wSmall' : 'wBig';
    a.sfx(name, { ...big, gain: 0.3 + 0.4 * k, rate: uniform(0.92, 1.08) });
    return;
  }
  if (k > BIG) a.sfx('wBig', { pos, dist, gain: 0.35 * k, ref: 2, send: 0.2 });
  for (let n = Math.round(2 + 6 * k); n > 0; n--) {
    a.bubble(pos, { dist, gain: 0.12 + 0.15 * k, at: 0.1 + uniform(0, 0.4 + k) });
  }
}
