// shell.ts: a room that is drawn from inside has no walls, only what is seen of them. This puts some behind each face.

import { normalOf } from './normal';

const THICK = 0.2; // m

type Corner = ArrayLike<number>;

/** Prisms on the far side of every triangle. `insideOut`: the faces look into the room. */
export function shellOf(triangles: Float32Array, insideOut: boolean): Float32Array {
  const [second, third, far] = insideOut ? [6, 3, -THICK] : [3, 6, THICK];
  const prisms = new Float32Array(8 * triangles.length);
  let at = 0;
  for (let o = 0; o < triangles.length; o += 9) {
    const { x, y, z, length } = normalOf(triangles, o);
    if (length < 1e-12) continue;
    const d = far / length;
    const [a, b, c] = [o, o + second, o + third].map((k) => triangles.subarray(k, k + 3));
    const [A, B, C] = [a, b, c].map(([px, py, pz]) => [px + d * x, py + d * y, pz + d * z]);
    for (const corner of [a, c, b, A, B, C, ...side(a, b, B, A), ...side(b, c, C, B), ...side(c, a, A, C)]) {
      prisms.set(corner, at);
      at += 3;
    }
  }
  return prisms.subarray(0, at);
}

const side = (a: Corner, b: Corner, c: Corner, d: Corner): Corner[] => [a, b, c, a, c, d];
