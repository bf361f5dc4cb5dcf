// rescue-tools.ts: what opens a jammed car: a window punch and a hydraulic spreader, both with their tips toward -Z.

import { type BufferGeometry, Group, type Mesh, type Object3D, TorusGeometry } from 'three';
import { Kit } from '../../world/kit';
import { copies } from './copies';

const BLACK = 0x1b1b1d;
const ALONG = Math.PI / 2; // turns a cylinder's axis from Y to Z

export const punchModel = copies((): Mesh => {
  const k = new Kit();
  k.cyl(0.013, 0.1, 0xd8b21c, 0, 0, 0, ALONG, 0, 0, 24);
  for (const z of [-0.025, 0, 0.025]) k.torus(0.013, 0.0015, BLACK, 0, 0, z, 0, 0, 0, 24);
  k.cyl(0.011, 0.025, BLACK, 0, 0, -0.06, ALONG, 0, 0, 24);
  k.cyl(0.0025, 0.02, 0xc9ccd0, 0, 0, -0.08, ALONG, 0, 0, 12);
  return k.mesh({ roughness: 0.55, metalness: 0.15 });
});

export const spreaderModel = copies((): Group => {
  const k = new Kit();
  k.cyl(0.045, 0.34, 0xa8221e, 0, 0, 0.12, ALONG, 0, 0, 32);
  k.cyl(0.047, 0.05, BLACK, 0, 0, 0.3, ALONG, 0, 0, 32);
  k.cyl(0.014, 0.05, BLACK, 0, 0.02, 0.345, ALONG, 0, 0, 20);
  k.add(arch(), BLACK, 0, 0.035, 0.12, 0, ALONG);
  k.rbox(0.095, 0.06, 0.06, 0.012, BLACK, 0, 0, -0.065);
  return new Group().add(k.mesh({ roughness: 0.5, metalness: 0.2 }), jaw(1), jaw(-1));
});

/** rad, each jaw out of the closed pose. */
export function openJaws({ children: [, right, left] }: Object3D, angle: number): void {
  right.rotation.y = angle;
  left.rotation.y = -angle;
}

/** The carrying handle: half a ring over the cylinder. */
const arch = (): BufferGeometry => new TorusGeometry(0.075, 0.012, 12, 24, Math.PI);

const TIP = 0.05; // m of teeth

/** `sg`: which way it turns about its hinge beside the axis. */
function jaw(sg: 1 | -1): Mesh {
  const k = new Kit();
  k.prism(
    [
      [0, -0.02],
      [0, 0.02],
      [0.21, 0.008],
      [0.21, -0.012],
    ],
    0.035,
    0xb9bcc0,
    ...([0, 0, 0, -ALONG, 0, ALONG] as const),
  );
  k.box(0.02, 0.035, TIP, BLACK, 0, 0, -0.235);
  for (let i = 0; i < 4; i++) k.box(0.004, 0.036, 0.005, 0x6a6d70, sg * 0.011, 0, -0.217 - 0.012 * i);
  const mesh = k.mesh({ roughness: 0.35, metalness: 0.7 });
  mesh.position.set(-sg * 0.025, 0, -0.07);
  return mesh;
}
