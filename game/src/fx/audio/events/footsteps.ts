// footsteps.ts: feet on a hard floor and in shallow water.

import { uniform } from '../../../core/random';
import type { Audio } from '../audio';
import type { SoundOptions, Spot } from '../chain';

const EYES = 1.55; // m above the feet

/** Without a position: the listener's own. `k` 0..1. */
export function footstep(a: Audio, pos: Spot | null | undefined, run: boolean, k: number): void {
  const { world, lis } = a;
  const x = pos?.x ?? lis.x;
  // The listener's position is at the ears, so the feet must be found below it before the water is
  // probed.
  const y = pos?.y ?? lis.y - EYES;
  const z = pos?.z ?? lis.z;
  if (world && world.waterDepth(x, y + 0.05, z) > 0) {
    wade(a, pos, run, k);
    return;
  }
  // `pos` is passed on as it came, not the filled-in coordinates, so the listener's own steps stay
  // without a place.
  a.sfx(run ? 'stepRun' : 'stepWalk', {
    pos,
    gain: (run ? 0.13 : 0.075) * k,
    rate: run ? 0.95 : 1,
    jit: 0.07,
    ref: 1,
    roll: 1.2,
    send: 0.12,
    key: 'step',
    max: 6,
    hrtf: false,
    lp: run ? 5000 : 4000,
  });
}

function wade(a: Audio, pos: Spot | null | undefined, run: boolean, k: number): void {
  const o: SoundOptions = { pos, ref: 1, send: 0.08 };
  const gain = (run ? 0.075 : 0.05) * k;
  const rate = uniform(1.5, 1.9);
  // Wading shares the key and the limit of dry steps. The fallback has neither, and sounds the
  // same for walking and running.
  a.smp('water_01', { ...o, dur: 0.3, gain, rate, jit: 0.1, key: 'step', max: 6 }) ??
    a.sfx('wSmall', { ...o, gain: 0.04 * k, rate: 1.6 });
}
