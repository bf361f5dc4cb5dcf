// owners.ts: the capsules of one id that are drawn as one mesh: the pelvis has five. A hit lights up only the part that
// was hit, so every place of the mesh belongs to the capsule nearest to it.

import type { Vec3 } from '../../shape/vectors';
import { cap } from '../fields/distances';
import type { AnatomyStruct } from '../structures';

export type OwnerAt = (p: Vec3) => AnatomyStruct;

export function ownerAt(structs: readonly AnatomyStruct[], id: string): OwnerAt {
  const members = structs.filter((s) => s.id === id);
  if (members.length === 1) return () => members[0];
  return ([x, y, z]) => {
    let [owner] = members;
    let least = Number.POSITIVE_INFINITY;
    for (const s of members) {
      const d = cap(x, y, z, s.a, s.b ?? s.a, s.r);
      if (d >= least) continue;
      least = d;
      owner = s;
    }
    return owner;
  };
}
