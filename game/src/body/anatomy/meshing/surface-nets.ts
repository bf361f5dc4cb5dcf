// surface-nets.ts: turns a field into a closed mesh: one vertex in every cell of a grid that the surface crosses.

import { clamp } from '../../../core/maths';
import type { Vec3 } from '../../shape/vectors';
import type { SdfMesh } from './baked';
import type { SdfSpec } from './catalogue';
import { decimate } from './decimate';

const MARGIN = 2; // cells around the box
const COARSE = 4; // the field is first asked at every fourth point along each axis
const BAND = 1.9 * COARSE; // cells from the surface beyond which that is enough

/** A label for each place: vertices of different labels are never merged. */
export type LabelAt = (p: Vec3) => number;

export type Meshed = Pick<SdfSpec, 'f' | 'lo' | 'hi' | 'h'> & Partial<Pick<SdfSpec, 'target'>>;

export function sdfBuild(spec: Meshed, labelAt: LabelAt = () => 0): SdfMesh {
  const grid = sample(spec);
  const { cells, positions, normals, labels } = placeVertices(grid, spec, labelAt);
  let triangles = joinCells(grid, cells);
  const { target } = spec;
  if (target && labels.length > target) {
    triangles = decimate(Float64Array.from(positions), Int32Array.from(labels), triangles, target);
  }
  return packed(positions, normals, triangles);
}

/** Field values at the points of a grid, x fastest, then y, then z. */
interface Grid {
  n: readonly [nx: number, ny: number, nz: number];
  origin: readonly number[];
  values: Float32Array;
}

/** Away from the surface only the sign counts: the cost grows with the surface, not with the room. */
function sample({ f, lo, hi, h }: Meshed): Grid {
  const size = (k: number) => Math.ceil((hi[k] - lo[k]) / h / COARSE) * COARSE + 1 + 2 * MARGIN;
  const [nx, ny, nz] = [size(0), size(1), size(2)];
  const [ox, oy, oz] = lo.map((x) => x - MARGIN * h);
  const values = new Float32Array(nx * ny * nz).fill(Number.NaN); // not asked yet
  const at = (i: number, j: number, k: number) => i + nx * (j + ny * k);
  const ask = (i: number, j: number, k: number) => f(ox + i * h, oy + j * h, oz + k * h);
  const band = BAND * h;

  for (let k = 0; k < nz; k += COARSE) {
    for (let j = 0; j < ny; j += COARSE) {
      for (let i = 0; i < nx; i += COARSE) values[at(i, j, k)] = ask(i, j, k);
    }
  }
  const nearSurface = (i: number, j: number, k: number) => {
    for (let q = 0; q < 8; q++) {
      const corner = at(i + COARSE * (q & 1), j + COARSE * ((q >> 1) & 1), k + COARSE * (q >> 2));
      if (Math.abs(values[corner]) < band) return true;
    }
    return false;
  };
  const fill = (i0: number, j0: number, k0: number) => {
    const near = nearSurface(i0, j0, k0);
    const far = values[at(i0 + COARSE, j0 + COARSE, k0 + COARSE)] < 0 ? -band : band;
    for (let k = k0; k <= k0 + COARSE; k++) {
      for (let j = j0; j <= j0 + COARSE; j++) {
        for (let i = i0; i <= i0 + COARSE; i++) {
          const p = at(i, j, k);
          if (Number.isNaN(values[p])) values[p] = near ? ask(i, j, k) : far;
        }
      }
    }
  };
  for (let k = 0; k + COARSE < nz; k += COARSE) {
    for (let j = 0; j + COARSE < ny; j += COARSE) {
      for (let i = 0; i + COARSE < nx; i += COARSE) fill(i, j, k);
    }
  }
  for (let p = 0; p < values.length; p++) if (Number.isNaN(values[p])) values[p] = band;
  return { n: [nx, ny, nz], origin: [ox, oy, oz], values };
}

interface Nets {
  cells: Int32Array; // the vertex of each cell, -1 without
  positions: number[];
  normals: number[];
  labels: number[];
}

/** The 12 edges of a cell by their corners: bit 0 of a corner is one step along x, bit 1 along y, bit 2 along z. */
const EDGES = [1, 2, 4].flatMap((step) =>
  [0, 1, 2, 3, 4, 5, 6, 7].filter((a) => !(a & step)).map((a) => [a, a | step] as const),
);

