// queries.ts: what walkers, swimmers and wounded people ask the static world: ground, walls, free places,
// water. Like rays.ts and spheres.ts exact against floor plane and boxes; the 2 m grid picks the boxes and
// nothing is allocated. They share scratch lists, so nothing that a query calls may query again.

import type { Vector3 } from 'three';
import { clamp, flat } from '../core/maths';
import { boxesIn } from './box-grid';
import type { Point, Pool } from './course';
import type { Out3, World } from './world';

const NONE = -1;
const OPEN_HOLE = -1000; // m: ground height where there is none
const STEP_OVER = 0.25; // m over the floor: lower boxes don't block a walker
export const WALK_UNDER = 1.9; // m: nor do boxes that begin higher
const HEADROOM = 1.6; // m above a walking root: what begins higher is overhead
const SHORE = 0.3; // m that people keep from a pool

const around = new Int32Array(1024); // boxes of a wall search; with more of them, all are tested

export function nearestWall(
  W: World,
  x: number,
  y: number,
  z: number,
  maxD: number,
  minTop: number,
  outP: Out3,
  outN: Out3,
  maxBot: number,
): number {
  W.lastTop = 0;
  const boxes = W.boxes;
  let list = around;
  let count = boxesIn(W, x - maxD, z - maxD, x + maxD, z + maxD, around, around.length);
  if (count === around.length) {
    list = W._allIdx;
    count = W.boxCount;
  }
  let best = maxD;
  let wall = NONE;
  for (let i = 0; i < count; i++) {
    const k = list[i] * 6;
    if (boxes[k + 4] < minTop || boxes[k + 1] > maxBot) continue;
    const dx = outside(x, boxes[k], boxes[k + 3]);
    const dz = outside(z, boxes[k + 2], boxes[k + 5]);
    const d = Math.sqrt(dx * dx + dz * dz);
    if (d < 0.0001 || d > best || (d === best && (wall === NONE || list[i] > wall))) continue;
    best = d;
    wall = list[i];
  }
  if (wall === NONE) return best;
  const k = wall * 6;
  const dx = outside(x, boxes[k], boxes[k + 3]);
  const dz = outside(z, boxes[k + 2], boxes[k + 5]);
  W.lastTop = boxes[k + 4];
  outP.set(x - dx, Math.min(y, W.lastTop - 0.05), z - dz);
  outN.set(dx / best, 0, dz / best);
  return best;
}

/** Signed distance of v beyond the range, 0 inside. */
function outside(v: number, min: number, max: number): number {
  return v < min ? v - min : v > max ? v - max : 0;
}

export function groundAt(W: World, x: number, z: number, fromY: number): number {
  let g = W.inHole(x, z) ? OPEN_HOLE : 0;
  const { boxes, _cellStart, _cellItems } = W;
  const cell = W._cell(z) * W._gridN + W._cell(x);
  const highest = fromY + 0.05;
  for (let i = _cellStart[cell]; i < _cellStart[cell + 1]; i++) {
    const k = _cellItems[i] * 6;
    const top = boxes[k + 4];
    if (top <= g || top > highest) continue;
    if (x >= boxes[k] && x <= boxes[k + 3] && z >= boxes[k + 2] && z <= boxes[k + 5]) g = top;
  }
  if (W.dyn) g = W.dyn.groundAt(x, z, fromY, g);
  const { cars } = W;
  if (!cars) return g;
  for (let n = 0; n < cars.length; n++) {
    if (cars[n].aboard.length > 0) g = cars[n].floorAt(x, z, fromY, g);
  }
  return g;
}

/** Then vehicles have floors, too. */
export function isAnybodyAboard({ cars }: World): boolean {
  if (cars) for (let n = 0; n < cars.length; n++) if (cars[n].aboard.length > 0) return true;
  return false;
}

export function onFloor(W: World, x: number, z: number): boolean {
  const f = W.floorRect;
  if (f) return x >= f.x0 && x <= f.x1 && z >= f.z0 && z <= f.z1;
  return Math.abs(x) <= W.half + 1 && Math.abs(z) <= W.half + 1;
}

// Walkers

export function blocked(W: World, x: number, z: number, r: number): boolean {
  const room = W.half - r;
  if (Math.abs(x) > room || Math.abs(z) > room) return true;
  const w = W.walk;
  if (w && (x < w.x0 + r || x > w.x1 - r || z < w.z0 + r || z > w.z1 - r)) return true;
  for (const pool of W.pools) if (within(pool, x, z, r + SHORE)) return true;
  const { boxes, _near, hills } = W;
  if (hills?.edgeNear(x, z, r)) return true;
  const reach = r + 0.1;
  let floor = w?.y ?? 0;
  const count = boxesIn(W, x - reach, z - reach, x + reach, z + reach, _near, _near.length);
  for (let i = 0; i < count; i++) {
    const k = _near[i] * 6;
    if (hills) floor = hills.at(clamp(x, boxes[k], boxes[k + 3]), clamp(z, boxes[k + 2], boxes[k + 5]));
    if (boxes[k + 4] < floor + STEP_OVER || boxes[k + 1] > floor + WALK_UNDER) continue;
    if (x > boxes[k] - r && x < boxes[k + 3] + r && z > boxes[k + 2] - r && z < boxes[k + 5] + r) return true;
  }
  return (W.doors?.blocks(x, z, r) ?? false) || (W.dyn?.blocks(x, z, r) ?? false);
}

