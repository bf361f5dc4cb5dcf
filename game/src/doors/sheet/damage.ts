// damage.ts: what takes cells and bonds from a breakable panel.

import { GLASS } from './materials';
import type { Sheet } from './sheet';

export function hurt(S: Sheet, c: number, amount: number): boolean {
  if (c < 0 || !S.alive[c] || amount <= 0) return false;
  S.hp[c] -= amount;
  if (S.hp[c] > 0) return false;
  S.alive[c] = 0;
  S.dirtyMask = S.torn = true;
  S.killed.push(c);
  return true;
}

/** A bond is a line between the middles of two cells. */
export function crack(S: Sheet, pts: readonly number[], amount: number): number {
  const { nu, nv, cw, ch, bh, bv, crackT } = S;
  let broken = 0;
  for (let k = 0; k + 3 < pts.length; k += 2) {
    const [ax, ay, bx, by] = [pts[k], pts[k + 1], pts[k + 2], pts[k + 3]];
    const i0 = Math.max(0, Math.floor(Math.min(ax, bx) / cw) - 1);
    const i1 = Math.min(nu - 1, Math.floor(Math.max(ax, bx) / cw) + 1);
    const j0 = Math.max(0, Math.floor(Math.min(ay, by) / ch) - 1);
    const j1 = Math.min(nv - 1, Math.floor(Math.max(ay, by) / ch) + 1);
    for (let j = j0; j <= j1; j++) {
      for (let i = i0; i <= i1; i++) {
        const c = j * nu + i;
        const u = (i + 0.5) * cw;
        const v = (j + 0.5) * ch;
        if (i + 1 < nu && bh[c] > 0 && cross(ax, ay, bx, by, u, v, u + cw, v)) {
          bh[c] -= amount;
          crackT[2 * c] += amount;
          if (bh[c] <= 0) broken++;
        }
        if (j + 1 < nv && bv[c] > 0 && cross(ax, ay, bx, by, u, v, u, v + ch)) {
          bv[c] -= amount;
          crackT[2 * c + 1] += amount;
          if (bv[c] <= 0) broken++;
        }
      }
    }
  }
  if (broken > 0) S.torn = true;
  return broken;
}

/** Whether A to B crosses C to D. */
function cross(
  ax: number,
  ay: number,
  bx: number,
  by: number,
  cx: number,
  cy: number,
  dx: number,
  dy: number,
): boolean {
  const sideC = (bx - ax) * (cy - ay) - (by - ay) * (cx - ax) > 0;
  const sideD = (bx - ax) * (dy - ay) - (by - ay) * (dx - ax) > 0;
  if (sideC === sideD) return false;
  const sideA = (dx - cx) * (ay - cy) - (dy - cy) * (ax - cx) > 0;
  const sideB = (dx - cx) * (by - cy) - (dy - cy) * (bx - cx) > 0;
  return sideA !== sideB;
}

export function loosen(S: Sheet, c: number, amount: number): void {
  const { nu, nv, bh, bv } = S;
  const i = c % nu;
  const j = Math.floor(c / nu);
  if (i + 1 < nu) weaken(S, bh, c, amount);
  if (i > 0) weaken(S, bh, c - 1, amount);
  if (j + 1 < nv) weaken(S, bv, c, amount);
  if (j > 0) weaken(S, bv, c - nu, amount);
}

function weaken(S: Sheet, bonds: Float32Array, c: number, amount: number): void {
  const held = bonds[c] > 0;
  bonds[c] -= amount * (0.6 + 0.8 * Math.random());
  if (held && bonds[c] <= 0) S.torn = true;
}

const THIN = 0.3; // of the panel's own bonds along the line,
const NARROW = 0.2; // m: what holds a piece and is both can't carry it
const NECK_LINE = 0.002; // m

export function necks(S: Sheet, pid: number, minSide: number): number {
  const { nu, nv, cw, ch, alive, owner, rowN, colN } = S;
  const rows = new Uint32Array(nv);
  const cols = new Uint32Array(nu);
  let total = 0;
  for (let c = 0; c < alive.length; c++) {
    if (!alive[c] || owner[c] !== pid) continue;
    rows[Math.floor(c / nu)]++;
    cols[c % nu]++;
    total++;
  }
  const across = { S, pid, total, minSide };
  return (
    cutNecks({ ...across, cells: rows, whole: rowN, bonds: S.bv, width: cw, along: 1, up: nu }) +
    cutNecks({ ...across, cells: cols, whole: colN, bonds: S.bh, width: ch, along: nu, up: 1 })
  );
}

interface Lines {
  S: Sheet;
  pid: number;
  total: number; // cells of the piece
  minSide: number;
  cells: Uint32Array; // in each row
  whole: Uint16Array; // bonds from each row to the next in the whole panel
  bonds: Float32Array;
  width: number; // m, of a cell along a row
  along: number; // from a cell to the next in its row
  up: number; // and to that in the next row
}

/** Written for rows; for columns the two directions change places. */
function cutNecks({ S, pid, total, minSide, cells, whole, bonds, width, along, up }: Lines): number {
  const { alive, owner, mat } = S;
  const count = mat.length / cells.length;
  const own = (c: number) => alive[c] === 1 && owner[c] === pid;
  let cuts = 0;
  let below = 0;
  for (let line = 0; line < cells.length - 1; line++) {
    below += cells[line];
    if (below < minSide || total - below < minSide || whole[line] === 0) continue;
    const most = Math.min(THIN * whole[line], NARROW / width);
    let n = 0;
    for (let k = 0, c = line * up; k < count && n <= most; k++, c += along) {
      if (bonds[c] > 0 && own(c) && own(c + up) && mat[c] !== GLASS && mat[c + up] !== GLASS) n++;
    }
    if (n < 1 || n > most) continue;
    const cut: number[] = [];
    for (let k = 0, c = line * up; k < count; k++, c += along) {
      if (bonds[c] <= 0 || !own(c)) continue;
      bonds[c] = 0;
      if (up === 1) cut.push((line + 1) * S.cw, (k + 0.5) * S.ch);
      else cut.push((k + 0.5) * S.cw, (line + 1) * S.ch);
    }
    if (cut.length >= 4) S.drawLine(cut, NECK_LINE, 0.6);
    cuts++;
  }
  return cuts;
}
