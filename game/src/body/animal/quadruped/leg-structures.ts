// leg-structures.ts: the bones, vessels and nerves of an animal's legs. Each vessel is one tube from the trunk down.

import { artery, bone, nerve, vein } from '../../anatomy/authoring';
import type { StructSource } from '../../anatomy/structures';
import { scale, type Vec3 } from '../../shape/vectors';
import { bleedScale, LEGB, QB } from './bones';
import { LEG_LONG, LEGS, type QuadPose } from './particles';
import { chain, type Place, type Placement } from './placement';

/** Where a leg's vessels and nerve leave the trunk. */
export interface LegRoots {
  artery: Place;
  vein: Place;
  nerve: Place;
}

/**
 * Index k in each list is the k-th joint of the leg's row in LEGS, so a slice between two indices
 * cuts a vessel at a joint.
 */
interface LegPaths {
  artery: Place[]; // root, mid-shaft, elbow, mid-shaft, wrist, paw
  vein: Place[]; // as far as the wrist
  nerve: Place[];
}

/** Offsets from the joints in leg radii: along the upper bone, then along the lower one. */
type Course = readonly [upper: Vec3, lower: Vec3];

/**
 * Negative x offsets times `s` point inwards on both sides, so the right leg mirrors the left. The
 * upper offset holds for joints 0 and 1, the lower one from the elbow or knee down.
 */
function legPaths({ size: { legR, paw } }: QuadPose, { at }: Placement, leg: number): LegPaths {
  const s = leg % 2 === 0 ? 1 : -1;
  const fore = leg < 2;
  const joints = LEGS[leg];
  // A place rides on the segment that ends at its joint, and `chain` gives each capsule the bone
  // of its far end, so a capsule moves with the segment it runs along. The root has no segment
  // above it and takes the trunk's bone.
  const path = ([upper, lower]: Course): Place[] =>
    joints.slice(0, 5).map((joint, k) => ({
      p: at(joint, scale(k < 2 ? upper : lower, legR)),
      on: k === 0 ? (fore ? QB.CHEST : QB.PELVIS) : LEGB(leg, k - 1),
    }));
  const vessel = path([
    [-0.4 * s, 0, fore ? 0.3 : -0.3],
    [-0.25 * s, 0, -0.3],
  ]);
  // `at` adds plain metres, so this offset is scaled by hand, its height by the paw and not the
  // leg: 0.15 * 0.08 = 0.012 m for animal_l.
  const inPaw = at(joints[5], [-0.12 * s * legR, 0.15 * paw, -0.1 * legR]);
  return {
    artery: [...vessel, { p: inPaw, on: LEGB(leg, 4) }],
    vein: path([
      [-0.15 * s, 0, fore ? 0.6 : -0.55],
      [-0.35 * s, 0, fore ? 0.35 : 0.1],
    ]),
    nerve: path([
      [0, 0, fore ? -0.3 : 0.3],
      [-0.1 * s, 0, -0.15],
    ]),
  };
}

/**
 * Taken from the same paths as the leg's own structures, so a trunk vessel that ends here meets
 * the leg's first point exactly.
 */
export function legRoots(pose: QuadPose, places: Placement, leg: number): LegRoots {
  const paths = legPaths(pose, places, leg);
  return { artery: paths.artery[0], vein: paths.vein[0], nerve: paths.nerve[0] };
}

export function legStructures(pose: QuadPose, places: Placement, leg: number): StructSource[] {
  const paths = legPaths(pose, places, leg);
  const { legR } = pose.size;
  const Sz = bleedScale(pose);
  const s = leg % 2 === 0 ? 1 : -1;
  const end = s === 1 ? 'l' : 'r';
  // `to` is included: a(0, 2) gives three points and two capsules. The next artery starts at index
  // 2 again, which leaves no gap at the elbow. Veins and nerves end at index 4; a higher `to`
  // would be cut short silently.
  const a = (from: number, to: number) => chain(...paths.artery.slice(from, to + 1));
  const v = (from: number, to: number) => chain(...paths.vein.slice(from, to + 1));
  const n = (from: number, to: number) => chain(...paths.nerve.slice(from, to + 1));
  const bones = legBones(pose, places, leg, end);
  if (leg < 2) {
    return [
      ...bones,
      ...artery(`brachial_${end}`, ...a(0, 2), 0.08 * legR, 8 * Sz),
      ...artery(`radial_${end}`, ...a(2, 5), 0.06 * legR, 4 * Sz),
      ...vein(`cephalic_${end}`, ...v(0, 4), 0.08 * legR, 3 * Sz),
      ...nerve(`radialn_${end}`, ...n(0, 4), 0.07 * legR, 'radial', s),
    ];
  }
  return [
    ...bones,
    ...artery(`femoral_${end}`, ...a(0, 2), 0.08 * legR, 16 * Sz),
    ...artery(`popliteal_${end}`, ...a(2, 3), 0.065 * legR, 8 * Sz),
    ...artery(`tibial_${end}`, ...a(3, 5), 0.05 * legR, 3 * Sz),
    ...vein(`femoral_v_${end}`, ...v(0, 2), 0.1 * legR, 6 * Sz),
    ...vein(`saphenous_${end}`, ...v(2, 4), 0.07 * legR, 3 * Sz),
    ...nerve(`sciatic_${end}`, ...n(0, 2), 0.09 * legR, 'sciatic', s),
    ...nerve(`tibialn_${end}`, ...n(2, 4), 0.07 * legR, 'tibial', s),
  ];
}

/** All under one name: two long bones in halves, and the paw. */
function legBones({ size: { legR } }: QuadPose, { at }: Placement, leg: number, end: string): StructSource[] {
  // The same name as the leg's long bones carry in the pose. Segments 0 and 1 are the halves of
  // the upper bone, 2 and 3 those of the lower, 4 the paw.
  const id = `${leg < 2 ? 'foreleg' : 'hindleg'}_${end}`;
  const joints = LEGS[leg];
  return [0, 1, 2, 3, 4].flatMap((k) => {
    const path = [at(joints[k]), at(joints[k + 1])];
    if (k === 4) return bone(id, LEGB(leg, k), path, 0.234 * legR, 0.4, { shape: 'foot' });
    const upper = k < 2;
    return bone(id, LEGB(leg, k), path, (upper ? 0.32 : 0.26) * legR, upper ? 1 : 0.8, {
      longBone: LEG_LONG[leg][upper ? 0 : 1],
      half: k % 2 === 0 ? 0 : 1,
    });
  });
}
