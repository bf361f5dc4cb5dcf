// normal.ts: which way a triangle faces.

export interface Normal {
  x: number;
  y: number;
  z: number;
  length: number; // twice the triangle's area
}

const normal: Normal = { x: 0, y: 0, z: 0, length: 0 };

/** (b - a) x (c - a) of the triangle at the offset `o`. Shared by all calls. */
export function normalOf(t: Float32Array, o: number): Readonly<Normal> {
  const ux = t[o + 3] - t[o];
  const uy = t[o + 4] - t[o + 1];
  const uz = t[o + 5] - t[o + 2];
  const vx = t[o + 6] - t[o];
  const vy = t[o + 7] - t[o + 1];
  const vz = t[o + 8] - t[o + 2];
  normal.x = uy * vz - uz * vy;
  normal.y = uz * vx - ux * vz;
  normal.z = ux * vy - uy * vx;
  normal.length = Math.sqrt(normal.x ** 2 + normal.y ** 2 + normal.z ** 2);
  return normal;
}
