// outlines.ts: where a panel's cells really end. Their corners are shifted, so that holes and breaks look torn and not
// cut out with a grid; and a panel may be of any shape.

import { GLASS } from './materials';
import type { Sheet, SheetOptions } from './sheet';

const FEWEST = 4;
const PIXEL = 0.0075; // m at most: coarser ones leave the faces of a break standing beside its hole

/** Mask pixels along the edge of a cell of so many m. */
export const pixelsOf = (cell: number): number => Math.max(FEWEST, Math.ceil(cell / PIXEL));

const SHIFT = 0.62; // of a cell, from one side to the other

type Grid = Pick<Sheet, 'nu' | 'nv' | 'cw' | 'ch' | 'w' | 'h' | 'mat' | 'VX' | 'VY' | 'TW' | 'TH'>;

/** Corners on the panel's edge slide along it; where materials meet, they stay. */
export function cutOutlines({ nu, nv, cw, ch, mat, VX, VY }: Grid, random: () => number): void {
  const matOf = (i: number, j: number) =>
    mat[Math.min(nv - 1, Math.max(0, j)) * nu + Math.min(nu - 1, Math.max(0, i))];
  for (let j = 0; j <= nv; j++) {
    for (let i = 0; i <= nu; i++) {
      const k = j * (nu + 1) + i;
      VX[k] = i * cw;
      VY[k] = j * ch;
      const m = matOf(i, j);
      if (matOf(i - 1, j - 1) !== m || matOf(i, j - 1) !== m || matOf(i - 1, j) !== m) continue;
      if (i > 0 && i < nu) VX[k] += (random() - 0.5) * SHIFT * cw;
      if (j > 0 && j < nv) VY[k] += (random() - 0.5) * SHIFT * ch;
    }
  }
}

const maps = new Map<string, Uint32Array>(); // a bus has a dozen windows of one shape, with the same outlines

/** The cell under each pixel of the mask. Panels that are alike share it. */
export function pixelMap(S: Grid): Uint32Array {
  const { nu, nv, cw, ch, w, h, TW, TH } = S;
  const corners = S.VX.reduce((sum, x, k) => sum + x * S.VY[k], 0);
  const key = [w, h, nu, nv, corners].join();
  const known = maps.get(key);
  if (known) return known;
  const pix = new Uint32Array(TW * TH);
  maps.set(key, pix);
  for (let py = 0; py < TH; py++) {
    const v = ((py + 0.5) / TH) * h;
    const j = Math.min(nv - 1, Math.floor(v / ch));
    for (let px = 0; px < TW; px++) {
      const u = ((px + 0.5) / TW) * w;
      const i = Math.min(nu - 1, Math.floor(u / cw));
      pix[py * TW + px] = inCell(S, i, j, u, v) ? j * nu + i : neighbourUnder(S, i, j, u, v);
    }
  }
  return pix;
}

function neighbourUnder(S: Grid, i: number, j: number, u: number, v: number): number {
  const { nu, nv } = S;
  let cell = j * nu + i;
  for (let b = Math.max(0, j - 1); b <= Math.min(nv - 1, j + 1); b++) {
    for (let a = Math.max(0, i - 1); a <= Math.min(nu - 1, i + 1); a++) {
      if (inCell(S, a, b, u, v)) cell = b * nu + a;
    }
  }
  return cell;
}

function inCell({ nu, VX, VY }: Grid, i: number, j: number, u: number, v: number): boolean {
  const a = j * (nu + 1) + i;
  const d = a + nu + 1;
  return (
    leftOf(VX[a], VY[a], VX[a + 1], VY[a + 1], u, v) &&
    leftOf(VX[a + 1], VY[a + 1], VX[d + 1], VY[d + 1], u, v) &&
    leftOf(VX[d + 1], VY[d + 1], VX[d], VY[d], u, v) &&
    leftOf(VX[d], VY[d], VX[a], VY[a], u, v)
  );
}

const leftOf = (x0: number, y0: number, x1: number, y1: number, u: number, v: number): boolean =>
  (x1 - x0) * (v - y0) - (y1 - y0) * (u - x0) >= 0;

interface Shape {
  clip: Uint8Array | null;
  inShape: Uint8Array;
  held: Uint8Array;
}

/** Which cells are on the panel, and which of them on its outline. */
export function inShapeCells(S: Grid & Pick<Sheet, 'pix'>, shape: SheetOptions['shape']): Shape {
  const { nu, nv, w, h, mat, TW, TH, pix } = S;
  const inShape = new Uint8Array(mat.length);
  let clip: Uint8Array | null = null;
  if (shape) {
    clip = new Uint8Array(TW * TH);
    for (let k = 0; k < clip.length; k++) {
      if (!shape((((k % TW) + 0.5) / TW) * w, ((Math.floor(k / TW) + 0.5) / TH) * h)) continue;
      clip[k] = 1;
      inShape[pix[k]] = 1;
    }
  } else inShape.fill(1);
  const held = inShape.map((there, c) => {
    const i = c % nu;
    const inside = i > 0 && i < nu - 1 && c >= nu && c < nu * (nv - 1);
    const whole = inside && inShape[c - 1] && inShape[c + 1] && inShape[c - nu] && inShape[c + nu];
    return there && !whole ? 1 : 0;
  });
  return { clip, inShape, held };
}

/** Bonds in each line between two rows or columns, without those of glass. */
export function countBonds({ nu, nv, mat }: Grid): { rowN: Uint16Array; colN: Uint16Array } {
  const rowN = new Uint16Array(nv);
  const colN = new Uint16Array(nu);
  for (let c = 0; c < mat.length; c++) {
    if (mat[c] === GLASS) continue;
    const i = c % nu;
    const j = Math.floor(c / nu);
    if (j < nv - 1 && mat[c + nu] !== GLASS) rowN[j]++;
    if (i < nu - 1 && mat[c + 1] !== GLASS) colN[i]++;
  }
  return { rowN, colN };
}
