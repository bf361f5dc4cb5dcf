// leg-mesh.ts: the four legs, each one tube from within the trunk to the sole. An amputation parts them where it strikes.

import { smoothstep } from '../../../core/maths';
import type { MeshBuilder, Ring, Weights } from '../../shape/mesh-builder';
import { REGION } from '../../shape/regions';
import { finer, mix, share } from '../../shape/ring-tables';
import { lerp3, normalize, sub, type Vec3 } from '../../shape/vectors';
import { LEGB, QB } from './bones';
import type { QuadPose } from './particles';
import type { LegRow } from './profile';

const SEG = 18;

const gap = (place: number): number => (place < 2 ? 0.17 : 0.12);

export function buildLeg(mesh: MeshBuilder, pose: QuadPose, leg: number, rows: readonly LegRow[]): void {
  const side = leg % 2 === 0 ? 1 : -1;
  const rings = finer(
    rows.map((row) => [...row]),
    gap,
  ).map((row) => legRing(row, side, leg));
  mesh.tube(
    rings,
    SEG,
    true,
    true,
    () => [],
    (p) => regionAt(pose, p),
  );
}

function legRing([place, frontY, frontZ, backY, backZ, half, x]: number[], side: 1 | -1, leg: number): Ring {
  const front: Vec3 = [side * x, frontY, frontZ];
  const back: Vec3 = [side * x, backY, backZ];
  return {
    c: lerp3(back, front, 0.5),
    u: [1, 0, 0],
    v: normalize(sub(front, back)),
    ru: half,
    rv: Math.hypot(frontY - backY, frontZ - backZ) / 2,
    w: legWeights(leg, place),
  };
}

/** The root goes with the trunk: a leg folded under a lying body pulls skin along instead of a block. */
function legWeights(leg: number, place: number): Weights {
  const [trunk, ends] = leg < 2 ? ([QB.CHEST, SHOULDER] as const) : ([QB.PELVIS, HAUNCH] as const);
  return share(alongBones(leg, place), trunk, 1 - smoothstep(ends[0], ends[1], place));
}

// Places between which a leg leaves the trunk. Hind legs fold far: a shorter haunch would open its skin like a pocket.
const SHOULDER = [-0.7, 0.45] as const;
const HAUNCH = [-0.3, 1.15] as const;

function alongBones(leg: number, place: number): Weights {
  const bone = (k: number) => LEGB(leg, k);
  if (place < 0.65) return mix(bone(0), bone(1), smoothstep(0.45, 0.55, place));
  if (place < 1.4) return mix(bone(1), bone(2), smoothstep(0.75, 1.25, place));
  if (place < 1.65) return mix(bone(2), bone(3), smoothstep(1.45, 1.55, place));
  return mix(bone(3), bone(4), smoothstep(1.75, 2.25, place));
}

/** The dark of the lower leg ends in no straight line. */
function regionAt({ size: { H, paw } }: QuadPose, [, y, z]: Vec3): number {
  if (y < 0.9 * paw) return REGION.SHOES;
  return y < (0.4 + 0.05 * Math.sin((40 * z) / H)) * H ? REGION.PANTS : REGION.HAIR;
}
