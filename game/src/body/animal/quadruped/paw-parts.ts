// paw-parts.ts: toes and claws.

import type { SkinBone } from '../../shape/body-def';
import type { MeshBuilder } from '../../shape/mesh-builder';
import { REGION } from '../../shape/regions';
import type { Paw } from './profile';

const TOES = [-0.72, -0.27, 0.27, 0.72]; // of the paw's half width

export function buildToes(
  mesh: MeshBuilder,
  bone: SkinBone,
  { x, z, half, toe, claw }: Paw,
  side: 1 | -1,
): void {
  for (const across of TOES) {
    // Grows with the square: 0.47 of `half` for the outer toes, 0.07 for the inner.
    const back = 0.9 * half * across ** 2; // the outer ones stand behind
    const cx = side * x + across * half;
    const cz = z - back;
    mesh.ellipsoid([cx, 0.82 * toe, cz], [0.78 * toe, 0.8 * toe, 1.25 * toe], 8, 6, bone, REGION.SHOES);
    // The claw's middle. Its rear end lies 0.7 of `claw` behind 1.2 toe radii, so it stays rooted
    // in the toe.
    const tip = cz + 1.2 * toe + 0.3 * claw;
    mesh.ellipsoid([cx, 0.55 * toe, tip], [0.16 * toe, 0.2 * toe, claw], 5, 4, bone, REGION.EYES);
  }
}
