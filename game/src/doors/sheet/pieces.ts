// pieces.ts: which cells of a damaged panel still hold together, and what such a piece weighs.

import { GLASS } from './materials';
import type { Sheet } from './sheet';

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

export function components(S: Sheet): SheetComponent[] {
  const { nu, nv, alive, mat, bh, bv, anchor } = S;
  S.label ??= new Int32Array(alive.length);
  S.stack ??= new Int32Array(alive.length);
  const { label, stack } = S;
  label.fill(-1);
  const found: SheetComponent[] = [];
  let top = 0;
  const reach = (c: number): void => {
    if (!alive[c] || label[c] >= 0) return;
    label[c] = found.length;
    stack[top++] = c;
  };
  for (let seed = 0; seed < alive.length; seed++) {
    reach(seed);
    if (top === 0) continue;
    const cells: number[] = [];
    let held = 0;
    while (top > 0) {
      const c = stack[--top];
      const i = c % nu;
      const j = (c - i) / nu;
      cells.push(c);
      if (anchor) held |= anchor(i, j, mat[c]);
      if (i + 1 < nu && bh[c] > 0) reach(c + 1);
      if (i > 0 && bh[c - 1] > 0) reach(c - 1);
      if (j + 1 < nv && bv[c] > 0) reach(c + nu);
      if (j > 0 && bv[c - nu] > 0) reach(c - nu);
    }
    found.push({ cells, anchor: held });
  }
  return found;
}

export function stats(S: Sheet, cells: readonly number[]): SheetStats {
  const { nu, cw, ch, mat } = S;
  let [m, mx, my, glass] = [0, 0, 0, 0];
  let [i0, j0, i1, j1] = [nu, S.nv, 0, 0];
  for (const c of cells) {
    const i = c % nu;
    const j = (c - i) / nu;
    const kg = S.prop(mat[c]).rho * cw * ch;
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

export function hingeI(S: Sheet, cells: readonly number[]): number {
  const { nu, cw, ch, mat } = S;
  let sum = 0;
  for (const c of cells) {
    const u = ((c % nu) + 0.5) * cw;
    sum += S.prop(mat[c]).rho * cw * ch * (u * u + (cw * cw) / 12);
  }
  return sum;
}
