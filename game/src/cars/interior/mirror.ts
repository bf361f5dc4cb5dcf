// mirror.ts: the electric car's inner mirror, glued to the windscreen.

import { type Mesh, Vector3 } from 'three';
import { Kit } from '../../world/kit';
import { MIRROR, PLASTIC } from '../specs/colours';
import type { CarSpec } from '../specs/spec';
import { cabinLight } from './light';

const BELOW_TOP = 0.12; // m, along the windscreen
const TURN = 0.2; // rad, towards the driver's eye

/** Where it is glued on. */
export function mirrorRoot({ windows: [screen], glassIn }: CarSpec): Vector3 {
  const { o, Y, Z, v1 } = screen;
  return o
    .clone()
    .addScaledVector(Y, v1 - BELOW_TOP)
    .addScaledVector(Z, -glassIn - 0.006);
}

/** A mesh of its own: it falls when the glass that holds it breaks. */
export function innerMirror(spec: CarSpec): Mesh {
  const { Z } = spec.windows[0];
  const root = mirrorRoot(spec);
  const along = (m: number) => root.clone().addScaledVector(Z, -m);
  const base = along(0.007);
  const top = along(0.016);
  const end = top.clone().add(new Vector3(0, -0.07, -0.015));
  const housing = end.clone().add(new Vector3(0, -0.022, -0.008));
  const kit = new Kit()
    .rbox(0.05, 0.012, 0.06, 0.005, PLASTIC, base.x, base.y, base.z, Math.atan2(Z.z, Z.y))
    .seg(top.x, top.y, top.z, end.x, end.y, end.z, 0.02, PLASTIC)
    .rbox(0.24, 0.07, 0.025, 0.012, PLASTIC, housing.x, housing.y, housing.z, TURN)
    .box(0.22, 0.055, 0.004, MIRROR, housing.x, housing.y - 0.003, housing.z - 0.014, TURN);
  const middle = root.clone().add(new Vector3(0, -0.06, -0.03));
  const mesh = kit.mesh({ roughness: 0.6, shadow: false });
  mesh.geometry.translate(-middle.x, -middle.y, -middle.z);
  mesh.position.copy(middle);
  cabinLight(mesh.material);
  return mesh;
}
