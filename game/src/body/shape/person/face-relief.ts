// face-relief.ts: what makes a face of the smooth egg that a head's cross-sections give: brow, cheekbones, the bridge
// of the nose, the chin, and the neck's muscles at the back. A few millimetres each; the features keep their places.

import { smoothstep } from '../../../core/maths';
import type { MeshBuilder, VertexRange } from '../mesh-builder';
import { finer } from '../ring-tables';
import { aboveHairline } from './hairline';
import { HEAD_R } from './measures';
import { type Dab, reliefAt } from './relief';

/** The head's cross-sections, close enough for a face. The crown does with fewer. */
export const HEAD_ROWS = finer(HEAD_R, (y) => (y < 1.714 ? 0.0065 : 0.01));

const FRONT: readonly Dab[] = [
  { x: 0.03, y: 1.683, wide: 0.02, high: 0.008, out: 0.006 }, // brow
  { x: 0.05, y: 1.68, wide: 0.011, high: 0.012, out: 0.011 }, // its outer end
  { x: 0.031, y: 1.6685, wide: 0.013, high: 0.0045, out: 0.0085 }, // upper lid
  { x: 0.031, y: 1.6535, wide: 0.013, high: 0.004, out: 0.004 }, // lower lid
  { x: 0.047, y: 1.66, wide: 0.01, high: 0.012, out: 0.0075 }, // the eye's outer corner lies in the face
  { x: 0.05, y: 1.637, wide: 0.016, high: 0.011, out: 0.005 }, // cheekbone
  { x: 0.05, y: 1.598, wide: 0.016, high: 0.018, out: -0.004 }, // cheek
  { x: 0.018, y: 1.662, wide: 0.008, high: 0.009, out: -0.006 }, // the eye's inner corner
  { x: 0, y: 1.65, wide: 0.0085, high: 0.013, out: 0.009 }, // bridge of the nose
  { x: 0, y: 1.6275, wide: 0.01, high: 0.0105, out: 0.0185 }, // its tip
  { x: 0.013, y: 1.6215, wide: 0.0055, high: 0.0065, out: 0.0075 }, // its wings
  { x: 0, y: 1.587, wide: 0.024, high: 0.014, out: 0.003 }, // the teeth behind the lips
  { x: 0.028, y: 1.584, wide: 0.006, high: 0.008, out: -0.002 }, // the corners of the mouth
  { x: 0, y: 1.569, wide: 0.02, high: 0.005, out: -0.005 }, // under the lip
  { x: 0, y: 1.556, wide: 0.018, high: 0.009, out: 0.008 }, // chin
  { x: 0, y: 1.544, wide: 0.045, high: 0.004, out: -0.008 }, // its round edge
];

const NAPE: readonly Dab[] = [{ x: 0, y: 1.57, wide: 0.09, high: 0.022, out: 0.028 }];

const HAIR = 0.007; // m that it stands off the scalp on top
const CROWN = 1.771; // m

export function shapeFace(mesh: MeshBuilder, [first, end]: VertexRange, hairy: boolean): void {
  for (let v = first; v < end; v++) {
    const [x, y, z] = mesh.pv(v);
    const above = hairy ? aboveHairline([x, y, z]) : 0;
    const hair = (HAIR * smoothstep(0, 0.03, above) * smoothstep(1.63, 1.73, y)) / Math.hypot(x, z);
    mesh.pos[3 * v] = x * (1 + hair);
    mesh.pos[3 * v + 1] = Math.min(y, CROWN);
    mesh.pos[3 * v + 2] = z * (1 + hair) + headRelief(x, y, z);
  }
}

/** m that the skin lies in front of the plain egg. */
export function headRelief(x: number, y: number, z: number): number {
  const front = smoothstep(0, 0.05, z) * reliefAt(FRONT, x, y);
  const back = smoothstep(0.04, 0, z) * reliefAt(NAPE, x, y);
  return front - back;
}

/** How far in front the face lies at x and y, m. */
export function faceAt(x: number, y: number): number {
  const k = HEAD_ROWS.findIndex(([height]) => height > y);
  const [below, above] = [HEAD_ROWS[k - 1], HEAD_ROWS[k]];
  const t = (y - below[0]) / (above[0] - below[0]);
  const [rx, rz, cz] = [1, 2, 3].map((column) => below[column] + t * (above[column] - below[column]));
  return cz + rz * Math.sqrt(Math.max(0, 1 - (x / rx) ** 2)) + reliefAt(FRONT, x, y);
}
