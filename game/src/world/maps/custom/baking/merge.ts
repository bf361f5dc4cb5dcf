// merge.ts: joins columns of the same height into as few boxes as a simple rule finds.

import type { Box } from '../bake';
import type { Columns } from './columns';
import type { Lattice, Plan } from './plan';

interface Layer {
  lattice: Lattice;
  bottom: number; // steps of the heights
  top: number;
  cells: number[]; // within the lattice
}

/** Heights are rounded to steps of `qy` m. */
export function boxesOf(plan: Plan, columns: Columns, qy: number): Box[] {
  const boxes: Box[] = [];
  for (const { lattice, bottom, top, cells } of layersOf(plan, columns, qy)) {
    const { nx, res } = lattice;
    for (const [cell, width, depth] of rectangles(cells, nx)) {
      const x = plan.x0 + (cell % nx) * res;
      const z = plan.z0 + Math.floor(cell / nx) * res;
      const x1 = Math.min(plan.x1, x + width * res);
      boxes.push([x, exact(bottom * qy), z, x1, exact(top * qy), Math.min(plan.z1, z + depth * res)]);
    }
  }
  return boxes;
}

const exact = (y: number): number => Math.round(y * 1000) / 1000;

function layersOf(plan: Plan, { solid }: Columns, qy: number): Iterable<Layer> {
  const layers = new Map<string, Layer>();
  for (const [cell, stretches] of solid) {
    const lattice = plan.latticeOf(cell);
    for (let i = 0; i < stretches.length; i += 2) {
      const top = Math.round(stretches[i + 1] / qy);
      const bottom = Math.min(Math.round(stretches[i] / qy), top - 1);
      const key = `${lattice.first} ${bottom} ${top}`;
      const layer = layers.get(key) ?? { lattice, bottom, top, cells: [] };
      layers.set(key, layer);
      layer.cells.push(cell - lattice.first);
    }
  }
  return layers.values();
}

/** Row by row: each grows to the right, then over as many rows as are full below it. */
function* rectangles(cells: number[], nx: number): Generator<[cell: number, width: number, depth: number]> {
  const left = new Set(cells);
  for (const cell of Int32Array.from(cells).sort()) {
    if (!left.has(cell)) continue;
    let width = 1;
    while ((cell + width) % nx !== 0 && left.has(cell + width)) width++;
    let depth = 1;
    while (isFull(left, cell + depth * nx, width)) depth++;
    for (let k = 0; k < depth; k++) for (let i = 0; i < width; i++) left.delete(cell + k * nx + i);
    yield [cell, width, depth];
  }
}

function isFull(left: ReadonlySet<number>, from: number, width: number): boolean {
  for (let i = 0; i < width; i++) if (!left.has(from + i)) return false;
  return true;
}
