// blades.ts: the knife in the hand. Both ways of a slash cross the middle of the picture with the edge leading.

import { MathUtils } from 'three';
import { clamp01, smooth } from '../../core/maths';
import { dryness } from '../melee/blade-look';
import type { Knife } from '../melee/knife';
import type { ToolModels } from './tool-models';

/** m, then rad about Y, X and Z, which are applied in that order. */
type Pose = readonly [x: number, y: number, z: number, rx: number, ry: number, rz: number];
type Key = readonly [until: number, pose: Pose | null]; // s; null is the pose at rest

const REST: Pose = [0.15, -0.15, -0.3, 0.22, 0.3, -0.85];
const FOREHAND: readonly Key[] = [
  [0.09, [0.3, -0.03, -0.34, 0.55, 0.9, -1.55]],
  [0.2, [-0.2, -0.27, -0.42, -0.2, -0.7, -1.55]],
  [0.46, null],
];
const BACKHAND: readonly Key[] = [
  [0.09, [-0.1, -0.02, -0.36, 0.5, -0.5, 1.4]],
  [0.2, [0.3, -0.26, -0.4, -0.15, 0.95, 1.4]],
  [0.46, null],
];
const THRUST: Pose = [0.04, -0.08, -0.56, 0.02, 0.02, -0.1];
const STAB: readonly Key[] = [
  [0.12, [0.17, -0.15, -0.2, 0.1, 0.12, -0.15]],
  [0.17, THRUST],
  [0.3, THRUST],
  [0.58, null],
];

const pose = [0, 0, 0, 0, 0, 0];

export function poseKnife(tools: ToolModels, { t, kind, side, blood, bloodAge }: Knife): void {
  const { knife, show, sway } = tools;
  if (!knife.visible) return;
  const low = tools.lowered(show.knife);
  follow(t < 0 ? [] : kind === 'stab' ? STAB : side > 0 ? FOREHAND : BACKHAND, t, low);
  const [x, y, z, rx, ry, rz] = pose;
  knife.position.set(x + sway.x, y + sway.y, z);
  knife.rotation.set(rx, ry, rz, 'YXZ');
  knife.blood.uBlood.value = blood;
  knife.blood.uDry.value = dryness(bloodAge);
}

function follow(keys: readonly Key[], t: number, low: number): void {
  let from: Pose | null = null;
  let start = 0;
  for (const [until, to] of keys) {
    if (t < until) {
      mix(from, to, smooth(clamp01((t - start) / (until - start))), low);
      return;
    }
    from = to;
    start = until;
  }
  mix(null, null, 0, low);
}

function mix(from: Pose | null, to: Pose | null, k: number, low: number): void {
  const at = (key: Pose | null, i: number) => (key ? key[i] : REST[i] - (i === 1 ? low : 0));
  for (let i = 0; i < 6; i++) pose[i] = MathUtils.lerp(at(from, i), at(to, i), k);
}
