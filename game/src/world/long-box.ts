// long-box.ts: decoration many metres long, cut like the world's own faces.

import { BoxGeometry } from 'three';
import { LONGEST_EDGE } from './faces';

export function longBox(sx: number, sy: number, sz: number): BoxGeometry {
  const [nx, ny, nz] = [sx, sy, sz].map((m) => Math.ceil(m / LONGEST_EDGE));
  return new BoxGeometry(sx, sy, sz, nx, ny, nz);
}
