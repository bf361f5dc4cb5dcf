// axe.ts: a throwing axe. The handle runs along +Y with the head up, the edge looks along -Z; the origin is its centre
// of mass, near the head.

import { type BufferGeometry, ExtrudeGeometry, Mesh, MeshStandardMaterial, Shape, Vector3 } from 'three';
import { once } from '../../../core/once';
import { Kit } from '../../../world/kit';
import { type BladeLook, bloodied, cleanBlade } from '../../melee/blade-look';

/** The middle of the edge, m. */
export const AXE_EDGE: Readonly<Vector3> = new Vector3(0, 0.095, -0.095);

export function axeModel(): { mesh: Mesh<BufferGeometry, MeshStandardMaterial>; look: BladeLook } {
  const look = cleanBlade();
  const steel = new MeshStandardMaterial({ vertexColors: true, roughness: 0.45, metalness: 0.55 });
  return { mesh: new Mesh(shape(), bloodied(steel, 'axe-blood-v1', look, { cover: COVER })), look };
}

/** From the edge toward the back; the handle stays clean, and so does an edge that has cut nobody. */
const COVER = `(vModel.y < 0.035 ? -1.0 : 1.25 * uBlood - 1.5 * clamp((vModel.z + 0.1) / 0.12, 0.0, 1.0)
  + 0.35 * min(1.0, 4.0 * uBlood) * (noise2(vec2(90.0 * vModel.z, 120.0 * vModel.y)) - 0.5))`;

const HEAD_UP = 0.1; // m

const shape = once(() =>
  new Kit()
    .cone(0.0135, 0.0115, 0.34, 0x6b4a2c, 0, -0.07, 0, 0, 0, 0, 10)
    .cyl(0.0145, 0.1, 0x1b1b1b, 0, -0.18, 0, 0, 0, 0, 12)
    .cone(0.0155, 0.0135, 0.012, 0x6b4a2c, 0, -0.236, 0, 0, 0, 0, 12)
    .add(head(), 0x5d6166, 0, HEAD_UP, 0, 0, Math.PI / 2, 0)
    .box(0.006, 0.1, 0.0125, 0xb9bdc2, 0, 0.094, -0.094)
    .cyl(0.0145, 0.04, 0x3a3d40, 0, HEAD_UP, 0, 0, 0, 0, 12)
    .geometry(),
);

/** Its outline in u toward the edge and v up, mm, with a beard below. */
function head(): BufferGeometry {
  const s = 0.001;
  const line = new Shape();
  line.moveTo(-28 * s, 20 * s);
  line.lineTo(-28 * s, -18 * s);
  line.lineTo(12 * s, -20 * s);
  line.quadraticCurveTo(45 * s, -30 * s, 62 * s, -58 * s);
  line.lineTo(90 * s, -62 * s);
  line.quadraticCurveTo(103 * s, 0, 88 * s, 50 * s);
  line.lineTo(62 * s, 48 * s);
  line.quadraticCurveTo(30 * s, 26 * s, 12 * s, 22 * s);
  line.closePath();
  const thick = 0.008;
  return new ExtrudeGeometry(line, {
    depth: thick,
    bevelEnabled: true,
    bevelThickness: 0.002,
    bevelSize: 0.0018,
    bevelSegments: 1,
    curveSegments: 10,
  }).translate(0, 0, -thick / 2);
}
