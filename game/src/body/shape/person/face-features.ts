// face-features.ts: fits lips, eyes, eyebrows and ears, built as ellipsoids, to the face.

import type { MeshBuilder, VertexRange } from '../mesh-builder';
import { faceAt } from './face-relief';
import { BROW, EAR, type Feature, MOUTH } from './measures';

/** Moves a feature that was built around z = 0 onto the face, `lift` m in front of it. */
export function layOnFace(mesh: MeshBuilder, [first, end]: VertexRange, lift: number): void {
  for (let v = first; v < end; v++) {
    const [x, y, z] = mesh.pv(v);
    mesh.pos[3 * v + 2] = faceAt(x, y) + z + lift;
  }
}

const SEAM = MOUTH[2].c[1]; // m, height of the line where the lips meet

/** Lets the lips touch along their whole width. */
export function closeLips(mesh: MeshBuilder, [first, end]: VertexRange, { c, r }: Feature): void {
  const side = Math.sign(c[1] - SEAM);
  for (let v = first; v < end; v++) {
    const across = Math.min(Math.abs(mesh.pos[3 * v]) / r[0], 1);
    const inner = c[1] - side * r[1] * Math.sqrt(1 - across * across);
    if (side !== 0) mesh.pos[3 * v + 1] += SEAM - inner;
    mesh.pos[3 * v + 1] -= 0.0015 * across * across;
  }
}

export function archBrow(mesh: MeshBuilder, [first, end]: VertexRange): void {
  for (let v = first; v < end; v++) {
    const outward = (Math.abs(mesh.pos[3 * v]) - BROW.c[0]) / BROW.r[0];
    const y = mesh.pos[3 * v + 1] - BROW.c[1];
    mesh.pos[3 * v + 1] = BROW.c[1] + y * (1 - 0.4 * outward) + 0.0015 - 0.003 * (outward - 0.3) ** 2;
  }
}

/** Draws the outer end of a feature back along the face, and down. m at its end. */
export function wrapRoundFace(
  mesh: MeshBuilder,
  [first, end]: VertexRange,
  { c, r }: Feature,
  back: number,
  down: number,
): void {
  for (let v = first; v < end; v++) {
    const outward = Math.max((Math.abs(mesh.pos[3 * v]) - c[0]) / r[0], 0) ** 2;
    mesh.pos[3 * v + 1] -= down * outward;
    mesh.pos[3 * v + 2] -= back * outward;
  }
}

/** The hollow of the ear, in its outer side. */
const EAR_HOLLOW = { y: 1.653, z: 0.005, high: 0.014, deep: 0.009, in: 0.009 };

const EAR_ROOT = 0.0765; // m from the midline, just under the skin

export function shapeEar(mesh: MeshBuilder, [first, end]: VertexRange): void {
  const { y: middle, z: centre, high, deep } = EAR_HOLLOW;
  for (let v = first; v < end; v++) {
    const [x, y, z] = mesh.pv(v);
    // What would lie deeper in the head would show through a hole in the cheek.
    if (Math.abs(x) < EAR_ROOT) mesh.pos[3 * v] = Math.sign(x) * EAR_ROOT;
    const inward = EAR_HOLLOW.in * Math.exp(-(((y - middle) / high) ** 2) - ((z - centre) / deep) ** 2);
    if (Math.abs(x) > EAR.c[0]) mesh.pos[3 * v] = x - Math.sign(x) * inward;
  }
}
