// plan.ts: an object's ground plan in square cells. Some are divided into smaller ones, and those again: near walls and
// doors a place must be known better than on open ground. Each cell has a number, and its column stands on it.

import { clamp } from '../../../../core/maths';

/** Cells of one size, row by row. */
export interface Lattice {
  first: number; // number of its first cell
  res: number; // m
  nx: number; // in a row
  nz: number; // rows
  divided: Set<number>; // cells in whose place stand some of the next lattice:
  parts: number; // along each side
}

// Beside the cells' middles: two triangles that share an edge right there would both count.
const ASIDE = [0.000371, 0.000613] as const; // cells

type VisitCell = (cell: number, x: number, z: number) => void;

export class Plan {
  private readonly lattices: Lattice[]; // the widest cells first

  constructor(
    readonly x0: number,
    readonly z0: number,
    readonly x1: number,
    readonly z1: number,
    res: number,
  ) {
    this.lattices = [this.lattice(0, res)];
  }

  private lattice(first: number, res: number): Lattice {
    const along = (length: number) => Math.max(1, Math.ceil(length / res - 1e-6));
    const [nx, nz] = [along(this.x1 - this.x0), along(this.z1 - this.z0)];
    return { first, res, nx, nz, divided: new Set(), parts: 1 };
  }

  /** The smallest cells. */
  get finest(): Lattice {
    return this.lattices[this.lattices.length - 1];
  }

  /** Divides those of the smallest cells, down to `res` m, or less far if there would be more than `most` new ones. */
  divide(cells: ReadonlySet<number>, res: number, most: number): void {
    const { finest } = this;
    const wanted = Math.ceil(finest.res / res - 1e-6);
    const parts = clamp(Math.floor(Math.sqrt(most / Math.max(1, cells.size))), 1, wanted);
    if (cells.size === 0 || parts === 1) return;
    finest.parts = parts;
    for (const cell of cells) if (cell >= finest.first) finest.divided.add(cell - finest.first);
    this.lattices.push(this.lattice(finest.first + finest.nx * finest.nz, finest.res / parts));
  }

  /** Number of the cell in which a point lies. */
  at(x: number, z: number): number {
    for (const { first, res, nx, nz, divided } of this.lattices) {
      const i = clamp(Math.floor((x - this.x0) / res), 0, nx - 1);
      const cell = clamp(Math.floor((z - this.z0) / res), 0, nz - 1) * nx + i;
      if (!divided.has(cell)) return first + cell;
    }
    return 0; // never: the last lattice isn't divided
  }

  middleOf(cell: number): [x: number, z: number] {
    const { first, res, nx } = this.latticeOf(cell);
    const k = Math.floor((cell - first) / nx);
    return [this.x0 + (cell - first - k * nx + 0.5) * res, this.z0 + (k + 0.5) * res];
  }

  latticeOf(cell: number): Lattice {
    return this.lattices.findLast(({ first }) => cell >= first) ?? this.finest;
  }

  /** Calls `visit` with every cell whose middle may lie in that rectangle, and with the point that stands for the cell. */
  within(x0: number, x1: number, z0: number, z1: number, visit: VisitCell): void {
    const [{ res, nx, nz }] = this.lattices;
    const i1 = Math.min(nx - 1, Math.floor((x1 - this.x0) / res));
    const k1 = Math.min(nz - 1, Math.floor((z1 - this.z0) / res));
    for (let k = Math.max(0, Math.floor((z0 - this.z0) / res)); k <= k1; k++)
      for (let i = Math.max(0, Math.floor((x0 - this.x0) / res)); i <= i1; i++) this.visit(0, i, k, visit);
  }

  private visit(depth: number, i: number, k: number, visit: VisitCell): void {
    const { first, res, nx, nz, divided, parts } = this.lattices[depth];
    if (i >= nx || k >= nz) return;
    const cell = k * nx + i;
    if (!divided.has(cell)) {
      const x = middle(this.x0 + i * res, res, this.x1) + ASIDE[0] * res;
      visit(first + cell, x, middle(this.z0 + k * res, res, this.z1) + ASIDE[1] * res);
      return;
    }
    for (let n = 0; n < parts ** 2; n++)
      this.visit(depth + 1, i * parts + (n % parts), k * parts + Math.floor(n / parts), visit);
  }
}

/** Of the part of a cell that the object reaches: the last ones may stick out by more than half. */
const middle = (from: number, res: number, end: number): number => (from + Math.min(from + res, end)) / 2;
