// nav.ts: how people and animals find their way around walls, pools and locked doors.
// A grid of walkable cells over the whole field, A* on it, and the path pulled straight. What moves
// (cars, other people) is not in the grid: creatures dodge it themselves.

import { hasRoom } from '../core/frame-time';
import { flat } from '../core/maths';
import { type Aisle, IN_AISLE, isBeside, wayByAisle } from './aisle';
import type { FloorPoint } from './course';
import { CELL, centre, type Field, FREE, type Grid, GridDraft } from './nav-grid';
import { search } from './nav-search';

const BUDGET = 4; // searches a frame, over all creatures
const COVER_SEARCH = 2; // what a look for cover takes of that: it casts a hundred rays
const PATIENCE = 2; // frames without room for one
const LAID = 4000; // cells of a new grid a frame: the lab's has 57,600
const SAME_EXIT = 3; // cells between which somebody leaves the grid to one place
const RINGS = 6; // cells around a blocked point that are looked at for a walkable one

const SAMPLE = CELL / 4; // m between the samples of a line test
const LEEWAY = 0.35; // m of a line's start left untested, so that whoever leans on a wall sees out

const PLAN_AGE = 2.5; // s
const PLAN_DRIFT = 0.8; // m the destination may move before the plan is made anew
const REACHED = 0.45; // m

const LOOKS = 0.15; // s between two looks along the same line: who walks on a free one stays on it
const SAME = 0.3; // m that its end may move meanwhile

/** A creature's way to its destination. */
export interface NavPlan {
  dx: number; // the destination it was made for
  dz: number;
  t: number; // s, the creature's clock when it was made
  pts: number[] | null; // x, z, x, z ...; null when there is no way
  i: number; // waypoint steered at
  lookT: number; // s, the creature's clock when it last looked past that one
}

/** Whether a creature could go straight to a destination when it last looked. */
interface Sightline {
  x: number;
  z: number;
  t: number; // s, the creature's clock
  free: boolean;
}

/** Whoever walks by the grid: it keeps its plan itself. */
export interface NavWalker {
  time?: number; // s
  _nav?: NavPlan | null;
  _line?: Sightline;
}

interface SteerPoint {
  set(x: number, y: number, z: number): unknown;
}

export class Nav {
  readonly W: Field;
  private current = false; // the grid
  private coming: GridDraft | null = null;
  private outdated = false; // a way has changed since `coming` was begun
  private changed = false; // a way has, since the scene was new
  private asNew: Grid | null = null; // of the new scene
  off = false; // on a map whose aisles are too narrow for the grid
  aisle: Aisle | null = null; // there: everybody goes by it instead
  budget = BUDGET;
  private refused = false; // a look for cover in this frame, for want of room
  private looked = false; // somebody has, in this frame
  private waited = 0; // frames without room since

  // The grid, see there
  N = 0;
  x0 = 0; // m
  walk: Uint8Array = new Uint8Array(0);
  cost: Float32Array = new Float32Array(0);
  area: Int32Array = new Int32Array(0);
  _gaps = new Map<number, FloorPoint>();

  // The search. A cell counts as seen or closed when its mark equals `stamp`, so nothing is ever cleared.
  stamp = 0;
  g = new Float32Array(0); // cost from the start
  par = new Int32Array(0); // the cell before, -1 at the start
  seen = new Uint32Array(0);
  closed = new Uint32Array(0);
  // Open list: a binary min-heap of cells and their keys. A cell whose way improves is pushed again.
  heap = new Int32Array(0);
  hf = new Float32Array(0);
  _open = 0; // entries in the heap

  constructor(world: Nav['W']) {
    this.W = world;
  }

  /**
   * Set false by whoever opens or closes a way for good: the grid is laid anew over the next frames. Until then people go by
   * the old one, if there is any.
   */
  get ready(): boolean {
    return this.current;
  }

  set ready(is: boolean) {
    this.current = is;
    if (is) this.coming = null;
    else this.changed = true;
    this.outdated = this.coming !== null;
  }

  /**
   * After a reset of the scene nobody goes by the old grid, but by that of the scene when it was new, until another is laid.
   * Without that one the next question lays it at once, which takes 20 ms.
   */
  forget(): void {
    this.coming = null;
    this.N = 0;
    if (this.asNew) this.use(this.asNew);
    this.ready = false;
    this.changed = false;
  }