function placeVertices({ n: [nx, ny, nz], origin, values }: Grid, { f, h }: Meshed, labelAt: LabelAt): Nets {
  const nets: Nets = {
    cells: new Int32Array((nx - 1) * (ny - 1) * (nz - 1)).fill(-1),
    positions: [],
    normals: [],
    labels: [],
  };
  const c = new Float64Array(8);
  let cell = -1;
  for (let k = 0; k < nz - 1; k++) {
    for (let j = 0; j < ny - 1; j++) {
      for (let i = 0; i < nx - 1; i++) {
        cell++;
        let inside = 0;
        for (let q = 0; q < 8; q++) {
          c[q] = values[i + (q & 1) + nx * (j + ((q >> 1) & 1) + ny * (k + (q >> 2)))];
          if (c[q] < 0) inside++;
        }
        if (inside === 0 || inside === 8) continue;
        const [u, v, w] = meanCrossing(c);
        const [gx, gy, gz] = gradient(c, u, v, w);
        const steep = Math.sqrt(gx * gx + gy * gy + gz * gz) || 1; // a cell
        const normal = [gx / steep, gy / steep, gz / steep];
        const p: Vec3 = [origin[0] + (i + u) * h, origin[1] + (j + v) * h, origin[2] + (k + w) * h];
        // One step to the true surface, which keeps edges sharper than the mean of the crossings
        const back = clamp(f(...p) / (steep / h), -h / 2, h / 2);
        const onSurface: Vec3 = [p[0] - normal[0] * back, p[1] - normal[1] * back, p[2] - normal[2] * back];
        nets.cells[cell] = nets.labels.length;
        nets.positions.push(...onSurface);
        nets.normals.push(...normal);
        nets.labels.push(labelAt(onSurface));
      }
    }
  }
  return nets;
}

/** Where in its cell, 0..1 along each axis, the surface lies: the mean of its crossings with the edges. */
function meanCrossing(c: Float64Array): Vec3 {
  let [u, v, w, count] = [0, 0, 0, 0];
  for (const [a, b] of EDGES) {
    if (c[a] < 0 === c[b] < 0) continue;
    const t = c[a] / (c[a] - c[b]);
    u += (a & 1) + t * ((b & 1) - (a & 1));
    v += ((a >> 1) & 1) + t * (((b >> 1) & 1) - ((a >> 1) & 1));
    w += (a >> 2) + t * ((b >> 2) - (a >> 2));
    count++;
  }
  return [u / count, v / count, w / count];
}

/** Of the values between the corners, a cell. */
function gradient(c: Float64Array, u: number, v: number, w: number): Vec3 {
  const mix = (a: number, b: number, t: number) => a * (1 - t) + b * t;
  return [
    mix(mix(c[1] - c[0], c[3] - c[2], v), mix(c[5] - c[4], c[7] - c[6], v), w),
    mix(mix(c[2] - c[0], c[3] - c[1], u), mix(c[6] - c[4], c[7] - c[5], u), w),
    mix(mix(c[4] - c[0], c[5] - c[1], u), mix(c[6] - c[2], c[7] - c[3], u), v),
  ];
}

/** Every edge of the grid that the surface crosses joins the four cells around it. */
function joinCells({ n: [nx, ny, nz], values }: Grid, cells: Int32Array): Uint32Array {
  const triangles: number[] = [];
  const point = [1, nx, nx * ny]; // steps along x, y and z
  const cell = [1, nx - 1, (nx - 1) * (ny - 1)];
  for (let axis = 0; axis < 3; axis++) {
    // The two axes across, so that cells a, b, c, d go round the edge
    const [side, up] = [axis === 0 ? 1 : 0, axis === 2 ? 1 : 2];
    const from = [1, 1, 1];
    from[axis] = 0;
    for (let k = from[2]; k < nz - 1; k++) {
      for (let j = from[1]; j < ny - 1; j++) {
        for (let i = from[0]; i < nx - 1; i++) {
          const p = i + nx * (j + ny * k);
          if (values[p] < 0 === values[p + point[axis]] < 0) continue;
          const at = i + (nx - 1) * (j + (ny - 1) * k);
          const a = cells[at - cell[side] - cell[up]];
          const b = cells[at - cell[up]];
          const c = cells[at];
          const d = cells[at - cell[side]];
          if (a >= 0 && b >= 0 && c >= 0 && d >= 0) triangles.push(a, b, c, a, c, d);
        }
      }
    }
  }
  return Uint32Array.from(triangles);
}

/** Only the vertices in use, numbered as the triangles name them. */
function packed(positions: number[], normals: number[], triangles: Uint32Array): SdfMesh {
  const numbers = new Int32Array(positions.length / 3).fill(-1);
  const P: number[] = [];
  const N: number[] = [];
  const I = triangles.map((v) => {
    if (numbers[v] < 0) {
      numbers[v] = P.length / 3;
      for (let k = 0; k < 3; k++) {
        P.push(positions[3 * v + k]);
        N.push(normals[3 * v + k]);
      }
    }
    return numbers[v];
  });
  return { P: Float32Array.from(P), N: Float32Array.from(N), I };
}
