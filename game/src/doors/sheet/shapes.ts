// shapes.ts: the shape of a piece of a broken panel, as it collides.

import type { Sheet } from './sheet';

export type SheetRect = [left: number, bottom: number, right: number, top: number]; // m

const LEAST = 1 / 30; // of the largest one's area: smaller rectangles stop nobody

export function rects(S: Sheet, cells: readonly number[], max: number): SheetRect[] {
  const { nu, nv, cw, ch } = S;
  S.mark ??= new Uint8Array(nu * nv);
  const { mark } = S;
  let lowest = mark.length;
  let highest = 0;
  for (const c of cells) {
    mark[c] = 1;
    lowest = Math.min(lowest, c);
    highest = Math.max(highest, c);
  }
  const [first, last] = [Math.floor(lowest / nu), Math.floor(highest / nu)];
  const found: SheetRect[] = [];
  let open: SheetRect[] = []; // in cells; a run like the one below it makes that one higher
  for (let j = first; j <= last + 1; j++) {
    const below = open;
    open = [];
    for (let i = 0; j <= last && i < nu; i++) {
      if (!mark[j * nu + i]) continue;
      const left = i;
      while (i < nu && mark[j * nu + i]) i++;
      const same = below.find((r) => r[0] === left && r[2] === i);
      if (same) same[3] = j + 1;
      open.push(same ?? [left, j, i, j + 1]);
    }
    for (const r of below) if (r[3] === j) found.push(r);
  }
  for (const c of cells) mark[c] = 0;
  const area = ([x0, y0, x1, y1]: SheetRect) => (x1 - x0) * (y1 - y0);
  found.sort((a, b) => area(b) - area(a));
  return found
    .filter((r, k) => k === 0 || (k < max && area(r) > LEAST * area(found[0])))
    .map(([x0, y0, x1, y1]) => [x0 * cw, y0 * ch, x1 * cw, y1 * ch]);
}
