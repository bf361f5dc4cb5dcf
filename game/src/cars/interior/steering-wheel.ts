// steering-wheel.ts: in its own frame: the rim lies in XY, and +Z points into the dashboard.

import { TorusGeometry } from 'three';
import { Kit } from '../../world/kit';
import type { CarSpec } from '../specs/spec';

const RIM = 0x232426;
const SPOKE = 0x323437;

export function steeringWheel({ wheelR: R, bus }: CarSpec): Kit {
  const kit = new Kit();
  kit.add(new TorusGeometry(R, 0.12 * R, 12, 48), RIM);
  for (const side of [1, -1]) {
    kit.rbox(0.75 * R, 0.14 * R, 0.08 * R, 0.04 * R, SPOKE, 0.5 * R * side, -0.05 * R, 0.005);
  }
  kit.rbox(0.14 * R, 0.6 * R, 0.08 * R, 0.04 * R, SPOKE, 0, -0.62 * R, 0.005);
  if (bus) kit.cyl(0.2 * R, 0.2 * R, SPOKE, 0, 0, 0.01, Math.PI / 2, 0, 0, 32);
  else kit.rbox(0.66 * R, 0.5 * R, 0.3 * R, 0.12 * R, SPOKE, 0, -0.05 * R, 0); // over the airbag
  return kit;
}
