// nav.ts: how people and animals find their way around walls, pools and locked doors.
// A grid of walkable cells over the whole field, A* on it, and the path pulled straight. What moves
// (cars, other people) is not in the grid: creatures dodge it themselves.

import type { DoorSpec } from './course';
import type { World } from './world';

const C = 0.5; // m, side of a cell
const CLEAR = 0.3; // m: a cell is walkable when a circle of this radius fits at its centre
const WALL_NEAR = 0.8; // m: closer than this to an obstacle a cell costs more, so paths keep to the middle
const WALL_COST = 3;
const MAX_EXPAND = 30000; // cells a search may close
const BUDGET = 4; // searches a frame, over all creatures
const SLANT = 0.414; // what a diagonal step costs more than a straight one
const FREE = 1;
const GAP = 2; // only through the middle of a doorway, never in passing on a straight line
const RINGS = 6; // cells around a blocked point that are looked at for a walkable one

const SAMPLE = C / 4; // m between the samples of a line test
const LEEWAY = 0.35; // m of a line's start left untested, so that whoever leans on a wall sees out

const PLAN_AGE = 2.5; // s
const PLAN_DRIFT = 0.8; // m the destination may move before the plan is made anew
const REACHED = 0.45; // m

/** A creature's way to its destination. */
export interface NavPlan {
  dx: number; // the destination it was made for
  dz: number;
  t: number; // s, the creature's clock when it was made
  pts: number[] | null; // x, z, x, z ...; null when there is no way
  i: number; // waypoint steered at
}

/** Whoever walks by the grid: it keeps its plan itself. */
export interface NavWalker {
  time?: number; // s
  _nav?: NavPlan | null;
}

interface Spot {
  x: number;
  z: number;
}

interface SteerPoint {
  set(x: number, y: number, z: number): unknown;
}

export class Nav {
  readonly W: Pick<World, 'half' | 'blocked' | 'inHole' | 'doorSpecs'>;
  ready = false; // set false by whoever opens or closes a way for good: the next question rebuilds the grid
  off = false; // on a map whose aisles are too narrow for the grid
  budget = BUDGET;

  // The grid: cell (i, j) has the index j N + i and its centre at x0 + (i + 0.5) C, x0 + (j + 0.5) C.
  N = 0;
  x0 = 0; // m, lowest corner on both axes
  walk = new Uint8Array(0); // 0 blocked, FREE or GAP
  cost = new Float32Array(0); // of entering a cell
  area: Int32Array = new Int32Array(0); // the stretch of connected cells that a cell belongs to
  private readonly gaps = new Map<number, Spot>(); // where the cells of narrow doorways let somebody through
  private panes: DoorSpec[] = [];

  // The search. A cell counts as seen or closed when its mark equals `stamp`, so nothing is ever cleared.
  stamp = 0;
  g = new Float32Array(0); // cost from the start
  par = new Int32Array(0); // the cell before, -1 at the start
  seen = new Uint32Array(0);
  closed = new Uint32Array(0);
  // Open list: a binary min-heap of cells and their keys. A cell whose way improves is pushed again.
  heap = new Int32Array(0);
  hf = new Float32Array(0);
  private open = 0; // entries in the heap

  constructor(world: Nav['W']) {
    this.W = world;
  }

  /** At the start of every frame. */
  frame(): void {
    this.budget = BUDGET;
  }

  /** The point that creature `h` at `pos` should head for now on its way to `dest`. */
  waypoint<T extends SteerPoint>(h: NavWalker, pos: Spot, dest: Spot, out: T): T {
    if (this.off) return head(out, dest.x, dest.z);
    if (this.clear(pos.x, pos.z, dest.x, dest.z)) {
      h._nav = null;
      return head(out, dest.x, dest.z);
    }
    const t = h.time ?? 0;
    if (this.budget > 0 && stale(h._nav, dest, t)) {
      this.budget--;
      h._nav = { dx: dest.x, dz: dest.z, t, pts: this.path(pos.x, pos.z, dest.x, dest.z), i: 0 };
    }
    const plan = h._nav;
    if (!plan?.pts) return head(out, dest.x, dest.z);
    this.advance(plan, plan.pts, pos);
    return head(out, plan.pts[plan.i * 2], plan.pts[plan.i * 2 + 1]);
  }

  /** Whether the straight line from a to b stays on walkable cells. */
  clear(ax: number, az: number, bx: number, bz: number): boolean {
    if (!this.ready) this._build();
    const length = Math.hypot(bx - ax, bz - az);
    const n = Math.ceil(length / SAMPLE);
    for (let s = 1; s <= n; s++) {
      const t = s / n;
      if (t * length < LEEWAY) continue;
      const k = this._cellOf(ax + (bx - ax) * t, az + (bz - az) * t);
      if (k < 0 || this.walk[k] !== FREE) return false;
    }
    return true;
  }

