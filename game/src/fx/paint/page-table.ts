// page-table.ts: says of every tile of every face in which slot its paint lies, and since when it fades. The graphics
// card has a copy, which follows row by row: the whole is about 3 MB, and flowing blood changes it many times a second.

import { DataTexture, FloatType, NearestFilter, RGFormat } from 'three';
import type { BloodSurface } from './blood-surface';

const MOST_ROWS = 48; // from here on all go at once
const MOST_PENDING = 96; // rows on their way
/** The renderer counts the ranges of an upload in fours a texel, whatever the format. */
const RANGE_UNIT = 4;

export function openPageTable(surf: BloodSurface): void {
  const tiles = surf.PT_W * surf.ptH;
  surf.pt = new Float32Array(tiles).fill(-1);
  surf.ptF = new Float32Array(tiles);
  if (!surf.renderer) return;
  surf.ptData = new Float32Array(2 * tiles);
  const texture = new DataTexture(surf.ptData, surf.PT_W, surf.ptH, RGFormat, FloatType);
  texture.minFilter = texture.magFilter = NearestFilter;
  texture.onUpdate = () => {
    surf._ptFull = false;
  };
  surf.ptTex = texture;
  markAll(surf);
  surf._ptFull = true;
  syncPageTable(surf);
}

export function markRow(surf: BloodSurface, pi: number): void {
  const row = Math.floor(pi / surf.PT_W);
  surf._ptY0 = Math.min(surf._ptY0, row);
  surf._ptY1 = Math.max(surf._ptY1, row);
}

export function markAll(surf: BloodSurface): void {
  surf._ptY0 = 0;
  surf._ptY1 = surf.ptH - 1;
}

/** Passes changed rows on. */
export function syncPageTable(surf: BloodSurface): void {
  const { _ptY0: first, _ptY1: last, ptTex: texture, ptData, pt, ptF, PT_W } = surf;
  surf._ptY0 = Number.MAX_SAFE_INTEGER;
  surf._ptY1 = -1;
  if (last < first || !texture) return;
  for (let pi = first * PT_W; pi < (last + 1) * PT_W; pi++) {
    ptData[2 * pi] = pt[pi];
    ptData[2 * pi + 1] = ptF[pi];
  }
  // An upload of the whole that has not happened yet must not shrink to a few rows
  surf._ptFull ||= last - first >= MOST_ROWS || texture.updateRanges.length > MOST_PENDING;
  if (surf._ptFull) texture.clearUpdateRanges();
  else {
    const count = PT_W * RANGE_UNIT;
    for (let row = first; row <= last; row++) texture.addUpdateRange(row * count, count);
  }
  texture.needsUpdate = true;
}
