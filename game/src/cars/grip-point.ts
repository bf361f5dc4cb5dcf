// grip-point.ts: the edges of a car that hands hold on to.

import type { Vector3 } from 'three';
import { clamp } from '../core/maths';
import type { Car } from './car';

const edges: [x: number, z: number][] = [
  [0, 0],
  [0, 0],
  [0, 0],
  [0, 0],
];

export function gripPoint({ spec, mover }: Car, lx: number, ly: number, lz: number, out: Vector3): Vector3 {
  const y = spec.gripY - (spec.y0 + spec.y1) / 2;
  const side = spec.wid / 2;
  const end = mover.half.z;
  const x = clamp(lx, 0.15 - side, side - 0.15);
  const z = clamp(lz, 0.2 - end, end - 0.2);
  setPair(edges[0], x, end - 0.02);
  setPair(edges[1], x, 0.02 - end);
  setPair(edges[2], side, z);
  setPair(edges[3], -side, z);
  let nearest = Number.POSITIVE_INFINITY;
  for (const [ex, ez] of edges) {
    const away = (ex - lx) ** 2 + (y - ly) ** 2 + (ez - lz) ** 2;
    if (away >= nearest) continue;
    nearest = away;
    out.set(ex, y, ez);
  }
  return out;
}

function setPair(pair: [number, number], a: number, b: number): void {
  pair[0] = a;
  pair[1] = b;
}
