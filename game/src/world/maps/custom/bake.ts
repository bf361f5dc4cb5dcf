// bake.ts: turns triangles into boxes that stop people, cars and bullets. What is a box already becomes that one; all
// else is cut into upright columns, whose tops step by so little that people and cars take them for a slope.

import { Columns, isInsideOut } from './baking/columns';
import { boxesOf } from './baking/merge';
import { normalOf } from './baking/normal';
import { Plan } from './baking/plan';
import { shellOf } from './baking/shell';
import { thinWalls, wallCells } from './baking/thin-walls';

export type Box = [x0: number, y0: number, z0: number, x1: number, y1: number, z1: number];

export interface BakeOptions {
  res?: number; // m, side of a cell; by the object's size when absent or 0
  qy?: number; // m, steps of the heights
  maxCells?: number;
  reach?: number; // m from the world's middle: nobody gets farther along x and z
  isByDoor?: (x: number, z: number) => boolean; // where walls must leave a doorway free
  coarser?: number; // by how much cells are larger than they would be
  room?: boolean; // people are inside it: behind its faces are walls, and nothing between them
}

const LARGE = 400; // m2 in plan, above which an object gets larger cells
const CELL = { door: 0.025, small: 0.1, large: 0.25 }; // m
const MAX_CELLS = 300_000;
const GROWTH = 1.25; // of cells that are too many
const SAME = 0.002; // m between a box's corner and its mesh's
const FLAT = 0.02; // m: thinner than this it is a sheet
const SHEET = { lying: 0.2, upright: 0.1 }; // m that a sheet becomes thick
const ROOM = 0.6; // m: somebody fits in

/** Nine numbers for each triangle, m. */
export function bakeTriangles(given: Float32Array, options: BakeOptions = {}): Box[] {
  const faces = sound(given);
  if (!faces.length) return [];
  const triangles = options.room ? shellOf(faces, isInsideOut(faces, boundsOf(faces))) : faces;
  const bounds = boundsOf(triangles);
  if (isCuboid(triangles, bounds)) return [thickened(bounds)];
  const { res, qy = 0.05, maxCells = MAX_CELLS, coarser = 1, isByDoor } = options;
  const plan = planOf(bounds, options);
  if (!plan) return [];
  if (!res) plan.divide(wallCells(plan, triangles), coarser * CELL.small, 2 * maxCells);
  if (isByDoor) plan.divide(wallCells(plan, triangles, isByDoor), CELL.door, maxCells);
  const columns = new Columns(plan, triangles, bounds);
  thinWalls(plan, columns, triangles);
  return boxesOf(plan, columns, qy);
}

/** Without triangles that have a corner nowhere. */
export function sound(triangles: Float32Array): Float32Array {
  const out = new Float32Array(triangles.length);
  let length = 0;
  for (let o = 0; o + 9 <= triangles.length; o += 9) {
    const one = triangles.subarray(o, o + 9);
    if (!one.every(Number.isFinite)) continue;
    out.set(one, length);
    length += 9;
  }
  return out.subarray(0, length);
}

export function boundsOf(triangles: Float32Array): Box {
  const bounds: Box = [Infinity, Infinity, Infinity, -Infinity, -Infinity, -Infinity];
  for (let i = 0; i < triangles.length; i++) {
    bounds[i % 3] = Math.min(bounds[i % 3], triangles[i]);
    bounds[3 + (i % 3)] = Math.max(bounds[3 + (i % 3)], triangles[i]);
  }
  return bounds;
}

/** All of its corners are a box's, and no face is askew. One with room inside needs a lid: else it is a basin or a fence. */
export function isCuboid(t: Float32Array, bounds: Box): boolean {
  for (let i = 0; i < t.length; i++)
    if (t[i] - bounds[i % 3] > SAME && bounds[3 + (i % 3)] - t[i] > SAME) return false;
  const [x0, y0, z0, x1, y1, z1] = bounds;
  let lid = Math.min(x1 - x0, z1 - z0) < ROOM || y1 - y0 < FLAT;
  for (let o = 0; o < t.length; o += 9) {
    const { x, y, z } = normalOf(t, o);
    const [a, b, c] = [Math.abs(x), Math.abs(y), Math.abs(z)];
    const most = Math.max(a, b, c);
    if (most <= 1e-12) continue;
    if (a + b + c > 1.001 * most) return false;
    lid ||= b === most && y1 - t[o + 1] <= SAME;
  }
  return lid;
}

function thickened([x0, y0, z0, x1, y1, z1]: Box): Box {
  const [ax, bx] = upright(x0, x1);
  const [az, bz] = upright(z0, z1);
  return [ax, y1 - y0 < FLAT ? y1 - SHEET.lying : y0, az, bx, y1, bz];
}

function upright(from: number, to: number): [number, number] {
  const middle = (from + to) / 2;
  return to - from < FLAT ? [middle - SHEET.upright / 2, middle + SHEET.upright / 2] : [from, to];
}

/** Null when all of it is out of reach. */
function planOf(
  bounds: Box,
  { res: given, reach = Infinity, maxCells = MAX_CELLS, coarser = 1 }: BakeOptions,
) {
  const [bx0, , bz0, bx1, , bz1] = thickened(bounds);
  const [x0, x1] = [Math.max(bx0, -reach), Math.min(bx1, reach)];
  const [z0, z1] = [Math.max(bz0, -reach), Math.min(bz1, reach)];
  if (x0 >= x1 || z0 >= z1) return null;
  const size = (x1 - x0) * (z1 - z0) > LARGE ? CELL.large : CELL.small;
  let res = coarser * (given || size);
  while (Math.ceil((x1 - x0) / res) * Math.ceil((z1 - z0) / res) > maxCells) res *= GROWTH;
  return new Plan(x0, z0, x1, z1, res);
}
