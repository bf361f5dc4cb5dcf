// nav-search.ts: A* over the cells of the navigation grid.

import type { Nav } from './nav';

const MAX_EXPAND = 30000; // cells a search may close
const SLANT = 0.414; // what a diagonal step costs more than a straight one

/** The cells of the cheapest way from s to e, or null when there is none. */
export function search(nav: Nav, s: number, e: number): number[] | null {
  const { g, par, seen, closed } = nav;
  const stamp = ++nav.stamp;
  g[s] = 0;
  par[s] = -1;
  seen[s] = stamp;
  nav._open = 0;
  push(nav, s, 0);
  for (let expanded = 0; nav._open > 0; ) {
    const k = pop(nav);
    if (closed[k] === stamp) continue; // an older, longer way to a cell that is done
    closed[k] = stamp;
    if (k === e) return trace(nav, e);
    if (++expanded > MAX_EXPAND) return null;
    expand(nav, k, e);
  }
  return null;
}

/** Goes on from cell k, which is done, to the eight around it. */
function expand(nav: Nav, k: number, e: number): void {
  const { N, walk, cost, g, par, seen, closed, stamp } = nav;
  const ki = k % N;
  const kj = (k - ki) / N;
  const ei = e % N;
  const ej = (e - ei) / N;
  for (let j = Math.max(0, kj - 1); j <= Math.min(N - 1, kj + 1); j++) {
    for (let i = Math.max(0, ki - 1); i <= Math.min(N - 1, ki + 1); i++) {
      const n = j * N + i;
      if (!walk[n] || closed[n] === stamp) continue; // k itself is closed
      const diagonal = i !== ki && j !== kj;
      // Both cells beside a diagonal step must be free, or the way would cut a wall's corner.
      if (diagonal && !(walk[kj * N + i] && walk[j * N + ki])) continue;
      const way = g[k] + (diagonal ? 1 + SLANT : 1) * cost[n];
      if (seen[n] === stamp && way >= g[n]) continue;
      seen[n] = stamp;
      g[n] = way;
      par[n] = k;
      push(nav, n, way + octile(Math.abs(i - ei), Math.abs(j - ej)));
    }
  }
}

/** Cost of the way over a free field to a cell so many columns and rows away. */
function octile(di: number, dj: number): number {
  return di > dj ? di + SLANT * dj : dj + SLANT * di;
}

function trace({ par }: Nav, end: number): number[] {
  const cells: number[] = [];
  for (let k = end; k >= 0; k = par[k]) cells.push(k);
  return cells.reverse();
}

// The open list: a binary heap, the smallest key on top

function push(nav: Nav, cell: number, key: number): void {
  if (nav._open === nav.heap.length) growHeap(nav);
  const { heap, hf } = nav;
  let p = nav._open++;
  while (p > 0) {
    const up = (p - 1) >> 1;
    if (hf[up] <= key) break;
    heap[p] = heap[up];
    hf[p] = hf[up];
    p = up;
  }
  heap[p] = cell;
  hf[p] = key;
}

function pop(nav: Nav): number {
  const { heap, hf } = nav;
  const top = heap[0];
  const last = --nav._open;
  const cell = heap[last];
  const key = hf[last];
  let p = 0;
  for (let child = 1; child < last; child = 2 * p + 1) {
    if (child + 1 < last && hf[child + 1] < hf[child]) child++;
    if (hf[child] >= key) break;
    heap[p] = heap[child];
    hf[p] = hf[child];
    p = child;
  }
  heap[p] = cell;
  hf[p] = key;
  return top;
}

// A cell may wait in the list more than once, so a small maze can need more entries than it has cells.
function growHeap(nav: Nav): void {
  const heap = new Int32Array(nav.heap.length * 2);
  const hf = new Float32Array(heap.length);
  heap.set(nav.heap);
  hf.set(nav.hf);
  nav.heap = heap;
  nav.hf = hf;
}
