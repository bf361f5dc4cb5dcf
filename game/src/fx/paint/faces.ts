// faces.ts: the flat faces that take paint: the floor, six of every box, six of every moving body. Each is cut into
// tiles, which have their places side by side in the page table.

import type { Point, Rect } from '../../world/course';
import type { World } from '../../world/world';
import type { BloodSurface } from './blood-surface';
import { TILE } from './brushes';
import { buriedSides } from './buried';

/** Plane coordinates (u, v) of a point are (x, z) across y, (x, y) across z and (z, y) across x. */
export interface SurfaceFace {
  axis: number; // of its normal: 0 y, 1 z, 2 x
  u0: number; // lower corner, m
  v0: number;
  nu: number; // tiles
  nv: number;
  px: number; // place of its first tile in the page table
  py: number;
  np: boolean; // has no place there: never takes paint
}

/** Rows of the page table that are kept for moving bodies. */
const BODY_ROWS = 256;

const LEAST_WIDTH = 640; // tiles
const USUAL_LARGEST_TEXTURE = 4096; // texels
const ROUNDING = 1e-6; // tiles

// How far a point or a way lies along a face, by its axis. So short that the engine always inlines them

export const alongU = (axis: number, x: number, z: number): number => (axis === 2 ? z : x);

export const alongV = (axis: number, y: number, z: number): number => (axis === 0 ? z : y);

export function planeUV({ axis }: SurfaceFace, x: number, y: number, z: number, out: number[]): number[] {
  out[0] = alongU(axis, x, z);
  out[1] = alongV(axis, y, z);
  return out;
}

type Corner = ArrayLike<number>;

const at = [0, 0];

/** The face across an axis of the box between two corners. */
export function boxFace(axis: number, min: Corner, max: Corner): SurfaceFace {
  const face = { axis, u0: 0, v0: 0, nu: 1, nv: 1, px: 0, py: 0, np: false };
  const [u1, v1] = planeUV(face, max[0], max[1], max[2], at);
  const [u0, v0] = planeUV(face, min[0], min[1], min[2], at);
  const tiles = (m: number) => Math.max(1, Math.ceil(m / TILE - ROUNDING));
  return Object.assign(face, { u0, v0, nu: tiles(u1 - u0), nv: tiles(v1 - v0) });
}

// ---- the world's faces

/** In the world's own order: the floor, then +y -y +z -z +x -x of every box. */
export function buildFaces(surf: BloodSurface): void {
  const { world, faces } = surf;
  const floor = paintedFloor(world);
  faces.push(boxFace(0, [floor.x0, 0, floor.z0], [floor.x1, 0, floor.z1]));
  const buried = buriedSides(world);
  for (let k = 0; k < 6 * world.boxCount; k += 6) {
    const min = world.boxes.subarray(k, k + 3);
    const max = world.boxes.subarray(k + 3, k + 6);
    const { bare } = world._boxList[k / 6];
    for (let side = 0; side < 6; side++) {
      const face = boxFace(side >> 1, min, max);
      face.np = bare || (buried !== null && (buried[k / 6] & (1 << side)) > 0);
      faces.push(face);
    }
  }
  pack(surf);
}

/** Without the sea beside a quay. The ground of a modelled map lies on the floor plane all over the field. */
function paintedFloor({ floorRect, visual, half, pools }: World): Rect {
  if (!floorRect || visual) return { x0: -half, x1: half, z0: -half, z1: half };
  const edge = 0.5; // m
  let { x1 } = floorRect;
  for (const sea of pools) {
    const wholeSide = sea.z0 <= floorRect.z0 + edge && sea.z1 >= floorRect.z1 - edge;
    if (wholeSide && sea.x1 >= floorRect.x1 - edge) x1 = Math.min(x1, sea.x0);
  }
  return { ...floorRect, x1 };
}

