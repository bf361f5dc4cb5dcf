// outline.ts: an oriented box between two heights as seen from above. This is what an upright cylinder meets of
// a box that lies on its side, hangs askew or sweeps past overhead.

import { flat } from '../core/maths';
import type { FloorPoint } from './course';
import type { Mover } from './movers';

const CORNERS = 8; // of a box: bit 0 is its +x side, bit 1 +y, bit 2 +z
const MOST = 32; // points: its corners, and two more for each of its edges

const cornerX = new Float64Array(CORNERS);
const cornerY = new Float64Array(CORNERS);
const cornerZ = new Float64Array(CORNERS);
const points = new Float64Array(2 * MOST); // x and z of each, sorted by them
const outline = new Float64Array(4 * MOST); // x and z of its corners, each to the left of the way from the one before
let pointCount = 0;
let count = 0;

/** Takes the outline of the part of a box from height `low` to `high`, m. False when nothing of it is there. */
export function takeOutline(m: Mover, low: number, high: number): boolean {
  placeCorners(m);
  pointCount = 0;
  for (let i = 0; i < CORNERS; i++) {
    if (cornerY[i] >= low && cornerY[i] <= high) addPoint(cornerX[i], cornerZ[i]);
    for (let side = 1; side < CORNERS; side *= 2) {
      if (i & side) continue;
      cutEdge(i, i | side, low);
      cutEdge(i, i | side, high);
    }
  }
  wrap();
  return count > 2;
}

/**
 * How far a circle has to go to leave the outline by the shortest way, m; 0 when they don't touch. Writes the unit
 * direction.
 */
export function wayOut(x: number, z: number, r: number, out: FloorPoint): number {
  let least = Number.POSITIVE_INFINITY; // from the centre inside to an edge
  let nearest = Number.POSITIVE_INFINITY; // from the centre outside to the outline
  for (let i = 0; i < count; i++) {
    const a = 2 * i;
    const b = 2 * ((i + 1) % count);
    const ex = outline[b] - outline[a];
    const ez = outline[b + 1] - outline[a + 1];
    const length = flat(ex, ez);
    const px = x - outline[a];
    const pz = z - outline[a + 1];
    const inside = (ex * pz - ez * px) / length;
    if (inside < 0) {
      const t = Math.max(0, Math.min(1, (px * ex + pz * ez) / (length * length)));
      const dx = px - t * ex;
      const dz = pz - t * ez;
      const d = flat(dx, dz);
      if (d < nearest) {
        nearest = d;
        out.x = dx / d;
        out.z = dz / d;
      }
    } else if (nearest === Number.POSITIVE_INFINITY && inside < least) {
      least = inside;
      out.x = ez / length;
      out.z = -ex / length;
    }
  }
  return nearest === Number.POSITIVE_INFINITY ? least + r : Math.max(0, r - nearest);
}

/** Writes the unit direction out of one of the outline's sides; false when it has fewer. */
export function outOfSide(i: number, out: FloorPoint): boolean {
  if (i >= count) return false;
  const a = 2 * i;
  const b = 2 * ((i + 1) % count);
  const ex = outline[b] - outline[a];
  const ez = outline[b + 1] - outline[a + 1];
  const length = flat(ex, ez);
  out.x = ez / length;
  out.z = -ex / length;
  return true;
}

/** How far a circle has to go in the unit direction (dx, dz) until the whole outline lies behind it, m. */
export function wayAlong(x: number, z: number, r: number, dx: number, dz: number): number {
  let most = Number.NEGATIVE_INFINITY;
  for (let o = 0; o < 2 * count; o += 2) {
    most = Math.max(most, (outline[o] - x) * dx + (outline[o + 1] - z) * dz);
  }
  return most + r;
}

// The columns of the rotation matrix, times the half sizes, lead from the middle to the faces.
function placeCorners({ pos, quat: { x, y, z, w }, half }: Mover): void {
  for (let i = 0; i < CORNERS; i++) {
    const u = i & 1 ? half.x : -half.x;
    const v = i & 2 ? half.y : -half.y;
    const t = i & 4 ? half.z : -half.z;
    cornerX[i] = pos.x + (1 - 2 * (y * y + z * z)) * u + 2 * (x * y - w * z) * v + 2 * (x * z + w * y) * t;
    cornerY[i] = pos.y + 2 * (x * y + w * z) * u + (1 - 2 * (x * x + z * z)) * v + 2 * (y * z - w * x) * t;
    cornerZ[i] = pos.z + 2 * (x * z - w * y) * u + 2 * (y * z + w * x) * v + (1 - 2 * (x * x + y * y)) * t;
  }
}

function cutEdge(a: number, b: number, height: number): void {
  const da = cornerY[a] - height;
  const db = cornerY[b] - height;
  if (da * db >= 0) return;
  const t = da / (da - db);
  addPoint(cornerX[a] + t * (cornerX[b] - cornerX[a]), cornerZ[a] + t * (cornerZ[b] - cornerZ[a]));
}

/** Keeps the points sorted by x, then z. */
function addPoint(x: number, z: number): void {
  let o = 2 * pointCount++;
  for (; o > 0 && (points[o - 2] > x || (points[o - 2] === x && points[o - 1] > z)); o -= 2) {
    points[o] = points[o - 2];
    points[o + 1] = points[o - 1];
  }
  points[o] = x;
  points[o + 1] = z;
}

/** Their convex hull: along the points and back, leaving out each one that lies inside the way past it. */
function wrap(): void {
  count = 0;
  for (let i = 0; i < pointCount; i++) walkTo(2 * i, 1);
  const turn = count;
  for (let i = pointCount - 2; i >= 0; i--) walkTo(2 * i, turn);
  count--; // the first point again
}

function walkTo(o: number, keep: number): void {
  while (count > keep && !turnsLeft(points[o], points[o + 1])) count--;
  outline[2 * count] = points[o];
  outline[2 * count + 1] = points[o + 1];
  count++;
}

const FLAT = 1e-9; // m2: rounding makes no corner

function turnsLeft(x: number, z: number): boolean {
  const a = 2 * count - 4;
  const b = 2 * count - 2;
  const ex = outline[b] - outline[a];
  const ez = outline[b + 1] - outline[a + 1];
  return ex * (z - outline[a + 1]) - ez * (x - outline[a]) > FLAT;
}
