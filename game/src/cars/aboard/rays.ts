// rays.ts: what rays meet in a car's cabin.

import { Vector3 } from 'three';
import type { MeshHit, PreciseRay } from '../../fx/paint/bodies';
import { segBox } from '../box';
import type { Car } from '../car';
import { rayHit } from '../shell/ray';
import type { SolidBox } from '../specs/spec';

const NOWHERE = new Vector3(99, -50, 99); // m: no cabin reaches there, so nothing is painted
const UP = new Vector3(0, 1, 0);

const skin = rayHit();
const from = new Vector3();
const way = new Vector3();

/**
 * For drops that fly about in it. They land on seats and trim; at the shell's inner face and at a pane they end (`tri` is
 * -1), and never come out on the other side. A drop asks for each stretch of the cabin in turn, always the same: only the
 * first question casts a ray.
 */
export function cabinRay(car: Car): PreciseRay {
  const asked = new Float64Array(8).fill(Number.NaN);
  const met = rayHit();
  let t = -1;
  return (ox, oy, oz, dx, dy, dz, maxT, out) => {
    const now = car.game.simTime;
    const again =
      asked[0] === ox &&
      asked[1] === oy &&
      asked[2] === oz &&
      asked[3] === dx &&
      asked[4] === dy &&
      asked[5] === dz &&
      asked[6] === maxT &&
      asked[7] === now;
    if (!again) {
      asked[0] = ox;
      asked[1] = oy;
      asked[2] = oz;
      asked[3] = dx;
      asked[4] = dy;
      asked[5] = dz;
      asked[6] = maxT;
      asked[7] = now;
      t = cast(car, ox, oy, oz, dx, dy, dz, maxT, met);
    }
    if (t >= 0) copy(met, out);
    return t;
  };
}

function cast(
  car: Car,
  ox: number,
  oy: number,
  oz: number,
  dx: number,
  dy: number,
  dz: number,
  maxT: number,
  out: MeshHit,
): number {
  const inside = car.ideform?.raycast(ox, oy, oz, dx, dy, dz, maxT, out) ?? -1;
  const reach = inside < 0 ? maxT : inside;
  let end = reach;
  const shell = car.deform.raycast(ox, oy, oz, dx, dy, dz, reach, skin);
  const { rn } = skin;
  if (shell >= 0 && rn.x * dx + rn.y * dy + rn.z * dz > 0) end = shell; // else it comes from outside
  from.set(ox, oy, oz);
  end = paneAt(car, from, way.set(dx, dy, dz), end);
  if (end === reach) return inside;
  out.p.copy(from).addScaledVector(way, end);
  swallow(out);
  return end;
}

/** Whatever lands there leaves nothing. */
export function swallow(out: MeshHit): void {
  out.rest.copy(NOWHERE);
  out.n.copy(UP);
  out.rn.copy(UP);
  out.tri = -1;
}

const eye = new Vector3();
const look = new Vector3();

/** Where the nearest pane stops o + t d before `maxT`, else `maxT`. */
function paneAt({ game, glass, mat }: Car, o: Vector3, d: Vector3, maxT: number): number {
  const long = d.length();
  if (!game.doors || long < 1e-6) return maxT;
  eye.copy(o).applyMatrix4(mat);
  look.copy(d).transformDirection(mat);
  let end = maxT;
  for (const { ents } of glass) {
    const hit = game.doors.raycast(eye, look, end * long, ents);
    if (hit) end = Math.min(end, hit.t / long);
  }
  return end;
}

function copy(a: MeshHit, b: MeshHit): void {
  b.p.copy(a.p);
  b.rest.copy(a.rest);
  b.n.copy(a.n);
  b.rn.copy(a.rn);
  b.tri = a.tri;
}

// ---- seats, dashboard and the like as boxes

const o = new Vector3();
const d = new Vector3();

/** m from `from` along the unit vector `along` to the first box, -1: none. Who starts in a box isn't stopped by it. */
export function raySolids(
  { spec, inv, mat }: Car,
  from: Vector3,
  along: Vector3,
  maxT: number,
  nOut: Vector3,
): number {
  o.copy(from).applyMatrix4(inv);
  d.copy(along).transformDirection(inv);
  let nearest = Number.POSITIVE_INFINITY;
  let met: SolidBox | null = null;
  for (const box of spec.solids ?? []) {
    const t = segBox(o, d, maxT, ...box);
    if (t <= 0 || t >= nearest) continue;
    nearest = t;
    met = box;
  }
  if (!met) return -1;
  faceAt(met, nearest, nOut).transformDirection(mat);
  return nearest;
}

/** The outward normal of the face through which the ray comes in after t m. */
function faceAt(box: SolidBox, t: number, out: Vector3): Vector3 {
  let least = Number.POSITIVE_INFINITY;
  for (let axis = 0; axis < 3; axis++) {
    const v = d.getComponent(axis);
    const off = Math.abs(o.getComponent(axis) + t * v - box[v > 0 ? axis : axis + 3]);
    if (v === 0 || off >= least) continue;
    least = off;
    out.set(0, 0, 0).setComponent(axis, -Math.sign(v));
  }
  return out;
}
