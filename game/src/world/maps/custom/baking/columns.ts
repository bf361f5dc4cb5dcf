// columns.ts: what is solid above each cell of a plan. A face that looks down begins it, one that looks up ends it.

import type { Box } from '../bake';
import { normalOf } from './normal';
import type { Plan } from './plan';

const UPRIGHT = 1e-4; // of a normal, upwards: such a face covers nothing in plan
const GROUND = 0.2; // m, the least thickness under a surface with nothing below it
const CEILING = 0.1; // m above one with nothing above it
const SAME = 1e-4; // m between two heights: where solids stand on each other, they are one

/** From and to, m, one stretch after the other. */
export type Stretches = number[];

export class Columns {
  /** In the order in which triangles reached them. */
  readonly solid = new Map<number, Stretches>();

  // Faces over each cell, the last one first
  private readonly last = new Map<number, number>();
  private readonly before: number[] = [];
  private readonly height: number[] = [];
  private readonly up: boolean[] = [];

  constructor(
    private readonly plan: Plan,
    private readonly triangles: Float32Array,
    private readonly bounds: Box,
  ) {
    const outside = isInsideOut(triangles, bounds) ? -1 : 1;
    for (let o = 0; o < triangles.length; o += 9) this.cover(o, outside);
    for (const [cell, face] of this.last) this.solid.set(cell, this.stretches(face));
    this.last.clear();
  }

  isSolid(cell: number, y: number): boolean {
    const stretches = this.solid.get(cell) ?? [];
    for (let i = 0; i < stretches.length; i += 2) if (y >= stretches[i] && y <= stretches[i + 1]) return true;
    return false;
  }

  private cover(o: number, outside: number): void {
    const t = this.triangles;
    const { y: ny, length } = normalOf(t, o);
    if (length < 1e-12 || Math.abs(ny) < UPRIGHT * length) return;
    const [ax, ay, az, bx, by, bz, cx, cy, cz] = t.subarray(o, o + 9);
    const area = (bx - ax) * (cz - az) - (cx - ax) * (bz - az); // twice that of the plan
    if (Math.abs(area) < 1e-14) return;
    const up = ny * outside > 0;
    this.plan.within(
      Math.min(ax, bx, cx),
      Math.max(ax, bx, cx),
      Math.min(az, bz, cz),
      Math.max(az, bz, cz),
      (cell, x, z) => {
        const a = ((bx - x) * (cz - z) - (cx - x) * (bz - z)) / area;
        const b = ((cx - x) * (az - z) - (ax - x) * (cz - z)) / area;
        const c = 1 - a - b;
        if (a < 0 || b < 0 || c < 0) return;
        this.before.push(this.last.get(cell) ?? -1);
        this.last.set(cell, this.height.push(Math.round((a * ay + b * by + c * cy) / SAME) * SAME) - 1);
        this.up.push(up);
      },
    );
  }

  private stretches(face: number): Stretches {
    const faces: number[] = [];
    for (let i = face; i >= 0; i = this.before[i]) faces.push(i);
    faces.sort((a, b) => this.height[a] - this.height[b] || Number(this.up[a]) - Number(this.up[b]));
    const found: Stretches = [];
    let depth = 0;
    let start = 0;
    for (const i of faces) {
      const y = this.height[i];
      if (!this.up[i]) {
        if (depth === 0) start = y;
        depth++;
      } else if (depth === 0) found.push(Math.min(this.bounds[1], y - GROUND), y);
      else if (--depth === 0) found.push(start, y);
    }
    if (depth > 0) found.push(start, start + CEILING);
    return found;
  }
}

const FEW = 0.1; // of the area in plan: overhangs of an open country

/**
 * Measured from the lowest corner, so that most ground without an underside counts as the right way round. A valley would
 * not: its rims have no outer sides. But hardly anything of it looks down.
 */
export function isInsideOut(t: Float32Array, [x0, y0, z0]: Box): boolean {
  let volume = 0; // six times
  let [up, down] = [0, 0]; // twice the area in plan
  for (let o = 0; o < t.length; o += 9) {
    const [ax, ay, az] = [t[o] - x0, t[o + 1] - y0, t[o + 2] - z0];
    const [bx, by, bz] = [t[o + 3] - x0, t[o + 4] - y0, t[o + 5] - z0];
    const [cx, cy, cz] = [t[o + 6] - x0, t[o + 7] - y0, t[o + 8] - z0];
    volume += ax * (by * cz - bz * cy) + ay * (bz * cx - bx * cz) + az * (bx * cy - by * cx);
    const { y } = normalOf(t, o);
    if (y > 0) up += y;
    else down -= y;
  }
  return volume < -1e-9 && down > FEW * up;
}
