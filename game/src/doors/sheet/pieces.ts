// pieces.ts: which cells of a damaged panel still hold together, and what such a piece weighs.

import { BODY, FRAME, GLASS } from './materials';
import type { Sheet } from './sheet';

/**
 * Cells joined by unbroken bonds, directly or through others.
 */
export interface SheetComponent {
  cells: number[];
  anchor: number; // what holds any of them, as the owner's bits
}

export interface SheetStats {
  m: number; // kg
  cx: number; // m, centre of mass
  cy: number;
  x0: number; // m, bounds
  y0: number;
  x1: number;
  y1: number;
  glass: number; // share of the cells
}

/**
 * Flood fill over the living cells. Seeds rise from 0, so the pieces come in the order of their
 * lowest cells; the cells within a piece are not sorted.
 */
export function components(S: Sheet): SheetComponent[] {
  const { nu, nv, alive, mat, bh, bv, anchor } = S;
  // Kept for later calls. A cell leaves `left` as it is pushed, so none is pushed twice and one
  // slot for each is enough.
  S.stack ??= new Int32Array(alive.length);
  const { stack } = S;
  const left = alive.slice(); // cells that nothing has reached yet
  const found: SheetComponent[] = [];
  for (let seed = 0; seed < left.length; seed++) {
    if (!left[seed]) continue;
    const cells: number[] = [];
    let held = 0;
    let top = 0;
    left[seed] = 0;
    stack[top++] = seed;
    while (top > 0) {
      const c = stack[--top];
      const i = c % nu;
      const j = (c - i) / nu;
      cells.push(c);
      if (anchor) held |= anchor(i, j, mat[c]);
      // A bond is stored with the lower index: bh[c] joins c to c + 1, bv[c] joins c to c + nu.
      // Looking left or down therefore reads the neighbour's entry.
      if (i + 1 < nu && bh[c] > 0 && left[c + 1]) {
        left[c + 1] = 0;
        stack[top++] = c + 1;
      }
      if (i > 0 && bh[c - 1] > 0 && left[c - 1]) {
        left[c - 1] = 0;
        stack[top++] = c - 1;
      }
      if (j + 1 < nv && bv[c] > 0 && left[c + nu]) {
        left[c + nu] = 0;
        stack[top++] = c + nu;
      }
      if (j > 0 && bv[c - nu] > 0 && left[c - nu]) {
        left[c - nu] = 0;
        stack[top++] = c - nu;
      }
    }
    found.push({ cells, anchor: held });
  }
  return found;
}

/**
 * `cells` must not be empty, or the centre and the glass share become 0 / 0.
 */
export function stats(S: Sheet, cells: readonly number[]): SheetStats {
  const { nu, cw, ch, mat } = S;
  const weights = cellWeights(S);
  let m = 0;
  let mx = 0;
  let my = 0;
  let glass = 0;
  let i0 = nu;
  let j0 = S.nv;
  let i1 = 0;
  let j1 = 0;
  for (const c of cells) {
    const i = c % nu;
    const j = (c - i) / nu;
    const kg = weights[mat[c]];
    m += kg;
    mx += kg * (i + 0.5) * cw;
    my += kg * (j + 0.5) * ch;
    if (mat[c] === GLASS) glass++;
    i0 = Math.min(i0, i);
    j0 = Math.min(j0, j);
    i1 = Math.max(i1, i + 1);
    j1 = Math.max(j1, j + 1);
  }
  const bounds = { x0: i0 * cw, y0: j0 * ch, x1: i1 * cw, y1: j1 * ch };
  return { m, cx: mx / m, cy: my / m, ...bounds, glass: glass / cells.length };
}

/** kg of a cell of each material. */
const cellWeights = (S: Sheet): number[] => [BODY, GLASS, FRAME].map((mat) => S.prop(mat).rho * S.cw * S.ch);

/**
 * Moment of inertia about the edge u = 0, in kg m2.
 */
export function hingeI(S: Sheet, cells: readonly number[]): number {
  const { nu, cw, mat } = S;
  const weights = cellWeights(S);
  let sum = 0;
  for (const c of cells) {
    const u = ((c % nu) + 0.5) * cw;
    // The second term is the cell's own width about its middle: in the first column, cw^2 / 4 +
    // cw^2 / 12 gives cw^2 / 3.
    sum += weights[mat[c]] * (u * u + (cw * cw) / 12);
  }
  return sum;
}
