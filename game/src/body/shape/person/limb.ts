// limb.ts: what an arm and a leg have in common: three tubes along the bones, with a cut joint in the middle
// of the upper and of the lower bone.

import type { MeshBuilder, Ring, Weights } from '../mesh-builder';
import { only } from '../ring-tables';
import { add, lerp3, normalize, sub, type Vec3 } from '../vectors';

export interface Limb {
  joints: readonly [root: Vec3, bend: Vec3, end: Vec3]; // hip, knee and ankle, or shoulder, elbow and wrist
  bones: readonly [upper1: number, upper2: number, lower1: number, lower2: number];
  cuts: readonly [upper: BoneCut, lower: BoneCut];
  seg: number;
}

/** Where a long bone can be cut, and how it shows in the cut. */
export interface BoneCut {
  id: number;
  boneR: number; // m
  boneOff: Vec3; // from the middle of the joints to the bone's centre
}

/** The heights at which the two long bones are cut: their middles. */
export const cutHeights = ({ joints: [root, bend, end] }: Limb): [upper: number, lower: number] => [
  (root[1] + bend[1]) / 2,
  (bend[1] + end[1]) / 2,
];

/** The bones' line at the height y, prolonged beyond both ends. */
export function boneAt({ joints: [root, bend, end] }: Limb, y: number): Vec3 {
  return y >= bend[1] ? pointAt(bend, root, y) : pointAt(end, bend, y);
}

/** The point of the line from a to b at the height y. */
export const pointAt = (a: Vec3, b: Vec3, y: number): Vec3 => lerp3(a, b, (y - a[1]) / (b[1] - a[1]));

/** Builds the tubes from three segments of rings that meet at the cuts; the first and the last are closed. */
export function buildLimb(
  mesh: MeshBuilder,
  limb: Limb,
  [upper, middle, lower]: [Ring[], Ring[], Ring[]],
  weights: (p: Vec3) => Weights,
  region: (p: Vec3, ring: Ring) => number,
): void {
  const { joints, bones, cuts, seg } = limb;
  const seams = [
    [upper.at(-1)!, middle[0]],
    [middle.at(-1)!, lower[0]],
  ] as const;
  seams.forEach(([above, below], k) => {
    above.w = only(bones[2 * k]);
    below.w = only(bones[2 * k + 1]);
  });
  const tubes = [
    mesh.tube(upper, seg, true, false, weights, region),
    mesh.tube(middle, seg, false, false, weights, region),
    mesh.tube(lower, seg, false, true, weights, region),
  ] as const;
  cuts.forEach(({ id, boneR, boneOff }, k) => {
    const [from, to] = [joints[k], joints[k + 1]];
    mesh.cutJoint(
      id,
      seams[k][0],
      seams[k][1],
      seg,
      tubes[k].starts.at(-1)!,
      tubes[k + 1].base,
      tubes[k].flip,
      bones[2 * k],
      bones[2 * k + 1],
      normalize(sub(to, from)),
      boneR,
      add(lerp3(from, to, 0.5), boneOff),
    );
  });
}
