// outline.ts: an outline's edges, moved in or out.

import type { Polygon } from './frames';

export type Spot = readonly [u: number, v: number];

/** All edges moved outwards by d: a corner goes to p + (N1 + N2) d / (1 + N1 N2), with the normals of its edges. */
export function grown(poly: Polygon, d: number): Spot[] {
  const normals = poly.map((a, i): Spot => {
    const b = poly[(i + 1) % poly.length];
    const [du, dv] = [b[0] - a[0], b[1] - a[1]];
    const long = Math.hypot(du, dv);
    return [dv / long, -du / long];
  });
  return poly.map((p, i): Spot => {
    const m = normals[(i + poly.length - 1) % poly.length];
    const n = normals[i];
    const k = d / (1 + m[0] * n[0] + m[1] * n[1]);
    return [p[0] + (m[0] + n[0]) * k, p[1] + (m[1] + n[1]) * k];
  });
}
