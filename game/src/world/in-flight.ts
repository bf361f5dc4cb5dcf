// in-flight.ts: what stops whatever flies: the static world, the loose objects, and the solid parts of machines, such as a
// passing train. Who looks for a way doesn't ask for those parts: to people they are movers that push.

import { Vector3 } from 'three';
import { ballInMover, rayMover } from './mover-shapes';
import { raycast, segmentDyn } from './rays';
import { sphereDyn } from './spheres';
import type { Out3, World } from './world';

const from = new Vector3();
const way = new Vector3();
const face = new Vector3(); // a part's normal until it is known to win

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

/** Sets `machine` to the first part on the ray in `from` and `way`, if any, and returns how far the way is free, m. */
function firstPart(W: World, reach: number, outN: Out3): number {
  W.machine = null;
  for (const m of W.movers.machines) {
    if (!m.active) continue;
    const t = rayMover(m, from, way, reach, face);
    if (t >= reach) continue;
    reach = t;
    W.machine = m;
    outN.set(face.x, face.y, face.z);
  }
  return reach;
}

/** `sphereDyn` in flight; sets `sphDyn` or `machine` where it is deepest in one of those. */
export function sphereInFlight(W: World, x: number, y: number, z: number, r: number, outN: Out3): number {
  let deepest = sphereDyn(W, x, y, z, r, outN);
  W.machine = null;
  for (const m of W.movers.machines) {
    const depth = m.active ? ballInMover(m, x, y, z, r, face) : 0;
    if (depth <= deepest) continue;
    deepest = depth;
    W.machine = m;
    W.sphDyn = null;
    outN.set(face.x, face.y, face.z);
  }
  return deepest;
}
