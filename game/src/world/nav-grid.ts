// nav-grid.ts: which cells of the field can be walked on, and what it costs to enter them.

import { clamp } from '../core/maths';
import type { DoorSpec, FloorPoint } from './course';
import { levelAt } from './floor';
import type { World } from './world';

export const CELL = 0.5; // m, side of a cell
const CLEAR = 0.3; // m: a cell is walkable when a circle of this radius fits at its centre
const WALL_NEAR = 0.8; // m: closer than this to an obstacle a cell costs more, so paths keep to the middle
const WALL_COST = 3;

const THIN = 0.05; // m, half the thinnest wall
const LOOKS = 10; // along the way from a gap to the next cell

// Values of `walk`; 0 is blocked
export const FREE = 1;
const GAP = 2; // only through the middle of a doorway, never in passing on a straight line

/** Cell (i, j) has the index j N + i and its centre at x0 + (i + 0.5) CELL, x0 + (j + 0.5) CELL. */
export interface Grid {
  readonly N: number; // cells on each side
  readonly x0: number; // m, lowest corner on both axes
  readonly walk: Uint8Array; // 0 where nobody can walk
  readonly cost: Float32Array; // of entering a cell
  readonly gaps: Map<number, FloorPoint>; // where the cells of narrow doorways let somebody through
  area: Int32Array; // the stretch of connected cells that a cell belongs to
}

export type Field = Pick<World, 'half' | 'blocked' | 'inHole' | 'doorSpecs' | 'walk' | 'hills'>;

/** A grid in the making: on the lab all of it at once would take 20 ms. */
export class GridDraft {
  readonly grid: Grid;
  private done = 0; // cells
  private readonly panes: readonly { pane: DoorSpec; floor: number }[];

  constructor(private readonly W: Field) {
    const N = Math.ceil((2 * W.half) / CELL);
    this.grid = {
      N,
      x0: -W.half,
      walk: new Uint8Array(N * N),
      cost: new Float32Array(N * N),
      gaps: new Map(),
      area: new Int32Array(0),
    };
    this.panes = W.doorSpecs
      .filter(({ kind }) => kind === 'pane')
      .map((pane) => ({ pane, floor: levelAt(W, pane.x, pane.z) }));
  }

  /** Looks at so many cells more: first whether they are free, then for gaps between them. True when the grid is ready. */
  goOn(cells: number): boolean {
    const { grid } = this;
    const all = grid.walk.length;
    const end = Math.min(this.done < all ? all : 2 * all, this.done + cells);
    for (; this.done < end; this.done++) {
      if (this.done < all) this.look(this.done);
      else this.findGaps(this.done - all);
    }
    if (this.done < 2 * all) return false;
    this.openGaps();
    grid.area = areas(grid.walk, grid.N);
    return true;
  }

  private look(k: number): void {
    const { grid } = this;
    const { x, z } = centre(grid, k);
    const open = this.fits(x, z, WALL_NEAR); // most cells are, and need no second look
    if (!open && !this.fits(x, z, CLEAR)) return;
    grid.walk[k] = FREE;
    grid.cost[k] = open ? 1 : WALL_COST;
  }

  // A doorway of 0.95 m can lie so that the cells on both sides of its middle are too near the posts. Where
  // a circle fits between two blocked cells, both lead through that point.
  private findGaps(k: number): void {
    const { grid } = this;
    const { N, walk } = grid;
    if (walk[k]) return;
    const { x, z } = centre(grid, k);
    if ((k + 1) % N > 0) this.tryGap(k, k + 1, x + CELL / 2, z);
    if (k + N < walk.length) this.tryGap(k, k + N, x, z + CELL / 2);
  }

  private tryGap(k: number, next: number, x: number, z: number): void {
    const { walk, gaps } = this.grid;
    if (walk[next] || !this.fits(x, z, CLEAR)) return;
    for (const cell of [k, next]) if (!gaps.has(cell)) gaps.set(cell, { x, z });
  }

  private openGaps(): void {
    const { walk, cost, gaps } = this.grid;
    for (const [k, at] of gaps) if (this.leadsThroughWall(k, at)) gaps.delete(k);
    for (const k of gaps.keys()) {
      walk[k] = GAP;
      cost[k] = WALL_COST;
    }
  }

  /** A cell leads to all four beside it, also to one behind a wall that is thinner than a cell. */
  private leadsThroughWall(k: number, at: FloorPoint): boolean {
    const { N, walk, gaps } = this.grid;
    return [k - 1, k + 1, k - N, k + N].some((n) => {
      const to = gaps.get(n) ?? (walk[n] ? centre(this.grid, n) : null);
      return to !== null && this.wallBetween(at, to);
    });
  }

  private wallBetween(a: FloorPoint, b: FloorPoint): boolean {
    for (let s = 1; s <= LOOKS; s++) {
      const t = s / LOOKS;
      if (this.W.blocked(a.x + t * (b.x - a.x), a.z + t * (b.z - a.z), THIN)) return true;
    }
    return false;
  }

  private fits(x: number, z: number, r: number): boolean {
    if (this.W.blocked(x, z, r) || this.W.inHole(x, z)) return false;
    return !this.panes.some(({ pane, floor }) => paneBlocks(pane, floor, x, z, r));
  }
}

export function centre({ N, x0 }: Pick<Grid, 'N' | 'x0'>, cell: number): FloorPoint {
  const i = cell % N;
  const j = (cell - i) / N;
  return { x: x0 + (i + 0.5) * CELL, z: x0 + (j + 0.5) * CELL };
}

// The doors report only what nobody can open, but people don't walk through free-standing glass either.
function paneBlocks(
  { x: px, z: pz, y = 0, yaw = 0, w, h }: DoorSpec,
  floor: number,
  x: number,
  z: number,
  r: number,
): boolean {
  if (y > floor + 1.9 || y + h < floor + 0.25) return false; // overhead, or low enough to step over
  const ux = Math.cos(yaw);
  const uz = -Math.sin(yaw);
  const along = clamp((x - px) * ux + (z - pz) * uz, 0, w);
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
