// held-pose.ts: how a gun is held before the eye.

import type { Vector3 } from 'three';

/** The gun's place seen from the eye, m, and its turn: Euler angles X, Y, Z in rad. */
export interface HeldPose {
  readonly at: Vector3;
  readonly turn: Vector3;
}

/** Moves the gun by the share k of a way in m, and turns it by that share: muzzle up, muzzle left, top to the left. */
export function shift(
  { at, turn }: HeldPose,
  k: number,
  x: number,
  y: number,
  z: number,
  up: number,
  left: number,
  roll: number,
): void {
  at.x += k * x;
  at.y += k * y;
  at.z += k * z;
  turn.x += k * up;
  turn.y += k * left;
  turn.z += k * roll;
}
