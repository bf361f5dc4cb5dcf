// cases.ts: cartridge cases that ring on the floor, or fall into water.

import { uniform } from '../../../core/random';
import type { Audio } from '../audio';
import type { Spot } from '../chain';
import { anyOf, playCut } from './cuts';

const CASES: Readonly<
  Record<string, { rate: number; gain: number; lp?: number; hit: string; roll?: string }>
> = {
  '9mm': { rate: 1, gain: 0.38, hit: 'sh9', roll: 'roll9' },
  '762': { rate: 0.88, gain: 0.38, hit: 'sh762', roll: 'roll762' },
  '50': { rate: 0.72, gain: 0.55, hit: 'sh50', roll: 'roll50' },
  hull: { rate: 0.6, gain: 0.3, lp: 2500, hit: 'shHull' },
};

/** A case touches the ground with the strength `v`, 0..1, for the `bounce`th time, or rolls to rest. */
export function tink(
  a: Audio,
  v: number,
  pos: Spot | null,
  kind: string,
  roll: boolean,
  bounce: number,
): void {
  if (pos && a.world && a.world.waterDepth(pos.x, pos.y, pos.z) > -0.02 && a.world.inHole(pos.x, pos.z)) {
    plop(a, v, pos);
    return;
  }
  const { rate, gain, lp, hit, roll: rolls = 'sh9' } = CASES[kind] ?? CASES['9mm'];
  const o = { pos, ref: 1, send: 0.18, key: 'shell', max: 10, hrtf: false };
  const cut = anyOf(a.shellCuts); // holds the later bounces too
  if (!cut) {
    const loud = (kind === '50' ? 0.5 : 0.3) * (0.25 + 0.75 * v);
    a.sfx(roll ? rolls : hit, { ...o, gain: loud, rate: uniform(0.97, 1.03) });
  } else if (bounce === 0 && !roll) {
    playCut(a, cut, { ...o, gain: (cut.g ?? 1) * gain * (0.4 + 0.6 * v), rate, lp, jit: 0.06 });
  }
}

function plop(a: Audio, v: number, pos: Spot): void {
  a.smp('water_01', { pos, gain: 0.07 * v, rate: 1.8, jit: 0.15, ref: 1, send: 0.1 }) ??
    a.sfx('wSmall', { pos, gain: 0.08 * v, rate: 1.6, ref: 1, send: 0.1 });
}