  /** At the start of every frame. */
  frame(): void {
    this.budget = BUDGET;
    if (this.looked) this.waited = 0;
    else if (this.refused) this.waited++;
    this.refused = this.looked = false;
    if (this.off) return;
    for (let cells = 0; cells < LAID && !this.current; ) cells += this.goOn(LAID);
  }

  /** Whether somebody may look for cover now. A shot frightens many at once, and an explosion's frame is full anyhow. */
  mayLook(): boolean {
    if (this.budget < COVER_SEARCH) return false;
    this.refused ||= !hasRoom() && this.waited < PATIENCE;
    return !this.refused;
  }

  /** For such a look, of what was left `before` it: the ways there need searches, too. */
  pay(before: number): void {
    this.budget = Math.min(this.budget, before - COVER_SEARCH);
    this.looked = true;
  }

  /** The point that creature `h` at `pos` should head for now on its way to `dest`. */
  waypoint<T extends SteerPoint>(h: NavWalker, pos: FloorPoint, dest: FloorPoint, out: T): T {
    if (this.off && !this.aisle) return head(out, dest.x, dest.z);
    const t = h.time ?? 0;
    if (this.straight(h, pos, dest, t)) {
      h._nav = null;
      return head(out, dest.x, dest.z);
    }
    if (this.budget > 0 && stale(h._nav, dest, t)) {
      this.budget--;
      h._nav = { dx: dest.x, dz: dest.z, t, pts: this.path(pos.x, pos.z, dest.x, dest.z), i: 0, lookT: 0 };
    }
    const plan = h._nav;
    if (!plan?.pts) return head(out, dest.x, dest.z);
    this.advance(plan, plan.pts, pos, t);
    return head(out, plan.pts[plan.i * 2], plan.pts[plan.i * 2 + 1]);
  }

  private straight(h: NavWalker, pos: FloorPoint, dest: FloorPoint, t: number): boolean {
    h._line ??= { x: 0, z: 0, t: Number.NEGATIVE_INFINITY, free: false };
    const line = h._line;
    const known = t > line.t && t < line.t + LOOKS && flat(line.x - dest.x, line.z - dest.z) < SAME;
    if (known) return line.free;
    line.x = dest.x;
    line.z = dest.z;
    line.t = t;
    line.free = this.clear(pos.x, pos.z, dest.x, dest.z);
    return line.free;
  }

  /** Whether the straight line from a to b stays on walkable cells. */
  clear(ax: number, az: number, bx: number, bz: number): boolean {
    if (this.aisle) return isBeside(this.aisle, ax, az, bx, bz);
    if (this.N === 0) this._build();
    const length = flat(bx - ax, bz - az);
    const n = Math.ceil(length / SAMPLE);
    for (let s = 1; s <= n; s++) {
      const t = s / n;
      if (t * length < LEEWAY) continue;
      const k = this._cellOf(ax + (bx - ax) * t, az + (bz - az) * t);
      if (k < 0 || this.walk[k] !== FREE) return false;
    }
    return true;
  }

  /** Whether any way leads from a to b, without a search for it. `rings`: cells that either may lie beside the ways. */
  joined(ax: number, az: number, bx: number, bz: number, rings = RINGS): boolean {
    if (this.off) return true;
    if (this.N === 0) this._build();
    return this.connected(this._nearestWalk(ax, az, rings), this._nearestWalk(bx, bz, rings));
  }

  /** The way from a to b as x, z, x, z ..., ending with b itself, or null when there is none. */
  path(ax: number, az: number, bx: number, bz: number): number[] | null {
    if (this.aisle) return wayByAisle(this.aisle, ax, az, bx, bz);
    if (this.N === 0) this._build();
    const start = this._nearestWalk(ax, az);
    const end = this._nearestWalk(bx, bz);
    if (!this.connected(start, end)) return null;
    const cells = search(this, start, end);
    if (cells && this.isPastLast(ax, az, cells, bx, bz)) return [bx, bz];
    return cells && [...this.pullStraight(ax, az, cells), bx, bz];
  }

  /** Whether somebody has left the grid where its way ends, and is nearer to b than that: in a doorway, say. */
  private isPastLast(ax: number, az: number, cells: number[], bx: number, bz: number): boolean {
    if (cells.length > SAME_EXIT || this._cellOf(ax, az) === cells[0]) return false;
    const { x, z } = this.pointOf(cells[cells.length - 1]);
    return flat(bx - ax, bz - az) < flat(bx - x, bz - z);
  }

  _build(): void {
    while (!this.ready) this.goOn(Number.POSITIVE_INFINITY);
  }

