// off-roof.ts: how somebody who has got up on a car's roof comes down again: over its bonnet, its boot or its side, wherever
// the ground is near enough. A bus is too high.

import type { Vector3 } from 'three';
import type { FloorPoint } from '../../world/course';
import type { Human } from '../human/human';
import { hopsLead } from './edges';
import { inCar, outOfCar } from './obstacles';

const BESIDE = 0.9; // m from its body
const WAYS = [
  [0, 1],
  [0, -1],
  [1, 0],
  [-1, 0],
] as const; // to its left, and ahead

/** Writes the place beside the car to `out`; false where he stands on none, or can't get down. */
export function wayOffRoof({ game, world }: Human, pos: Vector3, out: Vector3): boolean {
  const car = game.cars.find((each) => each.group.visible && isOver(each.pos, each.reach, pos));
  if (!car || !inCar(game, pos.x, pos.z, 0)) return false;
  const { len, wid } = car.spec;
  for (const [left, ahead] of WAYS) {
    outOfCar(car, left * (wid / 2 + BESIDE), ahead * (len / 2 + BESIDE), out).add(car.pos);
    if (world.blocked(out.x, out.z, 0.4) || inCar(game, out.x, out.z, 0.2)) continue;
    if (hopsLead(world, pos, out.x, out.z)) return true;
  }
  return false;
}

const isOver = ({ x, z }: FloorPoint, reach: number, pos: FloorPoint): boolean =>
  (pos.x - x) ** 2 + (pos.z - z) ** 2 < reach * reach;
