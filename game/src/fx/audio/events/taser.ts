// taser.ts: the taser's discharge, its cartridge and its probes.

import { uniform } from '../../../core/random';
import type { Audio } from '../audio';
import type { Spot } from '../chain';
import type { Voice } from '../playing';
import { anyOf, playCut } from './cuts';

/** The player's own: there is one at most. */
export function taser(a: Audio, on: boolean, pos: Spot | null | undefined): Voice | null {
  a._taser?.stop(0.03);
  a._taser = on ? discharge(a, pos, 0.85, 'taser', 1, Number.POSITIVE_INFINITY) : null;
  return a._taser;
}

export const taserNpc = (a: Audio, pos: Spot, dur: number): Voice | null =>
  discharge(a, pos, 0.75, 'taserN', 2, dur);

/** Begins somewhere in the first quarter second, so that no two are alike. */
function discharge(
  a: Audio,
  pos: Spot | null | undefined,
  gain: number,
  key: string,
  max: number,
  longest: number,
): Voice | null {
  const cut = anyOf(a.taserCuts);
  if (!cut) return null;
  const late = uniform(0, 0.25);
  const dur = Math.min(longest, Math.max(0.5, cut.dur - late));
  return playCut(a, cut, {
    pos,
    offset: cut.at + late,
    dur,
    gain,
    ref: 1.5,
    send: 0.15,
    jit: 0.03,
    lasts: true,
    key,
    max,
  });
}

export function taserShot(a: Audio, pos: Spot | null | undefined): void {
  if (!a.smp('taser_shot', { pos, gain: 0.9, ref: 1.5, send: 0.2 })) a.click();
}

export const taserHit = (a: Audio, pos: Spot): Voice | null =>
  a.sfx('flesh', { pos, gain: 0.12, rate: 1.6, ref: 1 });

/** Put in, taken out or thrown off. */
export function cartridge(a: Audio, kind: string, pos: Spot | null | undefined): void {
  if (!a.ctx) return;
  const [click, snap, ejection] = a.taserLoadCuts;
  if (ejection) {
    const cut = kind === 'in' ? snap : kind === 'eject' ? ejection : click;
    playCut(a, cut, { pos, gain: 0.8 * (cut.g ?? 1), ref: 1, send: 0.08, jit: 0.03 });
    return;
  }
  a.click();
  if (kind === 'in') setTimeout(() => a.click(), 70);
}
