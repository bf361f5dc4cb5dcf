// nearest-copy.ts: there is one car, one laptop and one tablet, but each seems to stand in every period: they keep to the
// copy that is nearest to the player, and change it far out in the fog.

import { Vector3 } from 'three';
import { rootOf } from '../body/creature/points';
import type { Car } from '../cars/car';
import { shift } from '../cars/driving/place';
import { toCopy } from '../core/repeating';
import type { Game } from '../game';
import { bringRopes } from '../handling/rope/carried';
import { PERIOD } from '../world/maps/backrooms/hash';
import { bring, isAboard } from './along';
import type { MazeItems } from './items';

const by = new Vector3();
const at = new Vector3();

export function followPlayer(game: Game, items: MazeItems): void {
  for (const car of game.cars) {
    if (!car.tumble && !car.hoist) carFollows(game, car);
  }
  items.follow(game.player.position);
}

/** A car that is tied to somebody stays with them. */
function carFollows(game: Game, car: Car): void {
  const { x, z } = tiedTo(game, car) ?? game.player.position;
  by.set(toCopy(car.pos.x, x, PERIOD), 0, toCopy(car.pos.z, z, PERIOD));
  if (by.x === 0 && by.z === 0) return;
  for (const { c } of car.riders) bring(game, c, by);
  for (const c of car.aboard) bring(game, c, by);
  shift(car, by);
  bringRopes(game.ropes.list, PERIOD);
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
