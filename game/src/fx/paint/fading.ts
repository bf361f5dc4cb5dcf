// fading.ts: before the coarse atlas is full, old paint gives way, a whole patch at a time so that no tile vanishes alone.

import { FADE, NALL, NSLOT, NSLOT_C } from './atlas';
import type { BloodSurface } from './blood-surface';
import { spared } from './slots';

/** A tile on its way out. Painting it again brings it back. */
export interface FadeEntry {
  readonly pi: number;
  readonly s: number;
  readonly due: number; // s of the blood clock
}

const OFTEN = 0.15; // s between two patches in a nearly full atlas
const SELDOM = 0.5; // s
const LARGEST_PATCH = 40; // tiles
const SAME_AGE = 20; // s between the marks of one patch
const LOAD_SPARES = 90; // s that a tile full of blood counts as younger

/** Once a flush. */
export function fadeInTime(surf: BloodSurface, dtReal: number): void {
  if (dtReal <= 0) return; // in the middle of a frame: the tile being painted now would be taken for an old one
  surf._evT -= dtReal;
  if (surf._evT > 0) return;
  surf._evT = Math.max(0, surf._evT + (surf.usedC > 0.9 * NSLOT_C ? OFTEN : SELDOM)); // flushes come too late for it
  surf._fadeStep();
}

export function fadeStep(surf: BloodSurface): void {
  releaseFaded(surf);
  if (surf.usedC - surf.fading.length < 0.8 * NSLOT_C) return;
  const share = surf.usedC / NSLOT_C;
  const spared = share > 0.93 ? 2 : share > 0.86 ? 6 : 15; // s: what is younger stays
  const seed = oldestPatch(surf, surf.time - spared);
  if (seed >= 0) fadeAround(surf, seed, surf.time - spared);
}

function releaseFaded(surf: BloodSurface): void {
  const { fading, pt, ptF, time } = surf;
  for (let i = fading.length - 1; i >= 0; i--) {
    const { pi, s, due } = fading[i];
    const held = pt[pi] === s;
    if (held && ptF[pi] !== 0 && time < due) continue;
    if (held && ptF[pi] !== 0) {
      pt[pi] = -1;
      surf._release(s);
    }
    if (ptF[pi] !== 0) {
      ptF[pi] = 0;
      surf._ptMark(pi);
    }
    fading.splice(i, 1);
  }
}

function oldestPatch(surf: BloodSurface, before: number): number {
  const { slotOwner, slotT, slotW, ptF } = surf;
  let found = -1;
  let least = Number.POSITIVE_INFINITY;
  for (let s = NSLOT; s < NALL; s++) {
    if (slotOwner[s] < 0 || slotT[s] > before || ptF[slotOwner[s]] !== 0) continue;
    const score = slotT[s] + LOAD_SPARES * Math.min(1, slotW[s]) + spared(surf, s);
    if (score >= least) continue;
    least = score;
    found = s;
  }
  return found;
}

const waiting: number[] = [];
const seen = new Set<number>();

/** Neighbours in the page table: at its shelves a tile of another face may join. */
function fadeAround(surf: BloodSurface, seed: number, before: number): void {
  const { pt, ptF, PT_W, slotOwner, slotT, time } = surf;
  const born = slotT[seed];
  waiting.length = 0;
  waiting.push(slotOwner[seed]);
  seen.clear();
  seen.add(slotOwner[seed]);
  for (let n = 0; n < LARGEST_PATCH; n++) {
    const pi = waiting.pop();
    if (pi === undefined) return;
    ptF[pi] = time + 0.001; // never 0, which means that it does not fade
    surf._ptMark(pi);
    surf.fading.push({ pi, s: pt[pi], due: time + FADE });
    const column = pi % PT_W;
    for (let dx = column > 0 ? -1 : 0; dx <= (column < PT_W - 1 ? 1 : 0); dx++) {
      for (let near = pi + dx - PT_W; near <= pi + dx + PT_W; near += PT_W) {
        if (near < 0 || near >= pt.length || seen.has(near)) continue;
        seen.add(near);
        const s = pt[near];
        if (s < NSLOT || ptF[near] !== 0) continue;
        if (Math.abs(slotT[s] - born) <= SAME_AGE && slotT[s] <= before) waiting.push(near);
      }
    }
  }
}
