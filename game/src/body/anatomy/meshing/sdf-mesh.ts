// sdf-mesh.ts: adds the ready mesh of a field to the anatomy.

import type { Vec3 } from '../../shape/vectors';
import type { Accumulator, Tissue } from '../shapes/accumulator';
import type { SdfMesh } from './baked';
import type { SdfSpec } from './catalogue';
import type { OwnerAt } from './owners';

/**
 * Each vertex asks owner for its structure and bone, so one mesh can belong to several structures.
 */
export function sdfMesh(
  g: Accumulator,
  { P, N, I }: SdfMesh,
  { tone }: SdfSpec,
  owner: OwnerAt,
  color: Vec3,
): void {
  // Read before the loop, since g.v raises nv: with 100 vertices already there, corner 5 becomes
  // 105.
  const base = g.nv;
  for (let v = 0; v < P.length; v += 3) {
    const p: Vec3 = [P[v], P[v + 1], P[v + 2]];
    const { index, bone } = owner(p);
    // Without a tone the colour stays as given.
    const light = tone?.(...p) ?? 1;
    const tissue: Tissue = {
      color: [color[0] * light, color[1] * light, color[2] * light],
      struct: index,
      bone,
    };
    g.v(p, [N[v], N[v + 1], N[v + 2]], tissue);
  }
  for (const corner of I) g.idx.push(base + corner);
}
