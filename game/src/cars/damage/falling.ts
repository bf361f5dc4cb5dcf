// falling.ts: what has come off a car tumbles to the ground and lies there.

import { Euler, type Object3D, Quaternion, Vector3 } from 'three';
import { pull } from '../../core/gravity';
import { uniform } from '../../core/random';
import type { World } from '../../world/world';

export interface FallenPart {
  readonly v: Vector3; // m/s
  readonly w: Vector3; // rad/s, world
  rest: number; // s nearly still
}

/** How it lands. What slows it on the ground is in 1/s. */
interface Landing {
  readonly bounce: number;
  readonly slides: number;
  readonly turns: number;
  readonly flat: boolean; // it lies on its face, whose normal is its own z; otherwise on its underside
}

export const SETTLED = 1; // s
export const STILL = 0.2; // m/s
const LIES_DOWN = 13; // 1/s
const BOUNCES = 1.3; // x the speed towards a wall, that it takes away
const FACE = new Vector3(0, 0, 1);
const UP = new Vector3(0, 1, 0);

/** Long as a bumper. */
const LONG: Landing = { bounce: 0.25, slides: 10, turns: 21, flat: false };
export const SMALL: Landing = { bounce: 0.3, slides: 13, turns: 31, flat: true };

const turn = new Quaternion();
const axis = new Vector3();
const arm = new Vector3();
const angles = new Euler(0, 0, 0, 'YXZ');
const normal = new Vector3();

/** Up to so many rad/s about each axis. */
export const anySpin = (x: number, y: number, z: number): Vector3 =>
  new Vector3(uniform(-x, x), uniform(-y, y), uniform(-z, z));

/** One substep of h s; `half` of its height as it lies, and `reach` from its middle to its ends along its own x, m. */
export function fall(
  world: World,
  { position, quaternion }: Object3D,
  part: FallenPart,
  half: number,
  reach: number,
  h: number,
  { bounce, slides, turns, flat } = LONG,
): void {
  if (part.rest > SETTLED || h <= 0) return;
  const { v, w } = part;
  fly(position, quaternion, part, h);
  const floor = world.groundAt(position.x, position.z, position.y + 0.3) + half;
  if (position.y < floor) {
    position.y = floor;
    if (v.y < 0) v.y *= -bounce;
    v.x *= Math.exp(-slides * h);
    v.z *= Math.exp(-slides * h);
    w.multiplyScalar(Math.exp(-turns * h));
    if (flat) layOnFace(quaternion, FACE, 1 - Math.exp(-LIES_DOWN * h));
    else layDown(quaternion, h);
    part.rest = v.lengthSq() < STILL ** 2 ? part.rest + h : 0;
  }
  meetWalls(world, position, part, half, arm.set(0, 0, 0));
  if (reach === 0) return;
  meetWalls(world, position, part, half, arm.set(reach, 0, 0).applyQuaternion(quaternion));
  meetWalls(world, position, part, half, arm.negate());
}

/** A point of it, at `from` its middle, is a ball of r m that bounces off the map's boxes. */
function meetWalls(world: World, position: Vector3, { v, w }: FallenPart, r: number, from: Vector3): void {
  const depth = world.sphere(position.x + from.x, position.y + from.y, position.z + from.z, r, normal);
  if (depth <= 0) return;
  if (normal.y > 0.5 && from.lengthSq() > 0) return; // what lies down may dip an end into the ground
  position.addScaledVector(normal, depth);
  const into = v.dot(normal);
  if (into < 0) v.addScaledVector(normal, -BOUNCES * into);
  axis.crossVectors(from, normal); // about which that point turns out of the box
  const turnsIn = w.dot(axis);
  if (turnsIn < 0) w.addScaledVector(axis, (-BOUNCES * turnsIn) / axis.lengthSq());
}

function layDown(q: Quaternion, h: number): void {
  angles.setFromQuaternion(q, 'YXZ');
  angles.x *= Math.exp(-LIES_DOWN * h);
  angles.z *= Math.exp(-LIES_DOWN * h);
  q.setFromEuler(angles);
}

/** Through the air. */
export function fly(position: Vector3, q: Quaternion, part: FallenPart, h: number): void {
  part.v.y -= pull() * h;
  drift(position, q, part, h);
}

/** Without weight. */
export function drift(position: Vector3, q: Quaternion, { v, w }: FallenPart, h: number): void {
  position.addScaledVector(v, h);
  const spin = w.length();
  if (spin > 0.001)
    q.premultiply(turn.setFromAxisAngle(axis.copy(w).divideScalar(spin), spin * h)).normalize();
}

/** The normal of its own `face` turns by that share of the way to `up` or down, whichever is nearer. */
export function layOnFace(
  q: Quaternion,
  face: Readonly<Vector3>,
  share: number,
  up: Readonly<Vector3> = UP,
): void {
  normal.copy(face).applyQuaternion(q);
  axis
    .copy(up)
    .multiplyScalar(normal.dot(up) < 0 ? -1 : 1)
    .cross(normal)
    .negate();
  const off = Math.asin(Math.min(1, axis.length()));
  if (off > 1e-3) q.premultiply(turn.setFromAxisAngle(axis.normalize(), off * share));
}
