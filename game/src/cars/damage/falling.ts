// falling.ts: what has come off a car tumbles to the ground and lies there.

import { Euler, type Mesh, Quaternion, Vector3 } from 'three';
import type { World } from '../../world/world';

export interface FallenPart {
  readonly v: Vector3; // m/s
  readonly w: Vector3; // rad/s, world
  rest: number; // s nearly still
}

const G = 9.81; // m/s2
const SETTLED = 1; // s
const STILL = 0.2; // m/s
const BOUNCE = 0.25;
// 1/s, while it lies on the ground
const SLIDES = 10;
const TURNS = 21;
const LIES_DOWN = 13;

const turn = new Quaternion();
const axis = new Vector3();
const angles = new Euler(0, 0, 0, 'YXZ');
const normal = new Vector3();

/** One substep of h s; `half` of its height, m. */
export function fall(
  world: World,
  { position, quaternion }: Mesh,
  part: FallenPart,
  half: number,
  h: number,
): void {
  if (part.rest > SETTLED || h <= 0) return;
  const { v, w } = part;
  v.y -= G * h;
  position.addScaledVector(v, h);
  const spin = w.length();
  if (spin > 0) quaternion.premultiply(turn.setFromAxisAngle(axis.copy(w).divideScalar(spin), spin * h));
  const floor = world.groundAt(position.x, position.z, position.y + 0.3) + half;
  if (position.y < floor) {
    position.y = floor;
    if (v.y < 0) v.y *= -BOUNCE;
    v.x *= Math.exp(-SLIDES * h);
    v.z *= Math.exp(-SLIDES * h);
    w.multiplyScalar(Math.exp(-TURNS * h));
    angles.setFromQuaternion(quaternion, 'YXZ');
    angles.x *= Math.exp(-LIES_DOWN * h);
    angles.z *= Math.exp(-LIES_DOWN * h);
    quaternion.setFromEuler(angles);
    part.rest = v.lengthSq() < STILL ** 2 ? part.rest + h : 0;
  }
  const depth = world.sphere(position.x, position.y, position.z, half, normal);
  if (depth <= 0) return;
  position.addScaledVector(normal, depth);
  const into = v.dot(normal);
  if (into < 0) v.addScaledVector(normal, -1.3 * into);
}
