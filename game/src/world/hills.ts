// hills.ts: how high the ground lies on a map with hills and ramps. What stands on it doesn't count: people walk round a
// crate, not over it. Heights are taken once, at points between which nobody could climb more than a step.

import { clamp } from '../core/maths';
import { WALK_UNDER } from './queries';

const CELL = 0.25; // m between two points
const STEEP = 0.32; // m from one to the next: more is a wall or an edge
const SMALL = 20; // m2: smaller tops are things that stand about
const FLAT = 0.25; // m that ground may rise without being a hill

export class Hills {
  private readonly edges: Uint8Array;

  private constructor(
    private readonly half: number, // m
    private readonly n: number, // points on each side
    private readonly heights: Float32Array,
  ) {
    this.edges = edgesOf(heights, n);
  }

  /** Of the boxes' corners, six numbers each. Null on a map whose ground is the floor plane. */
  static under(corners: ArrayLike<number>, half: number): Hills | null {
    const n = Math.ceil((2 * half) / CELL);
    const heights = lowestTops(corners, half, n);
    const ground = groundOf(heights, n);
    if (heights.every((y, k) => !ground[k] || Math.abs(y) <= FLAT)) return null;
    spread(heights, ground, n);
    return new Hills(half, n, heights);
  }

  /** Height of the ground there, m. */
  at(x: number, z: number): number {
    return this.heights[this.row(z) * this.n + this.row(x)];
  }

  /** m that the ground rises for each m along a unit direction, as far as people walk up there. */
  slope(x: number, z: number, dx: number, dz: number, far: number): number {
    const y = this.at(x, z);
    const rise = (d: number) => (this.at(x + d * dx, z + d * dz) - y) / d;
    const most = Math.max(rise(far / 2), rise(far));
    return Math.abs(most) > STEEP / CELL ? 0 : most;
  }

  /** Whether an edge that nobody walks up or down lies nearer than r. */
  edgeNear(x: number, z: number, r: number): boolean {
    const i1 = this.row(x + r);
    const j1 = this.row(z + r);
    for (let j = this.row(z - r); j <= j1; j++) {
      for (let i = this.row(x - r); i <= i1; i++) if (this.edges[j * this.n + i]) return true;
    }
    return false;
  }

  private row(v: number): number {
    return clamp(Math.floor((v + this.half) / CELL), 0, this.n - 1);
  }
}

/** The lowest height at each point on which somebody can stand upright. */
function lowestTops(corners: ArrayLike<number>, half: number, n: number): Float32Array {
  const heights = new Float32Array(n * n);
  const boxes = Uint32Array.from({ length: corners.length / 6 }, (_, i) => 6 * i);
  boxes.sort((a, b) => corners[a + 1] - corners[b + 1]); // from below: what begins over somebody's head ends it
  const first = (v: number) => Math.max(0, Math.ceil((v + half) / CELL - 0.5));
  const last = (v: number) => Math.min(n - 1, Math.floor((v + half) / CELL - 0.5));
  for (const k of boxes) {
    const bottom = corners[k + 1];
    const top = corners[k + 4];
    const i1 = last(corners[k + 3]);
    const j1 = last(corners[k + 5]);
    for (let j = first(corners[k + 2]); j <= j1; j++) {
      for (let i = first(corners[k]); i <= i1; i++) {
        const at = j * n + i;
        if (heights[at] < top && bottom < heights[at] + WALK_UNDER) heights[at] = top;
      }
    }
  }
  return heights;
}

/** 1 where the top is ground: a stretch of it that gentle steps join, large enough to walk about on. */
function groundOf(heights: Float32Array, n: number): Uint8Array {
  const ground = new Uint8Array(n * n);
  const seen = new Uint8Array(n * n);
  const stretch = new Int32Array(n * n);
  for (let start = 0; start < seen.length; start++) {
    if (seen[start]) continue;
    seen[start] = 1;
    stretch[0] = start;
    let count = 1;
    for (let next = 0; next < count; next++) {
      const k = stretch[next];
      forNeighbours(k, n, (o) => {
        if (seen[o] || Math.abs(heights[o] - heights[k]) > STEEP) return;
        seen[o] = 1;
        stretch[count++] = o;
      });
    }
    if (count * CELL * CELL < SMALL) continue;
    for (let i = 0; i < count; i++) ground[stretch[i]] = 1;
  }
  return ground;
}

/** Gives the points under things the height of the ground beside them. */
function spread(heights: Float32Array, ground: Uint8Array, n: number): void {
  const known = new Int32Array(n * n);
  let count = 0;
  for (let k = 0; k < ground.length; k++) if (ground[k]) known[count++] = k;
  for (let next = 0; next < count; next++) {
    const k = known[next];
    forNeighbours(k, n, (o) => {
      if (ground[o]) return;
      ground[o] = 1;
      heights[o] = heights[k];
      known[count++] = o;
    });
  }
}

function edgesOf(heights: Float32Array, n: number): Uint8Array {
  const edges = new Uint8Array(n * n);
  for (let k = 0; k < edges.length; k++) {
    forNeighbours(k, n, (o) => {
      if (Math.abs(heights[o] - heights[k]) > STEEP) edges[k] = 1;
    });
  }
  return edges;
}

function forNeighbours(k: number, n: number, visit: (other: number) => void): void {
  const i = k % n;
  if (i > 0) visit(k - 1);
  if (i < n - 1) visit(k + 1);
  if (k >= n) visit(k - n);
  if (k < n * (n - 1)) visit(k + n);
}