  /** Returns how many cells that was. */
  private goOn(most: number): number {
    this.coming ??= new GridDraft(this.W);
    const cells = Math.min(most, this.coming.grid.walk.length);
    if (this.coming.goOn(cells)) this.take(this.coming);
    return cells;
  }

  private take({ grid }: GridDraft): void {
    this.use(grid);
    if (!this.changed) this.asNew = grid;
    this.coming = null;
    this.current = !this.outdated; // if a way has changed meanwhile, the next one begins
    this.outdated = false;
  }

  private use({ N, x0, walk, cost, area, gaps }: Grid): void {
    this.N = N;
    this.x0 = x0;
    this.walk = walk;
    this.cost = cost;
    this.area = area;
    this._gaps = gaps;
    const cells = N * N;
    this.g = new Float32Array(cells);
    this.par = new Int32Array(cells);
    this.seen = new Uint32Array(cells);
    this.closed = new Uint32Array(cells);
    this.heap = new Int32Array(cells);
    this.hf = new Float32Array(cells);
    this.stamp = 0;
  }

  _cellOf(x: number, z: number): number {
    const { N, x0 } = this;
    const i = Math.floor((x - x0) / CELL);
    const j = Math.floor((z - x0) / CELL);
    return i < 0 || j < 0 || i >= N || j >= N ? -1 : j * N + i;
  }

  /** The point's own cell, or the nearest walkable one, for who stands on a box or against a wall. */
  _nearestWalk(x: number, z: number, rings = RINGS): number {
    const own = this._cellOf(x, z);
    if (own >= 0 && this.walk[own]) return own;
    for (let r = 1; r <= rings; r++) {
      const k = this.nearestInRing(x, z, r);
      if (k >= 0) return k;
    }
    return -1;
  }

  /** Where people pass through a cell. */
  private pointOf(k: number): FloorPoint {
    return this._gaps.get(k) ?? centre(this, k);
  }

  /**
   * Of the walkable cells r columns or rows away from the point's own; -1 for none. Measured from the point itself: of two
   * on either side of a thin wall, the one on its own side is nearer.
   */
  private nearestInRing(x: number, z: number, r: number): number {
    let best = -1;
    let nearest = Number.POSITIVE_INFINITY;
    for (let dj = -r; dj <= r; dj++) {
      for (let di = -r; di <= r; di++) {
        if (Math.max(Math.abs(di), Math.abs(dj)) < r) continue;
        const k = this._cellOf(x + di * CELL, z + dj * CELL);
        if (k < 0 || !this.walk[k]) continue;
        const at = this.pointOf(k);
        const d = flat(at.x - x, at.z - z);
        if (d >= nearest) continue;
        nearest = d;
        best = k;
      }
    }
    return best;
  }

  private connected(start: number, end: number): boolean {
    return start >= 0 && end >= 0 && this.area[start] === this.area[end];
  }

  /** Leaves out every cell that can be passed in a straight line, seen from the last corner kept. */
  private pullStraight(ax: number, az: number, cells: number[]): number[] {
    const corners = cells.map((k) => this.pointOf(k));
    const way: number[] = [];
    const last = cells.length - 1;
    const own = this._cellOf(ax, az) === cells[0];
    // Who stands beside the ways goes to them first, and cuts no corner.
    for (let q = own ? 0 : -1; q < last; ) {
      let far = last;
      while (far > q + 1 && !this.clear(ax, az, corners[far].x, corners[far].z)) far--;
      ax = corners[far].x;
      az = corners[far].z;
      way.push(ax, az);
      q = far;
    }
    return way;
  }

  private advance(plan: NavPlan, pts: number[], pos: FloorPoint, t: number): void {
    const looks = t <= plan.lookT || t >= plan.lookT + LOOKS;
    if (looks) plan.lookT = t;
    const near = this.aisle ? IN_AISLE : REACHED;
    for (const last = pts.length / 2 - 1; plan.i < last; plan.i++) {
      const o = plan.i * 2;
      const reached = flat(pts[o] - pos.x, pts[o + 1] - pos.z) < near;
      if (!reached && !(looks && this.clear(pos.x, pos.z, pts[o + 2], pts[o + 3]))) return;
    }
  }
}

function stale(plan: NavPlan | null | undefined, dest: FloorPoint, t: number): boolean {
  if (!plan) return true;
  return flat(plan.dx - dest.x, plan.dz - dest.z) > PLAN_DRIFT || t - plan.t > PLAN_AGE;
}

function head<T extends SteerPoint>(out: T, x: number, z: number): T {
  out.set(x, 0, z);
  return out;
}
