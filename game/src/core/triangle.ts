// triangle.ts: where a ray meets a triangle of a mesh. Both of the game's loops over triangles ask it: skin and sheet metal.

import { FRACTION } from './maths';

/** Of the last triangle that was met: the point is a + u (b - a) + v (c - a). */
export const met = {
  u: FRACTION,
  v: FRACTION,
  det: FRACTION, // m2, above 0 where the ray runs against the outward normal
};

/** Moeller and Trumbore's test. `a`, `b`, `c` are where its corners begin in P. The t of o + t d, or -1: also behind o. */
export function meetTriangle(
  P: Float32Array,
  a: number,
  b: number,
  c: number,
  ox: number,
  oy: number,
  oz: number,
  dx: number,
  dy: number,
  dz: number,
): number {
  const ax = P[a];
  const ay = P[a + 1];
  const az = P[a + 2];
  const e1x = P[b] - ax;
  const e1y = P[b + 1] - ay;
  const e1z = P[b + 2] - az;
  const e2x = P[c] - ax;
  const e2y = P[c + 1] - ay;
  const e2z = P[c + 2] - az;
  const hx = dy * e2z - dz * e2y;
  const hy = dz * e2x - dx * e2z;
  const hz = dx * e2y - dy * e2x;
  const det = e1x * hx + e1y * hy + e1z * hz;
  if (det > -EDGE_ON && det < EDGE_ON) return -1;
  const sx = ox - ax;
  const sy = oy - ay;
  const sz = oz - az;
  const u = (sx * hx + sy * hy + sz * hz) / det;
  if (!(u >= 0 && u <= 1)) return -1;
  const qx = sy * e1z - sz * e1y;
  const qy = sz * e1x - sx * e1z;
  const qz = sx * e1y - sy * e1x;
  const v = (dx * qx + dy * qy + dz * qz) / det;
  if (!(v >= 0 && u + v <= 1)) return -1;
  met.u = u;
  met.v = v;
  met.det = det;
  return (e2x * qx + e2y * qy + e2z * qz) / det;
}

const EDGE_ON = 1e-12; // m2, and that small: a drop of blood asks with the little way that it made, as d
