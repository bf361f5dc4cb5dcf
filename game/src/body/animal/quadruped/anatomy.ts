// anatomy.ts: everything inside an animal that a bullet, a blade or an x-ray can meet.

import { type AnatomyStruct, buildStructs } from '../../anatomy/structures';
import type { Vec3 } from '../../shape/vectors';
import type { BodyRing } from './body-mesh';
import { legStructures } from './leg-structures';
import type { QuadPose } from './particles';
import { placement } from './placement';
import { abdomen, chest, headAndNeck } from './trunk-structures';

/** Placed within the skin, given by the cross-sections of its body and the middle of its left eye. */
export function quadStructs(
  pose: QuadPose,
  rings: readonly BodyRing[],
  eye: Vec3,
  restInv: Float32Array,
): AnatomyStruct[] {
  const places = placement(pose, rings);
  return buildStructs(
    [
      ...headAndNeck(pose, places, eye),
      ...chest(pose, places),
      ...abdomen(pose, places),
      ...[0, 1, 2, 3].flatMap((leg) => legStructures(pose, places, leg)),
    ],
    restInv,
  );
}
