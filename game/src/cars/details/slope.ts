// slope.ts: how light falls on gear that leans or is bent. Its bars are smooth without sharing corners, so normals can't
// be found anew from its triangles.

import type { BufferAttribute, InterleavedBufferAttribute } from 'three';

/** For point i of a surface that went back along z by a way which grows by `dx` and `dy` for each metre to the left and up. */
export function tiltNormal(
  normal: BufferAttribute | InterleavedBufferAttribute,
  i: number,
  dx: number,
  dy: number,
): void {
  const z = normal.getZ(i);
  const x = normal.getX(i) + dx * z;
  const y = normal.getY(i) + dy * z;
  const long = Math.sqrt(x * x + y * y + z * z) || 1;
  normal.setXYZ(i, x / long, y / long, z / long);
}