  /** The way from a to b as x, z, x, z ..., ending with b itself, or null when there is none. */
  path(ax: number, az: number, bx: number, bz: number): number[] | null {
    if (!this.ready) this._build();
    const start = this._nearestWalk(ax, az);
    const end = this._nearestWalk(bx, bz);
    if (start < 0 || end < 0 || this.area[start] !== this.area[end] || !this.search(start, end)) return null;
    const way = this.pullStraight(ax, az, this.trace(end));
    way.push(bx, bz);
    return way;
  }

  _build(): void {
    const { half } = this.W;
    const N = Math.ceil((2 * half) / C);
    const cells = N * N;
    this.N = N;
    this.x0 = -half;
    this.walk = new Uint8Array(cells);
    this.cost = new Float32Array(cells);
    this.panes = this.W.doorSpecs.filter(({ kind }) => kind === 'pane');
    for (let k = 0; k < cells; k++) {
      const { x, z } = this.centre(k);
      const open = this.fits(x, z, WALL_NEAR); // most cells are, and need no second look
      if (!open && !this.fits(x, z, CLEAR)) continue;
      this.walk[k] = FREE;
      this.cost[k] = open ? 1 : WALL_COST;
    }
    this.openGaps();
    this.area = areas(this.walk, N);
    this.g = new Float32Array(cells);
    this.par = new Int32Array(cells);
    this.seen = new Uint32Array(cells);
    this.closed = new Uint32Array(cells);
    this.heap = new Int32Array(cells);
    this.hf = new Float32Array(cells);
    this.stamp = 0;
    this.ready = true;
  }

  private fits(x: number, z: number, r: number): boolean {
    if (this.W.blocked(x, z, r) || this.W.inHole(x, z)) return false;
    for (const pane of this.panes) if (paneBlocks(pane, x, z, r)) return false;
    return true;
  }

  // A doorway of 0.95 m can lie so that the cells on both sides of its middle are too near the posts. Where
  // a circle fits between two blocked cells, both lead through that point.
  private openGaps(): void {
    const { N, walk, gaps } = this;
    gaps.clear();
    const tryGap = (k: number, next: number, x: number, z: number): void => {
      if (walk[next] || !this.fits(x, z, CLEAR)) return;
      for (const cell of [k, next]) if (!gaps.has(cell)) gaps.set(cell, { x, z });
    };
    for (let k = 0; k < walk.length; k++) {
      if (walk[k]) continue;
      const { x, z } = this.centre(k);
      if ((k + 1) % N > 0) tryGap(k, k + 1, x + C / 2, z);
      if (k + N < walk.length) tryGap(k, k + N, x, z + C / 2);
    }
    for (const k of gaps.keys()) {
      walk[k] = GAP;
      this.cost[k] = WALL_COST;
    }
  }

  _cellOf(x: number, z: number): number {
    const { N, x0 } = this;
    const i = Math.floor((x - x0) / C);
    const j = Math.floor((z - x0) / C);
    return i < 0 || j < 0 || i >= N || j >= N ? -1 : j * N + i;
  }

  /** The point's own cell, or the nearest walkable one within 3 m, for who stands on a box or against a wall. */
  _nearestWalk(x: number, z: number): number {
    const { N, x0, walk } = this;
    const own = this._cellOf(x, z);
    if (own >= 0 && walk[own]) return own;
    const ci = Math.floor((x - x0) / C);
    const cj = Math.floor((z - x0) / C);
    for (let r = 1; r <= RINGS; r++) {
      let best = -1;
      let nearest = Infinity;
      for (let dj = -r; dj <= r; dj++) {
        const inside = Math.abs(dj) < r;
        for (let di = -r; di <= r; di += inside ? 2 * r : 1) {
          const i = ci + di;
          const j = cj + dj;
          if (i < 0 || j < 0 || i >= N || j >= N || !walk[j * N + i]) continue;
          const d = di * di + dj * dj;
          if (d < nearest) {
            nearest = d;
            best = j * N + i;
          }
        }
      }
      if (best >= 0) return best;
    }
    return -1;
  }

  private centre(cell: number): Spot {
    const i = cell % this.N;
    const j = (cell - i) / this.N;
    return { x: this.x0 + (i + 0.5) * C, z: this.x0 + (j + 0.5) * C };
  }

