// simple-bones.ts: bones drawn straight from their capsules.

import { smooth } from '../../../core/maths';
import { lerp3, type Vec3 } from '../../shape/vectors';
import type { AnatomyStruct } from '../structures';
import type { Accumulator, Tissue } from './accumulator';
import { blob, type Deform, tube } from './solids';

/** Narrower towards the face, bulging down at the back, over the cerebellum. */
export function skullShell(g: Accumulator, s: AnatomyStruct, tissue: Tissue): void {
  const human = s.shape === 'skull';
  const deform: Deform = (lx, _, lz) => [
    1,
    1 - 0.08 * Math.max(0, -lx),
    human ? 1 + 0.55 * Math.max(0, lx - 0.05) * Math.max(0, lz) : 1,
  ];
  blob(g, s, [1.02 * s.r, 0.95 * s.r], tissue, { deform, sides: 20, stacks: 14 });
}

export function simpleBone(g: Accumulator, s: AnatomyStruct, tissue: Tissue): void {
  const { a, b, r, shape } = s;
  const coarse = { sides: 10, stacks: 6 };
  if (!b) blob(g, s, [r, 0.6 * r], tissue, coarse);
  else if (s.longBone !== undefined) longBoneHalf(g, s, b, tissue);
  else if (shape === 'flat' || s.pelvis) {
    tube(g, line(a, b, 3), 10, (t) => r * (1.4 - 0.3 * Math.abs(t - 0.5)), tissue, 0.32);
  } else if (shape === 'hand' || shape === 'foot') blob(g, s, [1.1 * r, 0.45 * r], tissue, coarse);
  else if (s.rib) tube(g, line(a, b, 2), 6, () => r, tissue, 0.6);
  else tube(g, line(a, b, 3), 8, (t) => r * (1 + 0.5 * Math.max(0, 1 - 6 * Math.min(t, 1 - t))), tissue);
}

/** A slender shaft that swells to the joint: at a for the proximal half, at b for the distal one. */
function longBoneHalf(g: Accumulator, { a, half, r }: AnatomyStruct, b: Vec3, tissue: Tissue): void {
  const joint = half === 0 ? 0 : 1;
  const width = (t: number) => r * (0.78 + 0.95 * smooth(1 - Math.abs(t - joint) / 0.22));
  tube(g, line(a, b, 9), 10, width, tissue);
}

export const line = (a: Vec3, b: Vec3, points: number): Vec3[] =>
  Array.from({ length: points }, (_, k) => lerp3(a, b, k / (points - 1)));
