// grenade.ts: the finned grenade that the bomber drops, its nose downwards.

import type { BufferGeometry, Mesh, MeshStandardMaterial } from 'three';
import { Kit } from '../../../world/kit';

const OLIVE = 0x4f5a3a;
const PLASTIC = 0xd6d2c4; // printed
const FINS = 4;

/**
 * The origin is the middle of the body, y from -0.0325 to 0.0325 m; `hangGrenade` lowers it by a
 * fixed 0.09, so a longer tail needs a change there too.
 */
export function bombModel(): Mesh<BufferGeometry, MeshStandardMaterial> {
  const kit = new Kit()
    .cyl(0.021, 0.065, OLIVE, 0, 0, 0, 0, 0, 0, 12)
    .cone(0.008, 0.021, 0.026, OLIVE, 0, -0.045, 0, 0, 0, 0, 12)
    .cyl(0.005, 0.014, 0x9a9a9a, 0, -0.064, 0, 0, 0, 0, 8)
    .cyl(0.017, 0.05, PLASTIC, 0, 0.056, 0, 0, 0, 0, 10)
    .torus(0.007, 0.0016, 0x222222, 0, 0.088, 0, 0, 0, 0, 10);
  for (let i = 0; i < FINS; i++) {
    const a = (2 * Math.PI * i) / FINS;
    // Turned by `a`, its 0.03 side runs outwards, from 0.007 to 0.037 m.
    kit.box(0.002, 0.04, 0.03, PLASTIC, 0.022 * Math.sin(a), 0.066, 0.022 * Math.cos(a), 0, a);
  }
  return kit.mesh({ roughness: 0.6, metalness: 0.15 });
}
