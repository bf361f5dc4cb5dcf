// blades.ts: the knife in the hand. Both ways of a slash cross the middle of the picture with the edge leading.

import { follow, type Key, type Pose } from '../key-poses';
import { dryness } from '../melee/blade-look';
import type { Knife } from '../melee/knife';
import type { ToolModels } from './tool-models';

/**
 * Position x, y, z in m, then turns about x, y and z in rad. The slashes turn z to opposite signs,
 * -1.55 and 1.4, so that the edge leads both ways.
 */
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

/**
 * A copy that may be written: its height is set anew from REST in each call, so the lowering never
 * adds up.
 */
const rest: [...Pose] = [...REST];
const pose = [0, 0, 0, 0, 0, 0];

export function poseKnife(tools: ToolModels, { t, kind, side, blood, bloodAge }: Knife): void {
  const { knife, show, sway } = tools;
  if (!knife.visible) return;
  rest[1] = REST[1] - tools.lowered(show.knife);
  // A negative t means no strike, so without keys the knife stays at rest.
  follow(t < 0 ? [] : kind === 'stab' ? STAB : side > 0 ? FOREHAND : BACKHAND, t, rest, pose);
  const [x, y, z, rx, ry, rz] = pose;
  knife.position.set(x + sway.x, y + sway.y, z);
  knife.rotation.set(rx, ry, rz, 'YXZ');
  knife.blood.uBlood.value = blood;
  knife.blood.uDry.value = dryness(bloodAge);
}
