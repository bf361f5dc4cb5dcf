// in-flight.ts: what stops whatever flies: the static world, the loose objects, and the solid parts of machines, such as a
// passing train. Who looks for a way doesn't ask for those parts: to people they are movers that push.

import { Vector3 } from 'three';
import { physicsTime } from '../core/physics-time';
import { ballInMover, rayMover } from './mover-shapes';
import type { Mover } from './movers';
import { raycast, segmentDyn } from './rays';
import { sphereDyn } from './spheres';
import type { Out3, World } from './world';

const from = new Vector3();
const way = new Vector3();
const face = new Vector3(); // a part's normal until it is known to win
const unread = new Vector3();

/** `raycast` in flight; sets `rayDyn` or `machine` where one of those comes first. */
export function rayInFlight(
  W: World,
  ox: number,
  oy: number,
  oz: number,
  dx: number,
  dy: number,
  dz: number,
  maxT: number,
  outN: Out3,
): number {
  const t = raycast(W, ox, oy, oz, dx, dy, dz, maxT, outN, W.boxCount);
  from.set(ox, oy, oz);
  way.set(dx, dy, dz);
  const free = firstPart(W, Math.min(t, maxT), outN);
  if (!W.machine) return t;
  W.rayDyn = null;
  return free;
}

/** `segmentDyn` in flight; sets `segDyn` or `machine` where one of those comes first. */
export function segmentInFlight(
  W: World,
  x0: number,
  y0: number,
  z0: number,
  x1: number,
  y1: number,
  z1: number,
  outN: Out3,
): number {
  const share = segmentDyn(W, x0, y0, z0, x1, y1, z1, outN);
  from.set(x0, y0, z0);
  const length = way.set(x1, y1, z1).sub(from).length();
  way.divideScalar(Math.max(length, 1e-9));
  const free = firstPart(W, length * Math.min(1, share), outN);
  if (!W.machine) return share;
  W.segDyn = null;
  return free / length;
}

/** Whether a machine covers what lies `d` m along the unit vector `along`, as `wallBefore` says of walls. */
export function machineBefore(W: World, o: Readonly<Vector3>, along: Readonly<Vector3>, d: number): boolean {
  from.copy(o);
  way.copy(along);
  return firstPart(W, d, unread) < d;
}

/** Sets `machine` to the first part on the ray in `from` and `way`, if any, and returns how far the way is free, m. */
function firstPart(W: World, reach: number, outN: Out3): number {
  W.machine = null;
  const { machines } = W.movers;
  for (let n = 0; n < machines.length; n++) {
    const m = machines[n];
    if (!m.active || !isNear(m, reach)) continue;
    const t = cameOver(m) > 0 ? 0 : rayMover(m, from, way, reach, face);
    if (t >= reach) continue;
    reach = t;
    W.machine = m;
    outN.set(face.x, face.y, face.z);
  }
  return reach;
}

/** Whether the ray comes near it at all. Most machines are far away, and everything that flies asks for all of them. */
function isNear({ pos, rad }: Mover, reach: number): boolean {
  const x = pos.x - from.x;
  const y = pos.y - from.y;
  const z = pos.z - from.z;
  const along = x * way.x + y * way.y + z * way.z;
  if (along < -rad || along > reach + rad) return false;
  return x * x + y * y + z * z - along * along <= rad * rad;
}

/** `sphereDyn` in flight; sets `sphDyn` or `machine` where it is deepest in one of those. */
export function sphereInFlight(W: World, x: number, y: number, z: number, r: number, outN: Out3): number {
  let deepest = sphereDyn(W, x, y, z, r, outN);
  W.machine = null;
  from.set(x, y, z);
  for (const m of W.movers.machines) {
    if (!m.active) continue;
    const over = cameOver(m);
    const depth = over > 0 ? over + r : ballInMover(m, x, y, z, r, face);
    if (depth <= deepest) continue;
    deepest = depth;
    W.machine = m;
    W.sphDyn = null;
    outN.set(face.x, face.y, face.z);
  }
  return deepest;
}

const FRAME = physicsTime(Number.POSITIVE_INFINITY); // s in which machines move, in the longest one
const ON_FACE = 0.001; // m: what has stopped on the side of a part isn't in it
const speed = new Vector3();
const before = new Vector3(); // where `from` was to the part a frame ago

/**
 * How deep `from` is behind the face with which the part has just come over it, m; 0 where it hasn't. A train comes 0.8 m
 * in a frame: what flew before it would pass through it, or come out at its side. What starts inside a part is free.
 */
function cameOver(m: Mover): number {
  if (m.still || from.distanceToSquared(m.pos) > m.rad * m.rad) return 0;
  speed.subVectors(from, m.pos);
  speed.crossVectors(m.angVel, speed).add(m.vel);
  const far = speed.length() * FRAME;
  if (far === 0) return 0;
  before.copy(from).addScaledVector(speed, FRAME);
  speed.normalize().negate();
  const t = rayMover(m, before, speed, far, face);
  if (t >= far || ballInMover(m, from.x, from.y, from.z, 0, unread) < ON_FACE) return 0;
  return -face.dot(speed) * (far - t);
}
