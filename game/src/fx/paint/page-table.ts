// page-table.ts: says of every tile of every face in which slot its paint lies, and since when it fades. The graphics
// card has a copy, which follows row by row: the whole is about 3 MB, and flowing blood changes it many times a second.

import { DataTexture, FloatType, NearestFilter, RGFormat } from 'three';
import type { BloodSurface } from './blood-surface';

export const MOST_MARKS = 1024; // tiles that change between two looks; from here on all are looked at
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

export function markTile(surf: BloodSurface, pi: number): void {
  if (surf._ptMarked < MOST_MARKS) surf._ptMarks[surf._ptMarked++] = pi;
  else markAll(surf);
}

export function markAll(surf: BloodSurface): void {
  surf._ptMarked = MOST_MARKS + 1;
}

const rows = new Set<number>();

/** Passes changed tiles on. */
export function syncPageTable(surf: BloodSurface): void {
  const { _ptMarks: marks, _ptMarked: marked, ptTex: texture, PT_W } = surf;
  surf._ptMarked = 0;
  if (marked === 0 || !texture) return;
  const all = marked > MOST_MARKS;
  const count = all ? surf.pt.length : marked;
  rows.clear();
  for (let i = 0; i < count; i++) {
    const pi = all ? i : marks[i];
    surf.ptData[2 * pi] = surf.pt[pi];
    surf.ptData[2 * pi + 1] = surf.ptF[pi];
    if (!all) rows.add(Math.floor(pi / PT_W));
  }
  // An upload of the whole that has not happened yet must not shrink to a few rows
  surf._ptFull ||= all || rows.size >= MOST_ROWS || texture.updateRanges.length > MOST_PENDING;
  if (surf._ptFull) texture.clearUpdateRanges();
  else for (const row of rows) texture.addUpdateRange(row * PT_W * RANGE_UNIT, PT_W * RANGE_UNIT);
  texture.needsUpdate = true;
}
