// key-poses.ts: moves something held from one pose to the next, softly.

import { MathUtils } from 'three';
import { clamp01, smooth } from '../core/maths';

/** m, then rad about X, Y and Z. */
export type Pose = readonly [x: number, y: number, z: number, rx: number, ry: number, rz: number];
export type Key = readonly [until: number, pose: Pose | null]; // s; null is the pose at rest

/** Writes the pose `t` s after the move began. */
export function follow(keys: readonly Key[], t: number, rest: Pose, out: number[]): void {
  let from = rest;
  let start = 0;
  for (const [until, key] of keys) {
    const to = key ?? rest;
    if (t < until) {
      const k = smooth(clamp01((t - start) / (until - start)));
      for (let i = 0; i < 6; i++) out[i] = MathUtils.lerp(from[i], to[i], k);
      return;
    }
    from = to;
    start = until;
  }
  for (let i = 0; i < 6; i++) out[i] = rest[i];
}
