// queries.ts: what rays, walkers and thrown things meet of the boxes. The world asks these after its own walls; they
// never ask it back.

import { Vector3 } from 'three';
import type { Point } from '../../world/course';
import type { Out3 } from '../../world/world';
import type { ContainerBody, Footprint } from './body';

const LEVEL = 0.85; // upward part of a top's normal, 32 degrees: steeper ones can't be stood on
const STEP_UP = 0.05; // m
const HEADROOM = 1.6; // m above a walker's root: what begins higher hangs overhead
const STEP_OVER = 0.3; // m: what ends lower doesn't stop a walker
const IN_THE_WAY = { from: 0.25, to: 1.5 }; // m over the ground

const o = new Vector3();
const d = new Vector3();

/** The nearest box that a ray enters before maxT; `hit` receives how far away, and which way that side looks. */
export function rayBoxes(
  list: readonly ContainerBody[],
  ox: number,
  oy: number,
  oz: number,
  dx: number,
  dy: number,
  dz: number,
  maxT: number,
  hit: { t: number; n: Out3 },
): ContainerBody | null {
  let first: ContainerBody | null = null;
  hit.t = maxT;
  for (const b of list) {
    const cx = b.pos.x - ox;
    const cy = b.pos.y - oy;
    const cz = b.pos.z - oz;
    const along = cx * dx + cy * dy + cz * dz;
    if (along < -b.rad || along - b.rad > hit.t) continue;
    if (cx * cx + cy * cy + cz * cz - along * along > b.rad * b.rad) continue;
    toLocal(b, -cx, -cy, -cz, o);
    toLocal(b, dx, dy, dz, d);
    if (enters(b, hit)) first = b;
  }
  return first;
}

/** Clips the ray in `o` and `d` to the box; false when it begins inside, misses, or comes after `hit`. */
function enters({ half, R: { elements: e } }: ContainerBody, hit: { t: number; n: Out3 }): boolean {
  let t0 = Number.NEGATIVE_INFINITY;
  let t1 = Number.POSITIVE_INFINITY;
  let face = 0;
  for (let i = 0; i < 3; i++) {
    const at = o.getComponent(i);
    const v = d.getComponent(i);
    const h = half.getComponent(i);
    if (Math.abs(v) < 1e-9) {
      if (Math.abs(at) > h) return false;
      continue;
    }
    const near = (-Math.sign(v) * h - at) / v;
    if (near > t0) {
      t0 = near;
      face = i;
    }
    t1 = Math.min(t1, (Math.sign(v) * h - at) / v);
    if (t0 > t1) return false;
  }
  if (t0 < 0 || t0 >= hit.t) return false;
  const side = -Math.sign(d.getComponent(face));
  hit.t = t0;
  hit.n.set(side * e[3 * face], side * e[3 * face + 1], side * e[3 * face + 2]);
  return true;
}

const inside = new Vector3();
const nearest = new Vector3();

/** How deep a sphere is in a box, m; 0 when they don't touch. Writes the way out. */
export function sphereIn(
  b: ContainerBody,
  x: number,
  y: number,
  z: number,
  r: number,
  outN: Vector3,
): number {
  const { pos, half, R } = b;
  const reach = b.rad + r;
  outN.set(x - pos.x, y - pos.y, z - pos.z);
  if (outN.lengthSq() > reach * reach) return 0;
  toLocal(b, outN.x, outN.y, outN.z, inside);
  nearest.copy(inside).clamp(outN.copy(half).negate(), half);
  outN.subVectors(inside, nearest);
  const away = outN.length();
  if (away > 1e-6) {
    outN.divideScalar(away).applyMatrix3(R);
    return Math.max(0, r - away);
  }
  const ex = half.x - Math.abs(inside.x);
  const ey = half.y - Math.abs(inside.y);
  const ez = half.z - Math.abs(inside.z);
  const axis = ey <= ex && ey <= ez ? 1 : ex <= ez ? 0 : 2;
  const side = inside.getComponent(axis) < 0 ? -1 : 1;
  outN.set(0, 0, 0).setComponent(axis, side).applyMatrix3(R);
  return r + (axis === 1 ? ey : axis === 0 ? ex : ez);
}

function toLocal({ R: { elements: e } }: ContainerBody, x: number, y: number, z: number, out: Vector3): void {
  out.x = x * e[0] + y * e[1] + z * e[2];
  out.y = x * e[3] + y * e[4] + z * e[5];
  out.z = x * e[6] + y * e[7] + z * e[8];
}