export function pushCircle(W: World, p: Point, r: number, yStep: number, pools: boolean): boolean {
  const reach = r + 0.1;
  const { _near } = W;
  const count = boxesIn(W, p.x - reach, p.z - reach, p.x + reach, p.z + reach, _near, _near.length);
  let moved = false;
  for (let pass = 0; pass < 2; pass++) {
    for (let i = 0; i < count; i++) if (pushFromBox(W.boxes, _near[i] * 6, p, r, yStep)) moved = true;
    if (pools && p.y > -0.3 && !W.inHole(p.x, p.z)) {
      for (let n = 0; n < W.pools.length; n++) if (pushFromPool(W.pools[n], p, r)) moved = true;
    }
    if (pass === 0) {
      if (W.doors?.pushCircle(p, r)) moved = true;
      if (W.dyn?.pushCircle(p, r)) moved = true;
    }
    if (keepInField(p, W.half - r)) moved = true;
  }
  return moved;
}

function pushFromBox(boxes: Float32Array, k: number, p: Point, r: number, yStep: number): boolean {
  if (boxes[k + 4] < yStep || boxes[k + 1] > p.y + HEADROOM) return false;
  const x0 = boxes[k];
  const x1 = boxes[k + 3];
  const z0 = boxes[k + 2];
  const z1 = boxes[k + 5];
  if (p.x <= x0 - r || p.x >= x1 + r || p.z <= z0 - r || p.z >= z1 + r) return false;
  const dx = outside(p.x, x0, x1);
  const dz = outside(p.z, z0, z1);
  const d = Math.sqrt(dx * dx + dz * dz);
  if (d >= r) return false;
  if (d > 0.00001) {
    p.x += dx * (r / d - 1);
    p.z += dz * (r / d - 1);
  } else {
    toNearestEdge(p, x0 - r, x1 + r, z0 - r, z1 + r);
  }
  return true;
}

function pushFromPool(pool: Pool, p: Point, r: number): boolean {
  if (!within(pool, p.x, p.z, r)) return false;
  const { ramp } = pool;
  const x0 = pool.x0 - r;
  const x1 = pool.x1 + r;
  const z0 = pool.z0 - r;
  const z1 = pool.z1 + r;
  const shallow = ramp && p.z > (ramp.z0 ?? -1e9) && p.z < (ramp.z1 ?? 1e9);
  if (shallow && p.x - x0 <= Math.min(x1 - p.x, p.z - z0, z1 - p.z)) return false;
  toNearestEdge(p, x0, x1, z0, z1);
  return true;
}

/** Ties prefer min x, max x, min z, max z in this order. */
function toNearestEdge(p: Point, x0: number, x1: number, z0: number, z1: number): void {
  const best = Math.min(p.x - x0, x1 - p.x, p.z - z0, z1 - p.z);
  if (p.x - x0 === best) p.x = x0;
  else if (x1 - p.x === best) p.x = x1;
  else if (p.z - z0 === best) p.z = z0;
  else p.z = z1;
}

function keepInField(p: Point, room: number): boolean {
  const x = clamp(p.x, -room, room);
  const z = clamp(p.z, -room, room);
  if (x === p.x && z === p.z) return false;
  p.x = x;
  p.z = z;
  return true;
}

// Pools and water

/** True strictly inside the pool's hole grown by r. */
function within(pool: Pool, x: number, z: number, r: number): boolean {
  return x > pool.x0 - r && x < pool.x1 + r && z > pool.z0 - r && z < pool.z1 + r;
}

/** Asked for every particle of every body in each substep: an iterator for each answer made 250 KB of garbage a frame. */
export function poolAt({ pools }: World, x: number, z: number): Pool | null {
  for (let i = 0; i < pools.length; i++) {
    const pool = pools[i];
    if (x > pool.x0 && x < pool.x1 && z > pool.z0 && z < pool.z1) return pool;
  }
  return null;
}

/** Whether a pool lies in the rectangle, even in part. */
export function poolIn({ pools }: World, x0: number, z0: number, x1: number, z1: number): boolean {
  for (let i = 0; i < pools.length; i++) {
    const pool = pools[i];
    if (pool.x0 < x1 && pool.x1 > x0 && pool.z0 < z1 && pool.z1 > z0) return true;
  }
  return false;
}

export function nearestPool(W: World, x: number, z: number): Pool {
  let nearest = W.pool;
  let best = Number.POSITIVE_INFINITY;
  const { pools } = W;
  for (let n = 0; n < pools.length; n++) {
    const pool = pools[n];
    const d = flat(outside(x, pool.x0, pool.x1), outside(z, pool.z0, pool.z1));
    if (d >= best) continue;
    best = d;
    nearest = pool;
  }
  return nearest;
}

/** Level of the pools over a spot, whatever floats there; -Infinity on land. */
export function openWater(W: World, x: number, z: number): number {
  return W.inHole(x, z) ? W.pool.water : Number.NEGATIVE_INFINITY;
}

const GRAZING = -0.0001; // m for each metre: flatter rays slide over the surface

/** Metres along the ray to the surface of a pool, from above; Infinity where it isn't reached within maxT. */
export function toWater(W: World, o: Readonly<Vector3>, d: Readonly<Vector3>, maxT: number): number {
  if (d.y > GRAZING) return Number.POSITIVE_INFINITY;
  const t = (W.pool.water - o.y) / d.y;
  return t >= 0 && t <= maxT && W.inHole(o.x + d.x * t, o.z + d.z * t) ? t : Number.POSITIVE_INFINITY;
}

/** A flooded cabin keeps its own level; all pools of a map share one. */
export function waterY(W: World, x: number, y: number, z: number): number {
  if (!W.inHole(x, z)) return Number.NEGATIVE_INFINITY;
  const { cars } = W;
  for (let n = 0; cars && n < cars.length; n++) {
    const level = cars[n].cabWet ? cars[n].cabinWaterY(x, y, z) : null;
    if (level !== null) return level;
  }
  return W.pool.water;
}