  /** A* from cell s to cell e; the way found is in `par`. */
  private search(s: number, e: number): boolean {
    const { N, walk, cost, g, par, seen, closed } = this;
    const ei = e % N;
    const ej = (e - ei) / N;
    const stamp = ++this.stamp;
    this.open = 0;
    g[s] = 0;
    par[s] = -1;
    seen[s] = stamp;
    this.push(s, octile(s % N, Math.floor(s / N), ei, ej));
    for (let expanded = 0; this.open > 0; ) {
      const k = this.pop();
      if (closed[k] === stamp) continue; // an older, longer way to a cell that is done
      closed[k] = stamp;
      if (k === e) return true;
      if (++expanded > MAX_EXPAND) return false;
      const ki = k % N;
      const kj = (k - ki) / N;
      for (let dj = -1; dj <= 1; dj++) {
        const j = kj + dj;
        if (j < 0 || j >= N) continue;
        for (let di = -1; di <= 1; di++) {
          const i = ki + di;
          const n = j * N + i;
          if (i < 0 || i >= N || !walk[n] || closed[n] === stamp) continue; // k itself is closed
          const diagonal = di !== 0 && dj !== 0;
          // Both cells beside a diagonal step must be free, or the way would cut a wall's corner.
          if (diagonal && !(walk[kj * N + i] && walk[j * N + ki])) continue;
          const way = g[k] + (diagonal ? 1 + SLANT : 1) * cost[n];
          if (seen[n] === stamp && way >= g[n]) continue;
          seen[n] = stamp;
          g[n] = way;
          par[n] = k;
          this.push(n, way + octile(i, j, ei, ej));
        }
      }
    }
    return false;
  }

  private push(cell: number, key: number): void {
    if (this.open === this.heap.length) this.growHeap();
    const { heap, hf } = this;
    let p = this.open++;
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

  private pop(): number {
    const { heap, hf } = this;
    const top = heap[0];
    const last = --this.open;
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
  private growHeap(): void {
    const heap = new Int32Array(this.heap.length * 2);
    const hf = new Float32Array(heap.length);
    heap.set(this.heap);
    hf.set(this.hf);
    this.heap = heap;
    this.hf = hf;
  }

  private trace(end: number): number[] {
    const cells: number[] = [];
    for (let k = end; k >= 0; k = this.par[k]) cells.push(k);
    return cells.reverse();
  }

  /** Leaves out every cell that can be passed in a straight line, seen from the last corner kept. */
  private pullStraight(ax: number, az: number, cells: number[]): number[] {
    const corners = cells.map((k) => this.gaps.get(k) ?? this.centre(k));
    const way: number[] = [];
    const last = cells.length - 1;
    for (let q = 0; q < last; ) {
      let far = last;
      while (far > q + 1 && !this.clear(ax, az, corners[far].x, corners[far].z)) far--;
      ax = corners[far].x;
      az = corners[far].z;
      way.push(ax, az);
      q = far;
    }
    return way;
  }

  private advance(plan: NavPlan, pts: number[], pos: Spot): void {
    for (const last = pts.length / 2 - 1; plan.i < last; plan.i++) {
      const o = plan.i * 2;
      const reached = Math.hypot(pts[o] - pos.x, pts[o + 1] - pos.z) < REACHED;
      if (!reached && !this.clear(pos.x, pos.z, pts[o + 2], pts[o + 3])) return;
    }
  }
}

// The doors report only what nobody can open, but people don't walk through free-standing glass either.
function paneBlocks(
  { x: px, z: pz, y = 0, yaw = 0, w, h }: DoorSpec,
  x: number,
  z: number,
  r: number,
): boolean {
  if (y > 1.9 || y + h < 0.25) return false; // overhead, or low enough to step over
  const ux = Math.cos(yaw);
  const uz = -Math.sin(yaw);
  const along = Math.min(Math.max((x - px) * ux + (z - pz) * uz, 0), w);
  return (x - px - ux * along) ** 2 + (z - pz - uz * along) ** 2 < r * r;
}

// Numbers the stretches of walkable cells that hang together, from 1. Without it, whoever wants into a locked
// room would search the whole field (6 ms on the lab) every time. A diagonal step needs free cells on both
// sides, so it never joins what straight steps don't.
function areas(walk: Uint8Array, N: number): Int32Array {
  const area = new Int32Array(walk.length);
  const open: number[] = [];
  const reach = (k: number, n: number): void => {
    if (!walk[k] || area[k]) return;
    area[k] = n;
    open.push(k);
  };
  for (let first = 0, n = 1; first < walk.length; first++) {
    reach(first, n);
    if (!open.length) continue;
    for (let k = open.pop(); k !== undefined; k = open.pop()) {
      if (k % N > 0) reach(k - 1, n);
      if ((k + 1) % N > 0) reach(k + 1, n);
      if (k >= N) reach(k - N, n);
      if (k + N < walk.length) reach(k + N, n);
    }
    n++;
  }
  return area;
}

function stale(plan: NavPlan | null | undefined, dest: Spot, t: number): boolean {
  if (!plan) return true;
  return Math.hypot(plan.dx - dest.x, plan.dz - dest.z) > PLAN_DRIFT || t - plan.t > PLAN_AGE;
}

function head<T extends SteerPoint>(out: T, x: number, z: number): T {
  out.set(x, 0, z);
  return out;
}

/** Cells from (i, j) to (ei, ej) over a free field. */
function octile(i: number, j: number, ei: number, ej: number): number {
  const a = Math.abs(i - ei);
  const b = Math.abs(j - ej);
  return a > b ? a + SLANT * b : b + SLANT * a;
}
