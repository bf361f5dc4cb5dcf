// falls.ts: bodies and things that hit the ground.

import { uniform } from '../../../core/random';
import type { Audio } from '../audio';
import type { Spot } from '../chain';
import { anyBut, playCut } from './cuts';

/** A body of `size` (a person is 1) that came down at `v` m/s. */
export function bodyFall(a: Audio, pos: Spot, v: number, size: number): void {
  const heavy = v > 3.2 || (v > 2.4 && size > 1.2);
  const [list, other] = heavy ? [a.fallHeavyCuts, a.fallCuts] : [a.fallCuts, a.fallHeavyCuts];
  const cut = anyBut(list.length > 0 ? list : other, a._lastFall);
  if (!cut) {
    a.thud(1.5 * v, 0, pos);
    return;
  }
  a._lastFall = cut;
  const k = Math.min(1, v / (heavy ? 7 : 3.5));
  const loud = (heavy ? 0.45 : 0.35) + 0.4 * k;
  playCut(a, cut, {
    pos,
    gain: loud * Math.min(1.6, Math.sqrt(cut.g ?? 1)) * Math.min(1.2, size),
    rate: uniform(0.9, 1.1) * size ** -0.35 * (heavy ? 1.04 - 0.1 * k : 1), // small bodies sound higher
    jit: 0.05,
    ref: 1.8,
    send: 0.2,
    echo: heavy && k > 0.6 ? 0.15 : 0,
    key: 'bodyfall',
    max: 4,
  });
}

/** Something hits something at `v` m/s; `dist` m away where it has no place. */
export function thud(a: Audio, v: number, dist: number, pos: Spot | null | undefined): void {
  const k = Math.min(1, 0.07 * v);
  if (k < 0.02) return;
  const hard = v > 6;
  a.sfx(hard ? 'batFlesh' : 'punch', {
    pos,
    dist,
    gain: 0.25 + 0.6 * k,
    rate: hard ? uniform(0.7, 0.85) : uniform(0.8, 1),
    ref: 1.5,
    send: 0.2,
    echo: v > 10 ? 0.3 : 0,
    key: 'thud',
    max: 6,
  });
}
