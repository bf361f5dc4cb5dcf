// rays.ts: what lies on a straight way through the static world: a step of a moving point, a bullet, a
// line of sight. The slab test: a way is inside a box while it is between the planes of all three axes.

import { Vector3 } from 'three';
import { newStamp } from './box-grid';
import type { Out3, World } from './world';

const NONE = -1;
const held = new Vector3(); // a loose object's normal until it is known to win

/** Where a way, kept as six numbers for its two ends, holds the share of it that is free. */
export const SHARE = 6;
/** Where a ray, kept as six numbers for its origin and its unit direction, holds how far it goes, m; then, how far it got. */
export const FAR = 6;

const ends = new Float64Array(SHARE + 1);
const line = new Float64Array(FAR + 1);

export function segment(
  W: World,
  x0: number,
  y0: number,
  z0: number,
  x1: number,
  y1: number,
  z1: number,
  outN: Out3,
): number {
  ends[0] = x0;
  ends[1] = y0;
  ends[2] = z0;
  ends[3] = x1;
  ends[4] = y1;
  ends[5] = z1;
  alongWay(W, ends, outN);
  return ends[SHARE];
}

export function alongWay(W: World, way: Float64Array, outN: Out3): void {
  const x0 = way[0];
  const y0 = way[1];
  const z0 = way[2];
  const x1 = way[3];
  const y1 = way[4];
  const z1 = way[5];
  const dx = x1 - x0;
  const dy = y1 - y0;
  const dz = z1 - z0;
  let best = 2;
  if (y1 < 0 && y0 >= 0) {
    const t = y0 / (y0 - y1);
    if (!W.inHole(x0 + dx * t, z0 + dz * t)) {
      best = t;
      outN.set(0, 1, 0);
    }
  }

  const ix = inverse(dx);
  const iy = inverse(dy);
  const iz = inverse(dz);
  const { boxes, _cellStart, _cellItems, _segSeen, _gridN } = W;
  const stamp = newStamp(W);
  const ca = W._cell(Math.min(x0, x1));
  const cb = W._cell(Math.max(x0, x1));
  const ra = W._cell(Math.min(z0, z1));
  const rb = W._cell(Math.max(z0, z1));
  let hit = NONE;
  for (let row = ra; row <= rb; row++) {
    for (let cell = row * _gridN + ca; cell <= row * _gridN + cb; cell++) {
      for (let k = _cellStart[cell]; k < _cellStart[cell + 1]; k++) {
        const box = _cellItems[k];
        if (_segSeen[box] === stamp) continue;
        _segSeen[box] = stamp;
        const t = entry(boxes, box * 6, x0, y0, z0, ix, iy, iz);
        if (!(t <= 1 && t < best)) continue;
        best = Math.max(0, t);
        hit = box;
      }
    }
  }
  if (hit !== NONE) writeEntryNormal(boxes, hit * 6, x0, y0, z0, dx, dy, dz, outN);
  way[SHARE] = best;
}

export function segmentDyn(
  W: World,
  x0: number,
  y0: number,
  z0: number,
  x1: number,
  y1: number,
  z1: number,
  outN: Out3,
): number {
  const t = segment(W, x0, y0, z0, x1, y1, z1, outN);
  W.segDyn = null;
  const length = Math.hypot(x1 - x0, y1 - y0, z1 - z0);
  if (!W.dyn || length < 1e-9) return t;
  const k = 1 / length;
  const reach = length * Math.min(1, t);
  const d = W.dyn.raycast(x0, y0, z0, (x1 - x0) * k, (y1 - y0) * k, (z1 - z0) * k, reach, held);
  if (!(d * k < t)) return t;
  outN.set(held.x, held.y, held.z);
  W.segDyn = W.dyn.lastHit;
  return d * k;
}

/** `boxes`: only the first so many of them count. */
export function raycast(
  W: World,
  ox: number,
  oy: number,
  oz: number,
  dx: number,
  dy: number,
  dz: number,
  maxT: number,
  outN: Out3,
  boxes: number,
): number {
  line[0] = ox;
  line[1] = oy;
  line[2] = oz;
  line[3] = dx;
  line[4] = dy;
  line[5] = dz;
  line[FAR] = maxT;
  alongRay(W, line, outN, boxes);
  return line[FAR];
}

export function alongRay(W: World, ray: Float64Array, outN: Out3, boxes: number): void {
  const ox = ray[0];
  const oy = ray[1];
  const oz = ray[2];
  const dx = ray[3];
  const dy = ray[4];
  const dz = ray[5];
  let found = false;
  if (dy < -1e-8) {
    const t = -oy / dy;
    const x = ox + dx * t;
    const z = oz + dz * t;
    if (t >= 0 && t < ray[FAR] && W._onFloor(x, z) && !W.inHole(x, z)) {
      ray[FAR] = t;
      found = true;
      outN.set(0, 1, 0);
    }
  }

  const box = firstBox(W, ray, boxes);
  if (box !== NONE) {
    found = true;
    writeEntryNormal(W.boxes, box * 6, ox, oy, oz, dx, dy, dz, outN);
  }

  W.rayDyn = null;
  if (W.dyn) {
    const t = W.dyn.raycast(ox, oy, oz, dx, dy, dz, ray[FAR], outN);
    if (t < ray[FAR]) {
      W.rayDyn = W.dyn.lastHit;
      ray[FAR] = t;
      return;
    }
  }
  if (!found) ray[FAR] = Number.POSITIVE_INFINITY;
}

