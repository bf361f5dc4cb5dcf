// turn-joints.ts: bends a body by turning its joints, for scenes without physics.

import { MathUtils, Vector3 } from 'three';
import { LONG_BONES } from '../../game/src/body/skeleton/particles';

export interface Turn {
  joint: number;
  moves: readonly number[]; // particles beyond the joint
  axis: 'x' | 'y' | 'z'; // x to the body's left, y up, z forwards
  degrees: number;
}

/** Bones carry their twist along, so a body moves into its pose in this many steps. */
export const STEPS = 24;

const AXES = { x: new Vector3(1, 0, 0), y: new Vector3(0, 1, 0), z: new Vector3(0, 0, 1) };
const pivot = new Vector3();
const p = new Vector3();

/** Turns every joint of the particles x by a share of its angle. */
export function turnJoints(x: Float32Array, turns: readonly Turn[], share: number): void {
  for (const { joint, moves, axis, degrees } of turns) {
    const angle = MathUtils.degToRad(degrees * share);
    pivot.fromArray(x, 3 * joint);
    for (const i of moves) {
      p.fromArray(x, 3 * i).sub(pivot);
      p.applyAxisAngle(AXES[axis], angle).add(pivot);
      p.toArray(x, 3 * i);
    }
  }
  for (const { prox, mid, dist } of LONG_BONES) {
    for (let k = 0; k < 3; k++) x[3 * mid + k] = (x[3 * prox + k] + x[3 * dist + k]) / 2;
  }
}
