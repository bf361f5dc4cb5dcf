// model.ts: a fire extinguisher with a hose. Its origin is the grip; the can hangs down, the nozzle looks toward -Z.

import { CatmullRomCurve3, DoubleSide, type Mesh, SphereGeometry, TubeGeometry, Vector3 } from 'three';
import { Kit } from '../../world/kit';
import { copies } from '../props/copies';

const RED = 0xa81e1a;
const BLACK = 0x1b1b1d;
const R = 0.07; // m, of the can
const THICK = 0.009; // m, of the hose

const LOOK = { roughness: 0.45, metalness: 0.2, side: DoubleSide };

/** Where the hose begins. */
export const VALVE = new Vector3(0, 0.004, -0.025);

/** With its hose hanging down beside the can. */
export const extinguisherModel = copies(() => extinguisher(true));
export const canModel = copies(() => extinguisher(false));

function extinguisher(hose: boolean): Mesh {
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
  if (hose) hangHose(k);
  return k.mesh(LOOK);
}

function hangHose(k: Kit): void {
  const bends = [
    [-0.03, -0.02, -0.08],
    [-0.07, -0.14, -0.075],
    [-0.07, -0.27, -0.06],
    [-0.045, -0.305, -0.1],
    [-0.02, -0.305, -0.16],
  ].map(([x, y, z]) => new Vector3(x, y, z));
  k.add(new TubeGeometry(new CatmullRomCurve3([VALVE, ...bends]), 40, THICK, 12), BLACK);
  nozzle(k, -0.02, -0.305, -0.155);
}

/** Its grip begins there. */
function nozzle(k: Kit, x: number, y: number, z: number): void {
  k.cyl(0.011, 0.05, BLACK, x, y, z - 0.025, Math.PI / 2, 0, 0, 20);
  k.cone(0.012, 0.03, 0.08, BLACK, x, y, z - 0.085, -Math.PI / 2, 0, 0, 28);
}

/** For the hand, looking toward -Z. */
export const nozzleModel = copies((): Mesh => {
  const k = new Kit();
  nozzle(k, 0, 0, 0.03);
  return k.mesh(LOOK);
});

const SAG = 0.09; // m

/** From its origin to 1 m toward -Z: scaled to what it has to span. */
export const hoseModel = copies((): Mesh => {
  const k = new Kit();
  const arc = [0, 0.25, 0.5, 0.75, 1].map((t) => new Vector3(0, -4 * SAG * t * (1 - t), -t));
  k.add(new TubeGeometry(new CatmullRomCurve3(arc), 16, THICK, 10), BLACK);
  return k.mesh(LOOK);
});