// A path that runs along a plane of the box must not turn 0 / 0 into a limit: with +Infinity the slab's
// two distances are (-Infinity, Infinity) between the planes and equal infinities outside.
function inverse(d: number): number {
  return d === 0 ? Number.POSITIVE_INFINITY : 1 / d;
}

/** Where the path enters box k / 6, negative when it starts inside; Infinity when it misses or lies behind. */
function entry(
  boxes: Float32Array,
  k: number,
  ox: number,
  oy: number,
  oz: number,
  ix: number,
  iy: number,
  iz: number,
): number {
  let near = (boxes[k] - ox) * ix;
  let far = (boxes[k + 3] - ox) * ix;
  if (near > far) {
    const swap = near;
    near = far;
    far = swap;
  }
  let a = (boxes[k + 1] - oy) * iy;
  let b = (boxes[k + 4] - oy) * iy;
  if (a > b) {
    const swap = a;
    a = b;
    b = swap;
  }
  if (a > near || Number.isNaN(near)) near = a;
  if (b < far || Number.isNaN(far)) far = b;
  a = (boxes[k + 2] - oz) * iz;
  b = (boxes[k + 5] - oz) * iz;
  if (a > b) {
    const swap = a;
    a = b;
    b = swap;
  }
  if (a > near || Number.isNaN(near)) near = a;
  if (b < far || Number.isNaN(far)) far = b;
  return far < near || far < 0 ? Number.POSITIVE_INFINITY : near;
}

/** The normal of the face through which the path enters, against the path. Ties prefer x, then y. */
function writeEntryNormal(
  boxes: Float32Array,
  k: number,
  ox: number,
  oy: number,
  oz: number,
  dx: number,
  dy: number,
  dz: number,
  outN: Out3,
): void {
  const x = planeEntry(boxes[k], boxes[k + 3], ox, dx);
  const y = planeEntry(boxes[k + 1], boxes[k + 4], oy, dy);
  const z = planeEntry(boxes[k + 2], boxes[k + 5], oz, dz);
  if (z > Math.max(x, y)) outN.set(0, 0, dz > 0 ? -1 : 1);
  else if (y > x) outN.set(0, dy > 0 ? -1 : 1, 0);
  else outN.set(dx > 0 ? -1 : 1, 0, 0);
}

function planeEntry(min: number, max: number, o: number, d: number): number {
  return d === 0 ? Number.NEGATIVE_INFINITY : ((d > 0 ? min : max) - o) / d;
}

/**
 * The first box on a ray, -1 for none; the ray ends there. Walks the cells under it and stops at the first hit
 * that lies before the next cell: in the lab eleven times as fast as testing all 336 boxes.
 * Beyond the grid the walk goes on along its edge cells, which list what lies out there. A ray of NaN must end, too.
 */
function firstBox(W: World, ray: Float64Array, count: number): number {
  const { boxes, _gridN: n, _cellStart, _cellItems, _segSeen } = W;
  const stamp = newStamp(W);
  const ox = ray[0];
  const oy = ray[1];
  const oz = ray[2];
  const dx = ray[3];
  const dz = ray[5];
  const ix = inverse(dx);
  const iy = inverse(ray[4]);
  const iz = inverse(dz);
  const sx = dx > 0 ? 1 : -1;
  const sz = dz > 0 ? 1 : -1;
  const stepX = Math.abs(W._gridC * ix);
  const stepZ = Math.abs(W._gridC * iz);
  let cx = W._cell(ox);
  let cz = W._cell(oz);
  let nextX = toBoundary(W, cx, ox, ix);
  let nextZ = toBoundary(W, cz, oz, iz);
  let hit = NONE;
  for (;;) {
    const cell = cz * n + cx;
    for (let k = _cellStart[cell]; k < _cellStart[cell + 1]; k++) {
      const box = _cellItems[k];
      if (box >= count || _segSeen[box] === stamp) continue;
      _segSeen[box] = stamp;
      const t = entry(boxes, box * 6, ox, oy, oz, ix, iy, iz);
      if (!(t >= 0 && t < ray[FAR])) continue;
      ray[FAR] = t;
      hit = box;
    }
    if (nextX < nextZ) {
      if (!(nextX < ray[FAR])) return hit;
      cx += sx;
      nextX = cx + sx < 0 || cx + sx >= n ? Number.POSITIVE_INFINITY : nextX + stepX;
    } else {
      if (!(nextZ < ray[FAR])) return hit;
      cz += sz;
      nextZ = cz + sz < 0 || cz + sz >= n ? Number.POSITIVE_INFINITY : nextZ + stepZ;
    }
  }
}

/** Ray distance to where the next cell row or column begins, Infinity when this is the last one that way. */
function toBoundary(W: World, cell: number, o: number, inv: number): number {
  const last = inv > 0 ? W._gridN - 1 : 0;
  if (cell === last || inv === Number.POSITIVE_INFINITY) return Number.POSITIVE_INFINITY;
  return ((inv > 0 ? cell + 1 : cell) * W._gridC - W.half - 1 - o) * inv;
}
