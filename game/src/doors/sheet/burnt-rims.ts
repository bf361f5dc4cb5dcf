// burnt-rims.ts: the line along which a burnt panel ends, just where its shader lets it end.

import { clamp } from '../../core/maths';
import type { Sheet } from './sheet';

/** From a to b, in m; the hole lies to the right. */
export type RimSide = readonly [ax: number, ay: number, bx: number, by: number];

const HALF = 127.5; // of the mask's 255

/** Of one piece, by the mask as it is shown. */
export function burntRims(S: Sheet, pid: number): RimSide[] {
  const { solid, TW, TH, w, h } = S;
  const { data } = S.maskTex.image;
  const sides: RimSide[] = [];
  if (!solid || !data || S.bodyKind !== 'wood') return sides;
  const own = (k: number) => (data[2 * k] === pid ? data[2 * k + 1] : 0);
  const u = (x: number) => clamp(((x + 0.5) * w) / TW, 0, w);
  const v = (y: number) => clamp(((y + 0.5) * h) / TH, 0, h);
  for (let y = -1; y < TH; y++) {
    const row = Math.max(0, y) * TW;
    const above = Math.min(TH - 1, y + 1) * TW;
    for (let x = -1; x < TW; x++) {
      const left = Math.max(0, x);
      const right = Math.min(TW - 1, x + 1);
      const sum = solid[row + left] + solid[row + right] + solid[above + left] + solid[above + right];
      if (sum === 0 || sum === 4 * 255) continue; // most of them
      const a = own(row + left);
      const b = own(row + right);
      const c = own(above + right);
      const d = own(above + left);
      const inside = (a > HALF ? 1 : 0) + (b > HALF ? 2 : 0) + (c > HALF ? 4 : 0) + (d > HALF ? 8 : 0);
      for (const [from, to] of CROSSINGS[inside]) {
        const p = crossing(from, a, b, c, d);
        const q = crossing(to, a, b, c, d);
        sides.push([u(x + p[0]), v(y + p[1]), u(x + q[0]), v(y + q[1])]);
      }
    }
  }
  return sides;
}

/** Between four pixels a, b, c, d against the clock: 0 the side from a to b, 1 from b to c, 2 from d to c, 3 from a to d. */
type Side = 0 | 1 | 2 | 3;

function crossing(side: Side, a: number, b: number, c: number, d: number): [x: number, y: number] {
  const part = (from: number, to: number) => (HALF - from) / (to - from);
  if (side === 0) return [part(a, b), 0];
  if (side === 1) return [1, part(b, c)];
  return side === 2 ? [part(d, c), 1] : [0, part(a, d)];
}

/** For each set of the pixels that are solid (1 a, 2 b, 4 c, 8 d), with the solid ones to the left. */
const CROSSINGS: readonly (readonly (readonly [Side, Side])[])[] = [
  [],
  [[0, 3]],
  [[1, 0]],
  [[1, 3]],
  [[2, 1]],
  [
    [0, 3],
    [2, 1],
  ],
  [[2, 0]],
  [[2, 3]],
  [[3, 2]],
  [[0, 2]],
  [
    [1, 0],
    [3, 2],
  ],
  [[1, 2]],
  [[3, 1]],
  [[0, 1]],
  [[3, 0]],
  [],
];
