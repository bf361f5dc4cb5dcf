// section.ts: where the skin lies around a point of the trunk, seen from inside: the frame in which organs are placed.

import type { BodyRing } from './body-mesh';
import { Q, type QuadPose } from './particles';

/** An upright cross-section of the trunk, m. */
export interface Section {
  z: number;
  cy: number; // height of its middle
  rx: number; // half widths
  ry: number;
}

const WITHERS = 0.9; // place, from which the body's upper line rises into the neck

/** The section at t, which runs from 0 at the rump to 1 at the front of the chest. */
export function torsoSec({ REST, size }: QuadPose, rings: readonly BodyRing[]): (t: number) => Section {
  const from = REST[3 * Q.PELVIS + 2] - 0.55 * size.rt;
  const to = REST[3 * Q.NECK + 2] + 0.1 * size.rt;
  const upper = rings
    .filter(({ place }) => place <= WITHERS)
    .map(({ c, v, rv }): Point => [c[2] + v[2] * rv, c[1] + v[1] * rv]);
  const lower = rings.map(({ c, v, rv, rv2 = rv }): Point => [c[2] - v[2] * rv2, c[1] - v[1] * rv2]);
  const wide = rings.map(({ c, ru }): Point => [c[2], ru]);
  return (t) => {
    const z = from + t * (to - from);
    const top = along(upper, z);
    const bottom = along(lower, z);
    return { z, cy: (top + bottom) / 2, rx: along(wide, z), ry: (top - bottom) / 2 };
  };
}

type Point = readonly [x: number, y: number];

/** The value at x of a line through points that lie in order; the nearest end beyond them. */
function along(points: readonly Point[], x: number): number {
  const next = points.findIndex((point) => point[0] >= x);
  if (next === 0) return points[0][1];
  if (next < 0) return points[points.length - 1][1];
  const [a, b] = [points[next - 1], points[next]];
  return a[1] + ((x - a[0]) / (b[0] - a[0])) * (b[1] - a[1]);
}
