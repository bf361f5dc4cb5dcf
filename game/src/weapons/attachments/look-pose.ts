// look-pose.ts: the player looks a gun over: up with its left side first, then its top, and back.

import { smooth } from '../../core/maths';
import type { GunLook } from '../viewmodel';

type Key = readonly [t: number, w: number, rx: number, ry: number, rz: number, y: number, z: number];

const LOOK_KEYS: readonly Key[] = [
  [0, 0, 0, 0, 0, 0, 0],
  [0.45, 1, 0.14, 0.95, -0.1, 0.01, 0],
  [1.35, 1, 0.2, 1.06, -0.2, 0.016, 0.01],
  [1.85, 1, 0.32, 0.72, 1.05, 0.024, 0.02],
  [2.65, 1, 0.28, 0.62, 1.22, 0.02, 0.02],
  [3.15, 0, 0, 0, 0, 0, 0],
];

export const LOOK_TIME = 3.15; // s

/** Writes how the gun is held t seconds after it began. */
export function lookPose(t: number, out: GunLook): GunLook {
  let i = 1;
  while (i < LOOK_KEYS.length - 1 && LOOK_KEYS[i][0] < t) i++;
  const [a, b] = [LOOK_KEYS[i - 1], LOOK_KEYS[i]];
  const k = smooth((t - a[0]) / (b[0] - a[0]));
  out.w = a[1] + (b[1] - a[1]) * k;
  out.rx = a[2] + (b[2] - a[2]) * k;
  out.ry = a[3] + (b[3] - a[3]) * k;
  out.rz = a[4] + (b[4] - a[4]) * k;
  out.y = a[5] + (b[5] - a[5]) * k;
  out.z = a[6] + (b[6] - a[6]) * k;
  return out;
}
