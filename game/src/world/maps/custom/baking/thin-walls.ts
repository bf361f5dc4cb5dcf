// thin-walls.ts: what the middles of the cells don't see of walls.

import type { Columns, Stretches } from './columns';
import { eachFoot } from './feet';
import type { Plan } from './plan';

const ACROSS = [-0.5, 0.5, 0, -1, 1]; // cells from a wall's face to what may be its inside

/** The smallest cells through which a wall runs, as far as `wanted`. */
export function wallCells(
  plan: Plan,
  triangles: Float32Array,
  wanted: (x: number, z: number) => boolean = () => true,
): Set<number> {
  const cells = new Set<number>();
  const { first, res } = plan.finest;
  eachFoot(triangles, plan, res / 4, (foot, s) => {
    const [x, z] = [foot.x + s * foot.dx, foot.z + s * foot.dz];
    const cell = wanted(x, z) ? plan.at(x, z) : -1;
    if (cell >= first) cells.add(cell);
  });
  return cells;
}

/** Walls that stand between the middles of all cells, and sheets without any thickness, fill the cells on their way. */
export function thinWalls(plan: Plan, columns: Columns, triangles: Float32Array): void {
  const lost = new Map<number, Stretches>();
  eachFoot(triangles, plan, plan.finest.res / 2, ({ x: x0, z: z0, dx, dz, length }, s, lo, hi) => {
    const [x, z] = [x0 + s * dx, z0 + s * dz];
    const cell = plan.at(x, z);
    const { res } = plan.latticeOf(cell);
    const [cx, cz] = plan.middleOf(cell);
    const onward = (cx - x0) * dx + (cz - z0) * dz;
    if (length > res && (onward < 0 || onward > length)) return; // ends before the cell's middle
    const middle = (lo + hi) / 2;
    for (const n of ACROSS) {
      if (columns.isSolid(plan.at(x + n * res * dz, z - n * res * dx), middle)) return;
    }
    const stretches = lost.get(cell);
    if (stretches) stretches.push(lo, hi);
    else lost.set(cell, [lo, hi]);
  });
  for (const [cell, stretches] of lost)
    columns.solid.set(cell, [...(columns.solid.get(cell) ?? []), ...united(stretches)]);
}

function united(stretches: Stretches): Stretches {
  const pairs: [number, number][] = [];
  for (let i = 0; i < stretches.length; i += 2) pairs.push([stretches[i], stretches[i + 1]]);
  pairs.sort(([a], [b]) => a - b);
  const all: Stretches = [];
  for (const [lo, hi] of pairs) {
    if (all.length && lo <= all[all.length - 1]) all[all.length - 1] = Math.max(all[all.length - 1], hi);
    else all.push(lo, hi);
  }
  return all;
}
