// charred.ts: holes that were burnt into a panel. Fire eats on evenly: whatever cells it took, the edge runs smoothly
// between their middles, frayed by what is finer than a cell.

import { clamp01 } from '../../core/maths';
import { noise2 } from '../../core/noise';
import { GLASS } from './materials';
import { BURNT } from './melted';
import type { Sheet } from './sheet';

/** Writes how solid the mask is around all cells that fire took: a hole is where less than half is left. */
export function charBurns(S: Sheet, burnt: Uint8Array, solid: Uint8Array): void {
  const { nu, nv, TW, TH, cw, ch } = S;
  const [px, py] = [TW / nu, TH / nv];
  const across = spline(px);
  const up = spline(py);
  const { left, right, low, high } = around(S, burnt);
  for (let j = low; j <= high; j++) {
    for (let i = left; i <= right; i++) {
      if (!takeLeft(S, burnt, i, j)) continue;
      const most = Math.max(...kept);
      for (let y = 0; y < py; y++) {
        const first = (j * py + y) * TW + i * px;
        if (most === 0) solid.fill(0, first, first + px);
        for (let x = 0; most > 0 && x < px; x++) {
          const s = blend(across, 3 * x, up, 3 * y);
          const f = fray((i + (x + 0.5) / px) * cw, (j + (y + 0.5) / py) * ch);
          solid[first + x] = Math.round(255 * clamp01(s + 4 * s * (1 - s) * f)); // it frays at its edge alone
        }
      }
    }
  }
}

const kept = new Float32Array(9); // what is left of a cell and those around it, row by row

function blend(across: Float32Array, x: number, up: Float32Array, y: number): number {
  let sum = 0;
  for (let row = 0; row < 3; row++) {
    const k = 3 * row;
    sum += up[y + row] * (across[x] * kept[k] + across[x + 1] * kept[k + 1] + across[x + 2] * kept[k + 2]);
  }
  return sum;
}

const FRAYS = [
  { size: 0.045, deep: 0.22 }, // m; share of the wood
  { size: 0.017, deep: 0.15 },
];

/** Of longer fibres along the grain. */
function fray(u: number, v: number): number {
  let sum = 0;
  for (const { size, deep } of FRAYS) sum += deep * (noise2(u / size, v / (1.6 * size)) - 0.5);
  return sum;
}

/** Of the last, this and the next cell at each pixel of a cell: a quadratic B-spline over their middles. */
function spline(pixels: number): Float32Array {
  const weights = new Float32Array(3 * pixels);
  for (let k = 0; k < pixels; k++) {
    const f = (k + 0.5) / pixels - 0.5;
    weights[3 * k] = 0.5 * (0.5 - f) ** 2;
    weights[3 * k + 1] = 0.75 - f * f;
    weights[3 * k + 2] = 0.5 * (0.5 + f) ** 2;
  }
  return weights;
}

// What counts as left of a cell. One that has just gone and its neighbour that goes next differ little, and the edge runs
// between them where the wood's strength is used up, not where cells meet.
const JUST_GONE = 0.38;
const STILL_THERE = 0.62;
const WHOLE = 0.5; // of its strength, from which on a cell counts as untouched, and below zero as long gone

/** False where fire has taken none of them. Beyond the panel's edge, and where its glass begins, all goes on as at it. */
function takeLeft(S: Sheet, burnt: Uint8Array, i: number, j: number): boolean {
  const { nu, nv, hp, mat } = S;
  const here = j * nu + i;
  const shotAway = S.alive[here]; // a hole beside it eats no wood, and leaves no crumbs of what burnt
  let any = false;
  for (let k = 0; k < 9; k++) {
    const a = Math.min(nu - 1, Math.max(0, i + (k % 3) - 1));
    const b = Math.min(nv - 1, Math.max(0, j + Math.floor(k / 3) - 1));
    const c = mat[b * nu + a] === GLASS ? here : b * nu + a;
    const gone = burnt[c] === BURNT;
    const share = Math.min(1, Math.abs(hp[c]) / (WHOLE * S.full(mat[c])));
    if (gone) kept[k] = JUST_GONE * (1 - share);
    else kept[k] = S.alive[c] ? STILL_THERE + (1 - STILL_THERE) * share : shotAway;
    any ||= gone;
  }
  return any;
}

interface Cells {
  left: number;
  right: number;
  low: number;
  high: number;
}

/** All that fire took, and one more to each side. */
function around({ nu, nv }: Sheet, burnt: Uint8Array): Cells {
  const cells = { left: nu, right: -1, low: nv, high: -1 };
  for (let c = 0; c < burnt.length; c++) {
    if (burnt[c] !== BURNT) continue;
    const i = c % nu;
    const j = (c - i) / nu;
    cells.left = Math.min(cells.left, i - 1);
    cells.right = Math.max(cells.right, i + 1);
    cells.low = Math.min(cells.low, j - 1);
    cells.high = Math.max(cells.high, j + 1);
  }
  cells.left = Math.max(0, cells.left);
  cells.low = Math.max(0, cells.low);
  cells.right = Math.min(nu - 1, cells.right);
  cells.high = Math.min(nv - 1, cells.high);
  return cells;
}

export function isBesideBurn({ nu, nv, burnt }: Sheet, c: number): boolean {
  if (!burnt) return false;
  const i = c % nu;
  return (
    (i > 0 && burnt[c - 1] === BURNT) ||
    (i < nu - 1 && burnt[c + 1] === BURNT) ||
    (c >= nu && burnt[c - nu] === BURNT) ||
    (c < nu * (nv - 1) && burnt[c + nu] === BURNT)
  );
}

/** What fire has reached from both sides goes too: a strip of single cells would be too thin to be seen. */
export function burnStrips(S: Sheet, pid: number): void {
  const { nu, nv, alive, owner, mat, burnt } = S;
  const open = (a: number, b: number) => !alive[a] && !alive[b] && Boolean(burnt?.[a] || burnt?.[b]);
  for (let before = -1; before < S.killed.length; ) {
    before = S.killed.length;
    for (let c = 0; c < alive.length; c++) {
      if (!alive[c] || owner[c] !== pid || mat[c] === GLASS) continue;
      const i = c % nu;
      const across = i > 0 && i < nu - 1 && open(c - 1, c + 1);
      const along = c >= nu && c < nu * (nv - 1) && open(c - nu, c + nu);
      if (across || along) S.burn(c, S.hp[c]);
    }
  }
}

/** Whose is what fire has left at a pixel of the mask: the piece's whose wood is nearest. */
export function heirOf({ nu, nv, TW, TH, pix, alive, owner, mat }: Sheet, k: number): number {
  const x = (((k % TW) + 0.5) * nu) / TW; // in cells
  const y = ((Math.floor(k / TW) + 0.5) * nv) / TH;
  const i = pix[k] % nu;
  const j = Math.floor(pix[k] / nu);
  let heir = owner[pix[k]];
  let least = Number.POSITIVE_INFINITY;
  for (let b = Math.max(0, j - 1); b <= Math.min(nv - 1, j + 1); b++) {
    for (let a = Math.max(0, i - 1); a <= Math.min(nu - 1, i + 1); a++) {
      const c = b * nu + a;
      const away = (a + 0.5 - x) ** 2 + (b + 0.5 - y) ** 2;
      if (!alive[c] || mat[c] === GLASS || away >= least) continue;
      least = away;
      heir = owner[c];
    }
  }
  return heir;
}
