// move-flat.ts: takes flat lists of points (x, y, z, x ...) along with something that moves.

import type { Matrix4, Vector3 } from 'three';

/** The first `n` numbers, by default all. */
export function moveFlat(p: Float32Array, { elements: e }: Matrix4, n = p.length): void {
  for (let o = 0; o < n; o += 3) {
    const x = p[o];
    const y = p[o + 1];
    const z = p[o + 2];
    p[o] = e[0] * x + e[4] * y + e[8] * z + e[12];
    p[o + 1] = e[1] * x + e[5] * y + e[9] * z + e[13];
    p[o + 2] = e[2] * x + e[6] * y + e[10] * z + e[14];
  }
}

export function shiftFlat(p: Float32Array | Float64Array, { x, y, z }: Readonly<Vector3>): void {
  for (let o = 0; o < p.length; o += 3) {
    p[o] += x;
    p[o + 1] += y;
    p[o + 2] += z;
  }
}
