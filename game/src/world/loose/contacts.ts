// contacts.ts: where a loose thing touches the floor, the world's boxes and moving colliders. They are looked for on the
// way that it is about to go, so that it comes to lie on things, not in them.

import { Quaternion, Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { Mover } from '../movers';
import { behindFace, FACE_X, FACE_Y, FACE_Z, faceEntered, nearestFace, touchBox } from '../spheres';
import type { World } from '../world';
import { type Axes, axesOf, overlap, UPRIGHT } from './box-overlap';
import type { LooseItem } from './loose';

export const CR = 0.008; // m, by which corners and edges are rounded
const AHEAD = 0.002; // m: a thing that lies has all its corners in touch, or it would tremble
const SUNK = 0.0005; // m that a thing may lie deep on an edge, for the same reason
const FLOOR_Y = 0.02; // m: a box that begins this low stands on the floor
const BOTTOM = 2; // face of a box
const MOST = 48;
const POINTS = 8; // four at each end
const SQUARE = [
  { u: -1, w: -1 },
  { u: 1, w: -1 },
  { u: -1, w: 1 },
  { u: 1, w: 1 },
];
const RIM = [
  { u: 1, w: 0 },
  { u: -1, w: 0 },
  { u: 0, w: 1 },
  { u: 0, w: -1 },
];

export class Contact {
  readonly r = new Vector3(); // from the thing's middle
  readonly n = new Vector3(); // towards the thing
  m: Mover | null = null; // null: the world
  gap = 0.5; // m before it moves; below 0 it is inside
  v0 = 0.5; // m/s along n before it was solved
  wanted = 0.5; // m/s, the least after it
  k = 0.5; // 1/kg along n
  jn = 0.5; // N s along n, and
  readonly jt = new Vector3(); // across it
}

/** Shared: of the thing that moves now. */
export const found: readonly Contact[] = Array.from({ length: MOST }, () => new Contact());

const near = new Int32Array(2048); // boxes of the world around a thing: many on a finely cut hill
const axes: Axes = new Float64Array(9); // of the thing as it is,
const axesNext: Axes = new Float64Array(9); // and as it would be
const theirs: Axes = new Float64Array(9); // of a moving collider
const points = Array.from({ length: POINTS }, () => new Vector3());
const pointsNext = Array.from({ length: POINTS }, () => new Vector3());

const touch = new Float64Array(4); // the normal, then the depth, m
const normal = new Vector3();
const centre = new Vector3();
const half = new Vector3();
const local = new Vector3();
const localWas = new Vector3();
const back = new Quaternion();
const cube = new Float32Array(6); // a moving collider in its own frame

/** Returns how many there are in `found`. The thing is about to go to `p` and `q`. */
export function contacts(world: World, it: LooseItem, p: Vector3, q: Quaternion): number {
  const reach = it.half.length() + 0.05;
  const count = world.boxesIn(p.x - reach, p.z - reach, p.x + reach, p.z + reach, near, near.length);
  placePoints(it, it.p, axesOf(it.q, axes), points);
  placePoints(it, p, axesOf(q, axesNext), pointsNext);
  let n = 0;
  for (let i = 0; i < POINTS; i++) n = pointInWorld(world, it, i, count, n);
  n = edgesOfBoxes(world, it, count, reach, n);
  for (const m of world.movers.list) {
    if (!m.active || m.ghost || m.loose) continue;
    const far = m.rad + reach;
    if (it.p.distanceToSquared(m.pos) < far * far) n = meetMover(it, m, n);
  }
  return n;
}

function add(n: number, it: LooseItem, r: Vector3, towards: Vector3, gap: number, m: Mover | null): number {
  if (n === MOST) return n;
  const c = found[n];
  c.r.copy(r);
  c.n.copy(towards);
  c.gap = gap;
  c.m = m;
  c.jn = 0;
  c.jt.set(0, 0, 0);
  c.k = 1 / it.m + it.iInv * local.crossVectors(r, towards).lengthSq() + (m ? 1 / m.mass : 0);
  return n + 1;
}

// ---- its own corners

/**
 * The corners of a box. A can or a cup has four points on each rim, the first always where the rim is lowest: so it rolls
 * like something round.
 */
function placePoints({ core, K }: LooseItem, p: Vector3, a: Axes, out: readonly Vector3[]): void {
  let x = a[0];
  let y = a[1];
  let z = a[2];
  let ex = a[6];
  let ey = a[7];
  let ez = a[8];
  if (K.round) {
    const lean = Math.sqrt(Math.max(0, 1 - a[4] * a[4]));
    if (lean > 0.02) {
      x = (a[4] * a[3]) / lean;
      y = (a[4] * a[4] - 1) / lean;
      z = (a[4] * a[5]) / lean;
      ex = a[4] * z - a[5] * y;
      ey = a[5] * x - a[3] * z;
      ez = a[3] * y - a[4] * x;
    }
  }
  for (let i = 0; i < POINTS; i++) {
    const place = (K.round ? RIM : SQUARE)[i & 3];
    const up = i & 4 ? core.y : -core.y;
    const u = core.x * place.u;
    const w = core.z * place.w;
    out[i].x = p.x + a[3] * up + x * u + ex * w;
    out[i].y = p.y + a[4] * up + y * u + ey * w;
    out[i].z = p.z + a[5] * up + z * u + ez * w;
  }
}

/** The deepest place of one corner in floor and boxes. */
function pointInWorld(world: World, it: LooseItem, i: number, count: number, n: number): number {
  const { x, y, z } = pointsNext[i];
  const from = points[i];
  const r = CR + AHEAD;
  touch.fill(0);
  if (y < r && !world.inHole(x, z)) {
    touch[1] = 1;
    touch[3] = r - y;
  }
  for (let b = 0; b < count; b++) inBox(world.boxes, 6 * near[b], x, y, z, r, from);
  if (touch[3] <= 0) return n;
  return addPoint(it, i, normal.set(touch[0], touch[1], touch[2]), null, n);
}

/** Writes into `touch` when that is deeper. */
function inBox(
  boxes: Float32Array,
  k: number,
  x: number,
  y: number,
  z: number,
  r: number,
  from: Vector3,
): void {
  if (!touchBox(boxes, k, x, y, z, r, touch)) return;
  // Pushed down into the floor, it would be thrown back and forth, and slip through the box sideways.
  const never = boxes !== cube && boxes[k + 1] <= FLOOR_Y ? BOTTOM : -1;
  const came = faceEntered(boxes, k, x, y, z, from.x, from.y, from.z, never);
  const face = came >= 0 ? came : nearestFace(boxes, k, x, y, z, never);
  const depth = behindFace(boxes, k, face, x, y, z) + r;
  if (depth <= touch[3]) return;
  touch[0] = FACE_X[face];
  touch[1] = FACE_Y[face];
  touch[2] = FACE_Z[face];
  touch[3] = depth;
}

/** `touch` says how deep it will be, its way there how far it has to go. */
function addPoint(it: LooseItem, i: number, towards: Vector3, m: Mover | null, n: number): number {
  const gap = AHEAD - touch[3] - local.subVectors(pointsNext[i], points[i]).dot(towards);
  centre.subVectors(points[i], it.p).addScaledVector(towards, -CR);
  return add(n, it, centre, towards, gap, m);
}

// ---- the edges of boxes on its faces, which its corners never meet

function edgesOfBoxes({ boxes }: World, it: LooseItem, count: number, reach: number, n: number): number {
  const { p } = it;
  for (let b = 0; b < count; b++) {
    const k = 6 * near[b];
    if (!isNear(boxes, k, p, reach)) continue;
    half.set(boxes[k + 3] - boxes[k], boxes[k + 4] - boxes[k + 1], boxes[k + 5] - boxes[k + 2]);
    half.multiplyScalar(0.5);
    centre.set(boxes[k], boxes[k + 1], boxes[k + 2]).add(half);
    const depth = overlap(p, axes, it.inner, centre, UPRIGHT, half, boxes[k + 1] <= FLOOR_Y, normal);
    if (depth <= 0) continue;
    localWas.x = clamp(p.x, boxes[k], boxes[k + 3]) - p.x;
    localWas.y = clamp(p.y, boxes[k + 1], boxes[k + 4]) - p.y;
    localWas.z = clamp(p.z, boxes[k + 2], boxes[k + 5]) - p.z;
    n = add(n, it, localWas, normal, SUNK - depth, null);
  }
  return n;
}

function isNear(boxes: Float32Array, k: number, { x, y, z }: Vector3, reach: number): boolean {
  return (
    x + reach > boxes[k] &&
    x - reach < boxes[k + 3] &&
    y + reach > boxes[k + 1] &&
    y - reach < boxes[k + 4] &&
    z + reach > boxes[k + 2] &&
    z - reach < boxes[k + 5]
  );
}

// ---- moving colliders: the same, in their own frame

function meetMover(it: LooseItem, m: Mover, n: number): number {
  const { p } = it;
  for (let axis = 0; axis < 3; axis++) {
    cube[3 + axis] = m.half.getComponent(axis);
    cube[axis] = -cube[3 + axis];
  }
  back.copy(m.quat).conjugate();
  for (let i = 0; i < POINTS; i++) {
    localWas.subVectors(points[i], m.pos).applyQuaternion(back);
    local.subVectors(pointsNext[i], m.pos).applyQuaternion(back);
    touch.fill(0);
    inBox(cube, 0, local.x, local.y, local.z, CR + AHEAD, localWas);
    if (touch[3] <= 0) continue;
    n = addPoint(it, i, normal.set(touch[0], touch[1], touch[2]).applyQuaternion(m.quat), m, n);
  }
  const depth = overlap(p, axes, it.inner, m.pos, axesOf(m.quat, theirs), m.half, false, normal);
  if (depth <= 0) return n;
  localWas.subVectors(p, m.pos).applyQuaternion(back).clamp(half.copy(m.half).negate(), m.half);
  localWas.applyQuaternion(m.quat).add(m.pos).sub(p);
  return add(n, it, localWas, normal, SUNK - depth, m);
}
