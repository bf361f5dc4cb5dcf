// ray.ts: where a ray meets a motorbike: its body, one of its small parts, or a wheel.

import { Vector3 } from 'three';
import { segBox } from '../box';
import type { CarSurfaceHit } from '../damage/ray';
import type { Moto } from './moto';
import { placeOf } from './parts';

const MIDDLE = 0.6; // m over the ground,
const R = Math.SQRT2; // and all of it within that
const LEAST = 0.04; // m, half a small part

const o = new Vector3(); // in the bike's frame
const d = new Vector3();
const at = new Vector3();
const lo = new Vector3();
const hi = new Vector3();

let best = 0; // m

/** As `raycast` of a car. */
export function raycast(m: Moto, from: Vector3, way: Vector3, maxT: number, out: CarSurfaceHit): number {
  if (passesBy(m, from, way, maxT)) return -1;
  o.copy(from).applyMatrix4(m.inv);
  d.copy(way).transformDirection(m.inv);
  best = maxT;
  let found = meets(out, 'body', -1, -0.2, 0.36, -0.98, 0.2, 1.1, 0.62);
  for (let i = 0; i < m.parts.length; i++) {
    const { loose } = m.parts[i];
    if (loose.deb) continue;
    const { x, y, z } = placeOf(m, m.parts[i], at);
    const r = Math.max(LEAST, loose.r);
    found = meets(out, 'part', i, x - r, y - r, z - r, x + r, y + r, z + r) || found;
  }
  const { wr, zf, zr } = m.spec;
  found = meets(out, 'wheel', 0, -0.07, 0, zf - wr, 0.07, 2 * wr, zf + wr) || found;
  found = meets(out, 'wheel', 2, -0.08, 0, zr - wr, 0.08, 2 * wr, zr + wr) || found;
  if (!found) return -1;
  out.leaf = null;
  out.hit.rest.copy(out.hit.p);
  out.hit.rn.copy(out.hit.n);
  out.wn.copy(out.hit.n).transformDirection(m.mat);
  out.t = best;
  return best;
}

function passesBy({ pos }: Moto, from: Vector3, way: Vector3, maxT: number): boolean {
  at.copy(pos).sub(from);
  at.y += MIDDLE;
  const along = at.dot(way);
  return along < -R || along > maxT + R || at.lengthSq() - along * along > R * R;
}

/** From without, and not behind what was found before. */
function meets(
  out: CarSurfaceHit,
  part: CarSurfaceHit['part'],
  wi: number,
  x0: number,
  y0: number,
  z0: number,
  x1: number,
  y1: number,
  z1: number,
): boolean {
  const t = segBox(o, d, best, x0, y0, z0, x1, y1, z1);
  if (t <= 0) return false;
  best = t;
  out.part = part;
  out.wi = wi;
  out.hit.p.copy(o).addScaledVector(d, t);
  faceAt(out.hit.p, lo.set(x0, y0, z0), hi.set(x1, y1, z1), out.hit.n);
  return true;
}

/** Of the face through which it came in. */
function faceAt(p: Vector3, low: Vector3, high: Vector3, n: Vector3): void {
  let nearest = Number.POSITIVE_INFINITY;
  for (let k = 0; k < 3; k++) {
    const ahead = d.getComponent(k) > 0;
    const away = Math.abs(p.getComponent(k) - (ahead ? low : high).getComponent(k));
    if (away >= nearest) continue;
    nearest = away;
    n.set(0, 0, 0).setComponent(k, ahead ? -1 : 1);
  }
}
