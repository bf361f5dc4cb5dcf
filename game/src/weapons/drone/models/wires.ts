// wires.ts: the trigger wires of the kamikaze's nose, bent by hand: two loops ahead of the warhead and two loose ends.
// Its camera sees the very wires that the model carries.

import { CatmullRomCurve3, TubeGeometry, Vector3 } from 'three';
import { congruential } from '../../../core/random';

/** Seen from the camera: x right, y up, -z ahead; m. */
export interface Wire {
  readonly pts: readonly Vector3[];
  readonly r: number; // m, radius
}

export const WIRE_NOSE = new Vector3(0.002, -0.118, -0.09); // of the warhead, seen from the camera

const SEED = 20260930;
const LOOPS = [
  { side: -1, width: 0.2, depth: 0.07, height: 0.012 },
  { side: 1, width: 0.17, depth: 0.055, height: 0.02 },
];

/** The same at every call. */
export function wirePaths(): Wire[] {
  const random = congruential(SEED);
  const bent = (x: number, y: number, z: number, by: number) => {
    const [dx, dy, dz] = [random() - 0.5, random() - 0.5, random() - 0.5];
    return new Vector3(x + dx * by, y + (dy * by) / 2, z + dz * by);
  };
  const loops = LOOPS.map(({ side, width, depth, height }): Wire => {
    const pts = [new Vector3(0.002 * side, -0.1, -0.1)];
    for (let i = 0; i <= 16; i++) {
      const a = (2 * Math.PI * i) / 16;
      const end = i === 0 || i === 16;
      const x = side * (width / 2) * (1 - Math.cos(a)) - (i === 16 ? 0.02 * side : 0); // it crosses itself
      const y = -0.055 + height * Math.sin(a) - (0.01 * i) / 16;
      const z = -0.2 - depth * Math.sin(a) * (0.7 + 0.3 * Math.cos(a));
      pts.push(bent(x, y, z, end ? 0.004 : 0.016));
    }
    return { pts, r: 0.0011 };
  });
  const tails = [-1, 1].map((side): Wire => {
    const pts: Vector3[] = [];
    for (let i = 0; i <= 6; i++) {
      const u = i / 6;
      pts.push(bent(side * (0.01 + 0.3 * u), -0.07 - 0.07 * u, -0.2 + 0.1 * u, i === 0 ? 0 : 0.01));
    }
    return { pts, r: 0.0013 };
  });
  return [...loops, ...tails];
}

export function wireTube(pts: readonly Vector3[], r: number, radial = 5): TubeGeometry {
  const curve = new CatmullRomCurve3([...pts], false, 'catmullrom', 0.2);
  return new TubeGeometry(curve, 6 * pts.length, r, radial);
}
