// rod.ts: a round bar between two points.

import { CylinderGeometry, Vector3 } from 'three';
import type { Point3 } from './shell/frames';

const from = new Vector3();
const way = new Vector3();

export function rod(a: Point3, b: Point3, r: number, segments = 10): CylinderGeometry {
  from.set(...a);
  way.set(...b).sub(from);
  const long = way.length();
  const g = new CylinderGeometry(r, r, long, segments);
  // It stands along +Y: leaned to its side, then ahead
  g.rotateZ(-Math.asin(way.x / long)).rotateX(Math.atan2(way.z, way.y));
  const { x, y, z } = from.addScaledVector(way, 0.5);
  g.translate(x, y, z);
  return g;
}
