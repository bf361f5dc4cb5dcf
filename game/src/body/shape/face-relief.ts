// face-relief.ts: what makes a face of the smooth egg that a head's cross-sections give: brow, cheekbones, the bridge
// of the nose, the chin, and the neck's muscles at the back. A few millimetres each; the features keep their places.

import { smoothstep } from '../../core/maths';
import { EAR, type Feature } from './human-mesh-tables';
import type { MeshBuilder, VertexRange } from './mesh-builder';
import { REGION } from './regions';
import { type Dab, reliefAt } from './relief';

const FRONT: readonly Dab[] = [
  { x: 0.03, y: 1.683, wide: 0.02, high: 0.008, out: 0.006 }, // brow
  { x: 0.05, y: 1.68, wide: 0.011, high: 0.012, out: 0.011 }, // its outer end
  { x: 0.031, y: 1.6685, wide: 0.013, high: 0.0045, out: 0.0085 }, // upper lid
  { x: 0.031, y: 1.6535, wide: 0.013, high: 0.004, out: 0.004 }, // lower lid
  { x: 0.047, y: 1.66, wide: 0.01, high: 0.012, out: 0.0075 }, // the eye's outer corner lies in the face
  { x: 0.05, y: 1.637, wide: 0.016, high: 0.011, out: 0.005 }, // cheekbone
  { x: 0.05, y: 1.598, wide: 0.016, high: 0.018, out: -0.004 }, // cheek
  { x: 0.018, y: 1.662, wide: 0.008, high: 0.009, out: -0.006 }, // the eye's inner corner
  { x: 0, y: 1.648, wide: 0.008, high: 0.011, out: 0.007 }, // bridge of the nose
  { x: 0, y: 1.6265, wide: 0.0095, high: 0.0105, out: 0.0178 }, // its tip
  { x: 0.013, y: 1.6215, wide: 0.0055, high: 0.0065, out: 0.007 }, // its wings
  { x: 0, y: 1.577, wide: 0.018, high: 0.004, out: -0.006 }, // between the lips
  { x: 0.024, y: 1.576, wide: 0.006, high: 0.009, out: -0.002 }, // its corners
  { x: 0, y: 1.561, wide: 0.02, high: 0.006, out: -0.005 }, // under the lip
  { x: 0, y: 1.552, wide: 0.018, high: 0.006, out: 0.003 }, // chin
  { x: 0, y: 1.544, wide: 0.045, high: 0.004, out: -0.008 }, // its round edge
];

/** The hollow of the ear, in its outer side. */
const EAR_HOLLOW = { y: 1.653, z: 0.005, high: 0.014, deep: 0.009, in: 0.009 };

const NAPE: readonly Dab[] = [{ x: 0, y: 1.57, wide: 0.09, high: 0.022, out: 0.028 }];

const HAIR = 0.003; // m that it stands off the scalp
const CROWN = 1.771; // m

export function shapeFace(mesh: MeshBuilder, [first, end]: VertexRange): void {
  for (let v = first; v < end; v++) {
    const [x, y, z] = mesh.pv(v);
    const front = smoothstep(0, 0.05, z) * reliefAt(FRONT, x, y);
    const back = smoothstep(0.04, 0, z) * reliefAt(NAPE, x, y);
    const hair = mesh.region[v] === REGION.HAIR ? HAIR / Math.hypot(x, z) : 0;
    mesh.pos[3 * v] = x * (1 + hair);
    mesh.pos[3 * v + 1] = Math.min(y, CROWN);
    mesh.pos[3 * v + 2] = z * (1 + hair) + front - back;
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
    const outward = Math.max((Math.abs(mesh.pos[3 * v]!) - c[0]) / r[0], 0) ** 2;
    mesh.pos[3 * v + 1]! -= down * outward;
    mesh.pos[3 * v + 2]! -= back * outward;
  }
}

export function shapeEar(mesh: MeshBuilder, [first, end]: VertexRange): void {
  const { y: middle, z: centre, high, deep } = EAR_HOLLOW;
  for (let v = first; v < end; v++) {
    const [x, y, z] = mesh.pv(v);
    const inward = EAR_HOLLOW.in * Math.exp(-(((y - middle) / high) ** 2) - ((z - centre) / deep) ** 2);
    if (Math.abs(x) > EAR.c[0]) mesh.pos[3 * v] = x - Math.sign(x) * inward;
  }
}
