// zones.ts: a car's glass, and what lies at a point of its body.

import { Matrix4, Vector3 } from 'three';
import { inPoly } from '../doors/car-glass';
import type { GlassSpec } from '../doors/records';
import type { CarSpec } from './specs/spec';

export type Zone = 'tire' | 'bumper' | 'glass' | 'panel';

const HIDDEN = 0.02; // m of a pane behind its frame

const d = new Vector3();

export function glassSpecs({ windows, glassIn, glassCell }: CarSpec): GlassSpec[] {
  return windows.map(({ o, X, Y, Z, poly, u0, v0, u1, v1 }) => {
    const left = u0 - HIDDEN;
    const low = v0 - HIDDEN;
    const corner = o.clone().addScaledVector(X, left).addScaledVector(Y, low).addScaledVector(Z, -glassIn);
    return {
      w: u1 - u0 + 2 * HIDDEN,
      h: v1 - v0 + 2 * HIDDEN,
      cell: glassCell,
      poly: poly.map(([u, v]) => [u - left, v - low] as const),
      local: new Matrix4().makeBasis(X, Y, Z).setPosition(corner),
    };
  });
}

/** In the frame of its heading: x to its left, y over its base, z ahead. */
export function zoneAt(spec: CarSpec, x: number, y: number, z: number): Zone {
  const { W, tw, wr, bump, len, windows } = spec;
  for (const [wx, wz] of W) {
    const beside = Math.abs(Math.abs(x) - Math.abs(wx));
    if (beside < tw && Math.abs(z - wz) < wr + 0.12 && y < 2 * wr + 0.1) return 'tire';
  }
  if (y < bump[0] + bump[1] + 0.12 && Math.abs(z) > len / 2 - 0.4) return 'bumper';
  for (const { o, X, Y, Z, poly } of windows) {
    d.set(x, y, z).sub(o);
    if (Math.abs(d.dot(Z)) <= 0.25 && inPoly(poly, d.dot(X), d.dot(Y), 0.04)) return 'glass';
  }
  return 'panel';
}
