// nearest-copy.ts: there is one car, one laptop and one tablet, but each seems to stand in every period: they keep to the
// copy that is nearest to the player, and change it far out in the fog.

import { Vector3 } from 'three';
import { rootOf } from '../body/creature/points';
import type { Car } from '../cars/car';
import { shift } from '../cars/driving/place';
import { toCopy } from '../core/repeating';
import type { Game } from '../game';
import { PERIOD } from '../world/maps/backrooms/hash';
import { bring, isAboard } from './along';
import type { MazeItems } from './items';

const by = new Vector3();
const at = new Vector3();

/** True when a car has gone to another copy. */
export function followPlayer(game: Game, items: MazeItems): boolean {
  let moved = false;
  for (const car of game.cars) {
    if (!isHeldUp(game, car) && carFollows(game, car)) moved = true;
  }
  items.follow(game.player.position);
  return moved;
}

/** One that rolls over waits until it lies still, unless the player has to go along with it. */
const isHeldUp = ({ player }: Game, car: Car): boolean =>
  car.hoist !== null || (car.tumble !== null && !car.tumble.sleep && car !== player.vehicle);

/** A car that is tied to somebody stays with them. */
function carFollows(game: Game, car: Car): boolean {
  const { x, z } = tiedTo(game, car) ?? game.player.position;
  by.set(toCopy(car.pos.x, x, PERIOD), 0, toCopy(car.pos.z, z, PERIOD));
  if (by.x === 0 && by.z === 0) return false;
  for (const { c } of car.riders) bring(game, c, by);
  for (const c of car.aboard) bring(game, c, by);
  shift(car, by);
  return true;
}

function tiedTo({ ropes, cars }: Game, car: Car): Vector3 | null {
  for (const { a, b } of ropes.list) {
    for (const [end, other] of [
      [a, b],
      [b, a],
    ]) {
      const here = end.k === 'mover' && end.m.owner === car;
      if (here && other.k === 'body' && !isAboard(cars, other.c)) return rootOf(other.c, at);
    }
  }
  return null;
}
