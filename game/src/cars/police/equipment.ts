// equipment.ts: the spotlight on the driver's windscreen pillar, and two antennas on the roof.

import { CylinderGeometry } from 'three';
import { Kit, type KitColor } from '../../world/kit';
import { shapeOf } from '../build';
import type { Car } from '../car';
import { surfaceProbe } from '../shell/hugging';
import { DARK, RUBBER } from './colours';

const GLASS = 0xe9ecee;
const WHIP = 0x2a2c2f;
const SHIELD = [0.93, 1.15, 1.46, 0.1] as const; // a sedan's, from foot to top: y and z of each
const PILLAR = 1.12; // m, where the lamp's stem passes through
const ANTENNA = { x: 0.32, z: -0.95, long: 0.55 }; // m

type Way = 'across' | 'up' | 'ahead';

/** Outside the pillar, so that it neither swings with the door nor blocks it. Its handle is in the cabin. */
export function addSpotlight({ body, spec }: Car): void {
  const [ya, za, yb, zb] = spec.shield ?? SHIELD;
  const y = PILLAR;
  const z = za + ((zb - za) * (y - ya)) / (yb - ya);
  const kit = new Kit();
  kit.rbox(0.05, 0.07, 0.05, 0.01, DARK, 0.82, y, z - 0.01);
  round(kit, 'across', 0.009, 0.11, 8, DARK, 0.86, y + 0.01, z + 0.01);
  round(kit, 'up', 0.013, 0.05, 8, DARK, 0.905, y + 0.035, z + 0.02);
  round(kit, 'ahead', 0.052, 0.13, 16, DARK, 0.905, y + 0.085, z + 0.07);
  round(kit, 'ahead', 0.058, 0.012, 16, DARK, 0.905, y + 0.085, z + 0.135);
  round(kit, 'ahead', 0.047, 0.004, 16, GLASS, 0.905, y + 0.085, z + 0.142);
  round(kit, 'ahead', 0.007, 0.13, 6, DARK, 0.74, y - 0.02, z - 0.07);
  kit.rbox(0.022, 0.03, 0.04, 0.008, RUBBER, 0.74, y - 0.02, z - 0.15);
  body.add(kit.mesh({ roughness: 0.5, metalness: 0.4 }));
}

/** On the roof's surface, which falls towards its end. */
export function addAntennas({ body, spec }: Car): void {
  const probe = surfaceProbe(shapeOf(spec).loft);
  const kit = new Kit();
  for (const side of [1, -1]) {
    const x = side * ANTENNA.x;
    const y = probe(x, 1, ANTENNA.z, 0, 1, 0)?.p.y ?? 1.44;
    round(kit, 'up', 0.018, 0.012, 10, RUBBER, x, y + 0.006, ANTENNA.z);
    round(kit, 'up', 0.0035, ANTENNA.long, 5, WHIP, x, y + 0.006 + ANTENNA.long / 2, ANTENNA.z);
  }
  body.add(kit.mesh({ roughness: 0.5, metalness: 0.4 }));
}

function round(
  kit: Kit,
  way: Way,
  r: number,
  long: number,
  sides: number,
  color: KitColor,
  x: number,
  y: number,
  z: number,
): void {
  const g = new CylinderGeometry(r, r, long, sides);
  if (way === 'across') g.rotateZ(Math.PI / 2);
  if (way === 'ahead') g.rotateX(Math.PI / 2);
  kit.add(g, color, x, y, z);
}
