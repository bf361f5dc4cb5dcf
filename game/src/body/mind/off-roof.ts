// off-roof.ts: how somebody who has got up on a car's roof comes down again: over its bonnet, its boot or its side, wherever
// the ground is near enough. A bus is too high.

import { Vector3 } from 'three';
import { flat } from '../../core/maths';
import { STEP } from '../../world/floor';
import type { Animal } from '../animal/animal';
import type { Human } from '../human/human';
import { hopsLead } from './edges';
import { covers, inCar, KNEES, outOfCar } from './obstacles';

const BESIDE = 0.9; // m from its body
const WAYS = [
  [0, 1],
  [0, -1],
  [1, 0],
  [-1, 0],
] as const; // to its left, and ahead

/** Whether a car alone carries who stands there, or has `margin` m ago: not one below a bridge, or beside a stair. */
export const isOnCar = ({ game, world }: Human | Animal, pos: Vector3, margin = 0): boolean =>
  inCar(game, pos.x, pos.z, margin) && pos.y > world.groundAt(pos.x, pos.z, pos.y + STEP) + KNEES;

const beside = new Vector3();

/**
 * Writes the place beside the car to `out`, the farthest from a threat. False where nobody stands on a car, or it is too high.
 * `deep`: m that they jump.
 */
export function wayOffRoof(c: Human | Animal, pos: Vector3, out: Vector3, deep?: number): boolean {
  if (!isOnCar(c, pos)) return false;
  const { brain, game, world } = c;
  const { knowsThreat, threat } = brain;
  const car = game.cars.find((each) => each.group.visible && covers(each, pos.x, pos.z, 0));
  if (!car) return false;
  const { len, wid } = car.spec;
  let farthest = 0; // m
  for (const [left, ahead] of WAYS) {
    outOfCar(car, left * (wid / 2 + BESIDE), ahead * (len / 2 + BESIDE), beside);
    const { x, z } = beside.add(car.pos);
    const far = knowsThreat ? flat(x - threat.x, z - threat.z) : 1;
    if (far <= farthest || world.blocked(x, z, 0.4) || inCar(game, x, z, 0.2)) continue;
    if (!hopsLead(world, pos, x, z, deep)) continue;
    farthest = far;
    out.copy(beside);
  }
  return farthest > 0;
}
