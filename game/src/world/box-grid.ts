// box-grid.ts: the grid of 2 m cells, seen from above, that finds the boxes near a place.

import type { World } from './world';

const MARGIN = 0.1; // m around a box that count as near it
const LAST_STAMP = 0x3fffffff; // reached after a few hours of play

export function buildGrid(W: World): void {
  const n = Math.ceil(((W.half + 1) * 2) / W._gridC);
  W._gridN = n;
  W._segSeen = new Uint32Array(W.boxCount);
  W._segStamp = 0;
  W._cellStart = new Int32Array(n * n + 1);
  forEachCell(W, (cell) => W._cellStart[cell + 1]++);
  for (let c = 0; c < n * n; c++) W._cellStart[c + 1] += W._cellStart[c];
  W._cellItems = new Int32Array(W._cellStart[n * n]);
  const next = W._cellStart.slice();
  forEachCell(W, (cell, box) => {
    W._cellItems[next[cell]++] = box;
  });
}

function forEachCell(W: World, visit: (cell: number, box: number) => void): void {
  for (let i = 0; i < W.boxCount; i++) {
    const k = i * 6;
    const c1 = W._cell(W.boxes[k + 3] + MARGIN);
    const r1 = W._cell(W.boxes[k + 5] + MARGIN);
    for (let r = W._cell(W.boxes[k + 2] - MARGIN); r <= r1; r++) {
      for (let c = W._cell(W.boxes[k] - MARGIN); c <= c1; c++) visit(r * W._gridN + c, i);
    }
  }
}

/** A number that marks the boxes one query has met. Starts again before it outgrows a small integer. */
export function newStamp(W: World): number {
  if (W._segStamp === LAST_STAMP) {
    W._segStamp = 0;
    W._segSeen.fill(0);
  }
  return ++W._segStamp;
}

export function boxesIn(
  W: World,
  x0: number,
  z0: number,
  x1: number,
  z1: number,
  out: Int32Array,
  max: number,
): number {
  const { _cellStart, _cellItems, _segSeen, _gridN } = W;
  const ca = W._cell(x0);
  const cb = W._cell(x1);
  const ra = W._cell(z0);
  const rb = W._cell(z1);
  const stamp = newStamp(W);
  let count = 0;
  for (let row = ra; row <= rb; row++) {
    for (let cell = row * _gridN + ca; cell <= row * _gridN + cb; cell++) {
      for (let k = _cellStart[cell]; k < _cellStart[cell + 1]; k++) {
        const box = _cellItems[k];
        if (_segSeen[box] === stamp) continue;
        if (count >= max) return count;
        _segSeen[box] = stamp;
        out[count++] = box;
      }
    }
  }
  return count;
}