/** Places the faces in shelves, the tallest first. */
function pack(surf: BloodSurface): void {
  const { faces } = surf;
  const largest = surf.renderer?.capabilities.maxTextureSize || USUAL_LARGEST_TEXTURE;
  const rows = Math.max(BODY_ROWS, largest - BODY_ROWS);
  const widest = faces.reduce((most, f) => Math.max(most, f.nu), LEAST_WIDTH);
  surf.PT_W = Math.min(largest, widest);
  const shelf: Shelf = { x: 0, y: 0, height: 0 };
  let left = 0;
  const high: SurfaceFace[][] = []; // by their height: sorting thousands would take longer than placing them
  for (const face of faces) {
    if (face.np) continue;
    high[face.nv] ??= [];
    high[face.nv].push(face);
  }
  for (const alike of high.reverse()) {
    for (const face of alike ?? []) if (!place(face, shelf, surf.PT_W, rows)) left++;
  }
  if (left > 0)
    console.warn(`[blood] ${left} faces do not fit the page table (${rows} rows): no blood on them`);
  surf._bodyShelf.y = Math.max(1, shelf.y + shelf.height);
  surf.ptH = surf._bodyShelf.y + BODY_ROWS;
}

/** Where the next face goes, in tiles. */
export interface Shelf {
  x: number;
  y: number;
  height: number;
}

/** False when the face finds no room in a table of so many columns and rows; a lower one may still. */
export function place(face: SurfaceFace, shelf: Shelf, columns: number, rows: number): boolean {
  if (shelf.x + face.nu > columns) {
    shelf.x = 0;
    shelf.y += shelf.height;
    shelf.height = 0;
  }
  face.np = shelf.y + face.nv > rows || face.nu > columns;
  if (face.np) return false;
  face.px = shelf.x;
  face.py = shelf.y;
  shelf.x += face.nu;
  shelf.height = Math.max(shelf.height, face.nv);
  return true;
}

// ---- which face

const OVERHANG = 0.012; // m that a point may lie beside its face

/** The axis of the largest component: y before z before x when they are equal. */
function faceAxis(nx: number, ny: number, nz: number): number {
  const x = Math.abs(nx);
  const y = Math.abs(ny);
  const z = Math.abs(nz);
  if (y >= x && y >= z) return 0;
  return z >= x ? 1 : 2;
}

/** 0 .. 5: +y -y +z -z +x -x. */
export function faceSide(nx: number, ny: number, nz: number): number {
  const axis = faceAxis(nx, ny, nz);
  const n = axis === 0 ? ny : axis === 1 ? nz : nx;
  return 2 * axis + (n > 0 ? 0 : 1);
}

const BOX_AXIS = [1, 2, 0]; // in a box's record, of a face's axis

export function faceAt({ world, faces }: BloodSurface, { x, y, z }: Point, n: Point, tol: number): number {
  const side = faceSide(n.x, n.y, n.z);
  let best = -1;
  let least = tol;
  const { half, boxes, _cellStart, _cellItems } = world;
  if (
    side === 0 &&
    Math.abs(y) < least &&
    Math.abs(x) <= half &&
    Math.abs(z) <= half &&
    !world.inHole(x, z)
  ) {
    best = 0;
    least = Math.abs(y);
  }
  const axis = side >> 1;
  const plane = BOX_AXIS[axis] + (side % 2 === 0 ? 3 : 0);
  const across = axis === 0 ? y : axis === 1 ? z : x;
  const cell = world._cell(z) * world._gridN + world._cell(x);
  for (let i = _cellStart[cell]; i < _cellStart[cell + 1]; i++) {
    const box = _cellItems[i];
    const k = 6 * box;
    const off = Math.abs(across - boxes[k + plane]);
    if (off >= least) continue;
    if (axis !== 2 && (x < boxes[k] - OVERHANG || x > boxes[k + 3] + OVERHANG)) continue;
    if (axis !== 0 && (y < boxes[k + 1] - OVERHANG || y > boxes[k + 4] + OVERHANG)) continue;
    if (axis !== 1 && (z < boxes[k + 2] - OVERHANG || z > boxes[k + 5] + OVERHANG)) continue;
    const face = 1 + 6 * box + side;
    if (faces[face].np) continue;
    best = face;
    least = off;
  }
  return best;
}
