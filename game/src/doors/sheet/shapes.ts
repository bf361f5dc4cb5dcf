// shapes.ts: the shape of a piece of a broken panel, as it collides.

import type { Sheet } from './sheet';

export type SheetRect = [left: number, bottom: number, right: number, top: number]; // m

const LEAST = 1 / 30; // of the largest one's area: smaller rectangles stop nobody

const area = ([x0, y0, x1, y1]: SheetRect): number => (x1 - x0) * (y1 - y0);

export function rects({ nu, nv, cw, ch }: Sheet, cells: readonly number[], max: number): SheetRect[] {
  const own = new Uint8Array(nu * nv);
  let lowest = own.length;
  let highest = 0;
  for (const c of cells) {
    own[c] = 1;
    if (c < lowest) lowest = c;
    if (c > highest) highest = c;
  }
  const found: SheetRect[] = []; // in cells
  const last: SheetRect[] = []; // that began in each column
  for (let j = Math.floor(lowest / nu); j * nu <= highest; j++) {
    for (let i = 0; i < nu; i++) {
      if (!own[j * nu + i]) continue;
      const left = i;
      while (i < nu && own[j * nu + i]) i++;
      const below = last[left];
      if (below && below[2] === i && below[3] === j) {
        below[3] = j + 1; // a run like the one below it makes that one higher
        continue;
      }
      last[left] = [left, j, i, j + 1];
      found.push(last[left]);
    }
  }
  found.sort((a, b) => area(b) - area(a));
  const largest: SheetRect[] = [];
  for (const r of found) {
    if (largest.length === max || area(r) <= LEAST * area(found[0])) break;
    largest.push([r[0] * cw, r[1] * ch, r[2] * cw, r[3] * ch]);
  }
  return largest;
}
