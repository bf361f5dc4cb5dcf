// atlas.ts: how the two pictures that hold all paint are cut into slots. A slot holds one tile, with a border that
// takes in what brushes paint beyond the tile's edge. Numbers below NSLOT are slots of the main atlas, those from
// there on of the coarse one.

import { bloodAtlasSize } from '../../core/prefs';
import { TILE } from './brushes';

// All in px
export const ATLAS = bloodAtlasSize();
export const SLOT = 128;
export const PAD = 3;
export const INNER = SLOT - 2 * PAD;
export const ATLAS_C = ATLAS >= 3072 ? 2048 : 1024;
export const SLOT_C = 32;
export const PAD_C = 2;
export const INNER_C = SLOT_C - 2 * PAD_C;

export const PPM = INNER / TILE; // px/m
export const PPM_C = INNER_C / TILE;

export const SPR = ATLAS / SLOT; // slots in a row
export const SPR_C = ATLAS_C / SLOT_C;
export const NSLOT = SPR * SPR; // 144 m2 of paint, 64 m2 in the small atlas
export const NSLOT_C = SPR_C * SPR_C; // 1024 m2, 256 m2
export const NALL = NSLOT + NSLOT_C;

/** s in which a tile that gives way fades out. */
export const FADE = 2.5;

/** Writes corner x, corner y, side and border of a slot in its own atlas, px. */
export function slotRect(s: number, out: number[]): number[] {
  const coarse = s >= NSLOT;
  const n = coarse ? s - NSLOT : s;
  const row = coarse ? SPR_C : SPR;
  const side = coarse ? SLOT_C : SLOT;
  out[0] = (n % row) * side;
  out[1] = Math.floor(n / row) * side;
  out[2] = side;
  out[3] = coarse ? PAD_C : PAD;
  return out;
}
