// limits.ts: how far an animal's legs swing in their sockets, and which way their joints bend.

import type { Cone, Hinge, PairFrame, Particle } from '../../shape/body-def';
import { Q } from './particles';

// Both sides measure against the same frame, whose Z points forwards.
const PELVIS: PairFrame = { fx: [Q.HIP_L, Q.HIP_R], fy: [Q.PELVIS, Q.HIP_L] };
const THORAX: PairFrame = { fx: [Q.SHO_L, Q.SHO_R], fy: [Q.NECK, Q.CHEST] };

/** Degrees; the solver converts them. */
export const CONES: readonly Cone[] = [
  { j: Q.SHO_L, c: Q.ELB_L, ...THORAX, side: 1, pitch: [-70, 110], roll: [-25, 40], lb: 0 },
  { j: Q.SHO_R, c: Q.ELB_R, ...THORAX, side: -1, pitch: [-70, 110], roll: [-25, 40], lb: 1 },
  { j: Q.HIP_L, c: Q.KNEE_L, ...PELVIS, side: 1, pitch: [-50, 120], roll: [-25, 45], lb: 4 },
  { j: Q.HIP_R, c: Q.KNEE_R, ...PELVIS, side: -1, pitch: [-50, 120], roll: [-25, 45], lb: 5 },
];

/** Elbow and hock bulge backwards, wrist and knee forwards. */
export const HINGES: readonly Hinge[] = [0, 1].flatMap((s) => [
  hinge([Q.SHO_L + s, Q.ELB_L + s, Q.WRI_L + s], THORAX, -1),
  hinge([Q.ELB_L + s, Q.WRI_L + s, Q.FPAW_L + s], THORAX, 1),
  hinge([Q.HIP_L + s, Q.KNEE_L + s, Q.HOCK_L + s], PELVIS, 1),
  hinge([Q.KNEE_L + s, Q.HOCK_L + s, Q.HPAW_L + s], PELVIS, -1),
]);

function hinge(
  [a, b, c]: readonly [Particle, Particle, Particle],
  { fx, fy }: PairFrame,
  sign: 1 | -1,
): Hinge {
  return { a, b, c, rx: fx, ry: fy, sign };
}
