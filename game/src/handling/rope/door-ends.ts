// door-ends.ts: a car pulls at a door by a rope, as hard as the rope bears: the door opens, then its hinges give.

import { Vector3 } from 'three';
import { TEAR } from '../../doors/pull';
import type { DoorPiece } from '../../doors/records';
import type { Game } from '../../game';
import { carOf, endSpeed, leafOf, type RopeEnd } from './ends';
import { F_ROPE } from './holds';

const GIVES = 0.5; // m that a sudden pull draws the rope out; then it stops the car
const DRAWN_BACK = 3; // m/s, at most
const LEAD = 0.1; // s that a leaf lags behind what pulls it

const speed = new Vector3();
const carSpeed = new Vector3();
const way = new Vector3(); // from the door to the car
const lp = new Vector3();
const target = new Vector3();

/** The one that an end is nailed to. */
export function doorOf(end: RopeEnd): DoorPiece | null {
  const leaf = end.k === 'mover' ? leafOf(end.m) : null;
  return leaf?.fixed ? null : leaf;
}

/** For h seconds. The rope is `excess` m too short for the way from `hand`, on the door, to `hook`, on the car. */
export function pullDoor(
  { doors }: Game,
  doorEnd: RopeEnd,
  hand: Vector3,
  carEnd: RopeEnd,
  hook: Vector3,
  excess: number,
  h: number,
): void {
  const door = doorOf(doorEnd);
  const car = carOf(carEnd);
  if (!door || !car) return;
  way.subVectors(hook, hand).normalize();
  lp.copy(hand).applyMatrix4(door.inv);
  if (door.free) {
    target.copy(hand).addScaledVector(way, excess).addScaledVector(endSpeed(carEnd, carSpeed), LEAD);
    doors?.pull(door, lp, target, h, 0); // no weight for a car
    return;
  }
  const inv = car.ropeInv(hook.x, hook.z, way.x, way.z);
  if (inv <= 0) return;
  const parting = endSpeed(carEnd, carSpeed).sub(endSpeed(doorEnd, speed)).dot(way);
  const stop = excess > GIVES ? Math.max(0, parting) / inv : 0;
  const j = Math.min((parting + Math.min(DRAWN_BACK, (0.2 * excess) / h)) / inv, F_ROPE * h + stop); // N s
  if (j <= 0) return;
  car.ropePull(hook.x, hook.y, hook.z, -way.x * j, -way.y * j, -way.z * j);
  const force = Math.min(F_ROPE, j / h);
  doors?.pull(door, lp, target.copy(hand).addScaledVector(way, force / TEAR), h, F_ROPE);
}
