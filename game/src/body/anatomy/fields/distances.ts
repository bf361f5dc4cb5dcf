// distances.ts: the solids of which organs and flat bones are modelled, as signed distances: negative inside, m.
// A field is asked hundreds of thousands of times: plain numbers, and no allocation.

import { clamp, flat } from '../../../core/maths';
import type { RestPoint } from '../../shape/body-def';

/** About the signed distance from a point of the rest pose to a surface; exact only near it. */
export type Field = (x: number, y: number, z: number) => number;

/** Minimum, rounded where the two differ by less than k. */
export function smin(a: number, b: number, k: number): number {
  const h = clamp(0.5 + (0.5 * (b - a)) / k, 0, 1);
  return b + (a - b) * h - k * h * (1 - h);
}

export const smax = (a: number, b: number, k: number): number => -smin(-a, -b, k);

/** What a leaves when b is cut out of it, with an edge rounded over k. */
export const carve = (a: number, b: number, k: number): number => smax(a, -b, k);

/** A capsule from a to b whose radius runs from ra to rb. */
export function cap(
  x: number,
  y: number,
  z: number,
  a: RestPoint,
  b: RestPoint,
  ra: number,
  rb = ra,
): number {
  const ex = b[0] - a[0];
  const ey = b[1] - a[1];
  const ez = b[2] - a[2];
  const wx = x - a[0];
  const wy = y - a[1];
  const wz = z - a[2];
  const t = clamp((wx * ex + wy * ey + wz * ez) / (ex * ex + ey * ey + ez * ez || 1), 0, 1);
  return length(wx - ex * t, wy - ey * t, wz - ez * t) - (ra + (rb - ra) * t);
}

/** Capsules along a path, with a radius at each point, blended over k. */
export function chainCap(
  x: number,
  y: number,
  z: number,
  points: readonly RestPoint[],
  radii: readonly number[],
  k = 0.004,
): number {
  let d = 1e9;
  for (let i = 0; i < points.length - 1; i++) {
    d = smin(d, cap(x, y, z, points[i], points[i + 1], radii[i], radii[i + 1]), k);
  }
  return d;
}

/** An ellipsoid about c with the half axes r. */
export function ell(x: number, y: number, z: number, c: RestPoint, r: RestPoint): number {
  const px = (x - c[0]) / r[0];
  const py = (y - c[1]) / r[1];
  const pz = (z - c[2]) / r[2];
  const k0 = length(px, py, pz);
  const k1 = length(px / r[0], py / r[1], pz / r[2]);
  return k1 > 1e-9 ? (k0 * (k0 - 1)) / k1 : -Math.min(r[0], r[1], r[2]);
}

/** An ellipse about the origin of a plane. */
export function ell2(u: number, v: number, ru: number, rv: number): number {
  const pu = u / ru;
  const pv = v / rv;
  const k0 = Math.sqrt(pu * pu + pv * pv);
  const k1 = Math.sqrt((pu / ru) ** 2 + (pv / rv) ** 2);
  return k1 > 1e-9 ? (k0 * (k0 - 1)) / k1 : -Math.min(ru, rv);
}

type Corner = readonly [x: number, y: number];

/** A triangle in a plane. */
export function tri2(x: number, y: number, a: Corner, b: Corner, c: Corner): number {
  const d = Math.min(edge(x, y, a, b), edge(x, y, b, c), edge(x, y, c, a));
  const turns = side(x, y, a, b) + side(x, y, b, c) + side(x, y, c, a);
  return Math.abs(turns) === 3 ? -d : d;
}

function edge(x: number, y: number, a: Corner, b: Corner): number {
  const ex = b[0] - a[0];
  const ey = b[1] - a[1];
  const wx = x - a[0];
  const wy = y - a[1];
  const t = clamp((wx * ex + wy * ey) / (ex * ex + ey * ey), 0, 1);
  return flat(wx - ex * t, wy - ey * t);
}

const side = (x: number, y: number, a: Corner, b: Corner): number =>
  Math.sign((b[0] - a[0]) * (y - a[1]) - (b[1] - a[1]) * (x - a[0]));

// Math.hypot is several times slower
export const length = (x: number, y: number, z: number): number => Math.sqrt(x * x + y * y + z * z);
