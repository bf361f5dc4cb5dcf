// model.ts: a fire extinguisher with a hose. Its origin is the grip; the can hangs down, the nozzle looks toward -Z.

import { CatmullRomCurve3, DoubleSide, type Mesh, SphereGeometry, TubeGeometry, Vector3 } from 'three';
import { Kit } from '../../world/kit';

const RED = 0xa81e1a;
const BLACK = 0x1b1b1d;
const R = 0.07; // m, of the can

export function extinguisherModel(): Mesh {
  const k = new Kit();
  k.cyl(R, 0.36, RED, 0, -0.27, 0, 0, 0, 0, 36);
  k.add(new SphereGeometry(R, 36, 12, 0, 2 * Math.PI, 0, Math.PI / 2), RED, 0, -0.09, 0);
  k.add(new SphereGeometry(R, 36, 12, 0, 2 * Math.PI, Math.PI / 2, Math.PI / 2), RED, 0, -0.45, 0);
  k.cyl(R + 0.0008, 0.13, 0xe8e6e0, 0, -0.26, 0, 0, 0, 0, 36);
  k.cyl(0.02, 0.04, 0x6f7275, 0, -0.02, 0, 0, 0, 0, 24);
  k.rbox(0.035, 0.035, 0.05, 0.008, BLACK, 0, 0.005, 0);
  k.rbox(0.022, 0.012, 0.13, 0.005, BLACK, 0, 0.035, 0.04, 0.12);
  k.rbox(0.022, 0.01, 0.12, 0.004, BLACK, 0, 0.004, 0.045, -0.08);
  k.cyl(0.017, 0.012, 0xd8d6cc, 0.024, 0.006, -0.01, 0, 0, Math.PI / 2, 24);
  k.cyl(0.018, 0.006, BLACK, 0.021, 0.006, -0.01, 0, 0, Math.PI / 2, 24);
  const hose = [
    [0, 0.004, -0.025],
    [-0.03, -0.02, -0.08],
    [-0.07, -0.14, -0.075],
    [-0.07, -0.27, -0.06],
    [-0.045, -0.305, -0.1],
    [-0.02, -0.305, -0.16],
  ].map(([x, y, z]) => new Vector3(x, y, z));
  k.add(new TubeGeometry(new CatmullRomCurve3(hose), 40, 0.009, 12), BLACK);
  k.cyl(0.011, 0.05, BLACK, -0.02, -0.305, -0.18, Math.PI / 2, 0, 0, 20);
  k.cone(0.012, 0.03, 0.08, BLACK, -0.02, -0.305, -0.24, -Math.PI / 2, 0, 0, 28);
  return k.mesh({ roughness: 0.45, metalness: 0.2, side: DoubleSide });
}
