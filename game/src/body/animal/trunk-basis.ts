// trunk-basis.ts: how the trunk of an animal lies.

import { type Matrix4, Vector3 } from 'three';
import type { Particle } from '../shape/body-def';
import { Q } from './quadruped/particles';

const left = new Vector3();
const up = new Vector3();
const ahead = new Vector3();
const p = new Vector3();

/** Its own directions, left, up and ahead: ahead from the loins to `fore`. */
export function trunkBasis(x: ArrayLike<number>, fore: Particle, out: Matrix4): Matrix4 {
  ahead
    .fromArray(x, 3 * fore)
    .sub(p.fromArray(x, 3 * Q.PELVIS))
    .normalize();
  left.fromArray(x, 3 * Q.HIP_L).sub(p.fromArray(x, 3 * Q.HIP_R));
  left.add(p.fromArray(x, 3 * Q.SHO_L)).sub(p.fromArray(x, 3 * Q.SHO_R));
  up.crossVectors(ahead, left).normalize();
  return out.makeBasis(left.crossVectors(up, ahead), up, ahead);
}
