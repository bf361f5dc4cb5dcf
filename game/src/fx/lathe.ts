// lathe.ts: parts made on a lathe: cartridge cases and bullets.

import { LatheGeometry, Vector2 } from 'three';

/** Radius and height of one point, from one end to the other. */
export type Profile = readonly (readonly [r: number, y: number])[];

const SHARP = Math.cos(Math.PI / 5); // 36 degrees: what turns by more is an edge, by less a curve

/** The profile turned about the Y axis, solid to its right when it runs upwards. */
export function turned(profile: Profile, segments = 18): LatheGeometry {
  const points: Vector2[] = [];
  for (const [i, [r, y]] of profile.entries()) {
    points.push(new Vector2(r, y));
    // Two points in one place keep the light of either side apart.
    if (i > 0 && i < profile.length - 1 && isEdge(profile[i - 1], [r, y], profile[i + 1])) {
      points.push(new Vector2(r, y));
    }
  }
  return new LatheGeometry(points, segments);
}

type Point = Profile[number];

function isEdge(a: Point, b: Point, c: Point): boolean {
  const [ux, uy, vx, vy] = [b[0] - a[0], b[1] - a[1], c[0] - b[0], c[1] - b[1]];
  return ux * vx + uy * vy < SHARP * Math.hypot(ux, uy) * Math.hypot(vx, vy);
}