// ---- walkers

/** The highest top at (x, z) that somebody at `fromY` can step on, if it lies above g. */
export function topAt(
  list: readonly ContainerBody[],
  x: number,
  z: number,
  fromY: number,
  g: number,
): number {
  for (const b of list) {
    if (!isNear(b, x, z, 0)) continue;
    const { n, hu, flat, ax, az, hx, hz } = footprint(b);
    if (!flat) continue;
    const dx = x - b.pos.x;
    const dz = z - b.pos.z;
    if (Math.abs(dx * ax + dz * az) > hx || Math.abs(dz * ax - dx * az) > hz) continue;
    const top = b.pos.y + (hu - n.x * dx - n.z * dz) / n.y;
    if (top <= fromY + STEP_UP && top > g) g = top;
  }
  return g;
}

/** Moves a walker out of the boxes that stand beside them. */
export function pushWalker(list: readonly ContainerBody[], p: Point, r: number): boolean {
  let moved = false;
  for (const b of list) {
    if (!isNear(b, p.x, p.z, r)) continue;
    const { ax, az, hx, hz, y0, y1 } = footprint(b);
    if (y0 > p.y + HEADROOM || y1 < p.y + STEP_OVER) continue;
    const dx = p.x - b.pos.x;
    const dz = p.z - b.pos.z;
    const lx = dx * ax + dz * az;
    const lz = dz * ax - dx * az;
    const ex = hx + r - Math.abs(lx);
    const ez = hz + r - Math.abs(lz);
    if (ex <= 0 || ez <= 0) continue;
    const byX = ex < ez ? (lx < 0 ? -ex : ex) : 0;
    const byZ = ex < ez ? 0 : lz < 0 ? -ez : ez;
    p.x += byX * ax - byZ * az;
    p.z += byX * az + byZ * ax;
    moved = true;
  }
  return moved;
}

/** Whether a box stands in a walker's way there. */
export function blocksWay(list: readonly ContainerBody[], x: number, z: number, r: number): boolean {
  return list.some((b) => {
    if (!isNear(b, x, z, r)) return false;
    const { ax, az, hx, hz, y0, y1 } = footprint(b);
    if (y0 > IN_THE_WAY.to || y1 < IN_THE_WAY.from) return false;
    const dx = x - b.pos.x;
    const dz = z - b.pos.z;
    return Math.abs(dx * ax + dz * az) < hx + r && Math.abs(dz * ax - dx * az) < hz + r;
  });
}

function isNear({ pos, rad }: ContainerBody, x: number, z: number, r: number): boolean {
  const dx = x - pos.x;
  const dz = z - pos.z;
  return dx * dx + dz * dz <= (rad + r) ** 2;
}

export function footprint(b: ContainerBody): Footprint {
  const { fp } = b;
  if (!fp.known) measure(b, fp);
  return fp;
}

/** A tilted box covers more ground, by as much as its upright axis leans over. */
function measure({ R: { elements: e }, half, pos }: ContainerBody, fp: Footprint): void {
  let upright = 0;
  for (let i = 1; i < 3; i++) if (Math.abs(e[3 * i + 1]) > Math.abs(e[3 * upright + 1])) upright = i;
  const p = upright === 0 ? 1 : 0;
  const q = upright === 2 ? 1 : 2;
  const long = half.getComponent(q) > half.getComponent(p) ? q : p;
  const short = long === p ? q : p;
  const { n } = fp;
  fp.known = true;
  fp.hu = half.getComponent(upright);
  n.fromArray(e, 3 * upright).multiplyScalar(e[3 * upright + 1] < 0 ? -1 : 1);
  fp.flat = n.y > LEVEL;
  const length = Math.hypot(e[3 * long], e[3 * long + 2]);
  fp.ax = length > 0 ? e[3 * long] / length : 1;
  fp.az = length > 0 ? e[3 * long + 2] / length : 0;
  const width = Math.hypot(e[3 * short], e[3 * short + 2]);
  fp.hx = half.getComponent(long) * length + fp.hu * Math.abs(n.x * fp.ax + n.z * fp.az);
  fp.hz = half.getComponent(short) * width + fp.hu * Math.abs(n.z * fp.ax - n.x * fp.az);
  const high = half.x * Math.abs(e[1]) + half.y * Math.abs(e[4]) + half.z * Math.abs(e[7]);
  fp.y0 = pos.y - high;
  fp.y1 = pos.y + high;
}
