// wrap.ts: whoever crosses the border of the period is put back by one, with everybody around them. Nobody sees it: both
// places look the same. Blood and bullet holes stay behind.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Game } from '../game';
import { PERIOD } from '../world/maps/backrooms/hash';
import { bring, isAboard } from './along';

const BORDER = PERIOD / 2; // m
const AROUND = 30; // m, along x and along z: the fog hides the rest

const by = new Vector3();

/** True when the player has crossed it. */
export function wrap(game: Game): boolean {
  const { player, ropes } = game;
  const { position: p } = player;
  by.set(back(p.x), 0, back(p.z));
  if (by.x === 0 && by.z === 0) return false;
  for (const c of whoComes(game, p)) bring(game, c, by);
  p.add(by);
  player._prevHead = null;
  ropes.tip.add(by);
  player.syncCamera(0);
  return true;
}

const back = (v: number): number => (v > BORDER ? -PERIOD : v < -BORDER ? PERIOD : 0);

/** Those near the player, and who is tied to them. People in a car go with it. */
function whoComes({ creatures, cars, ropes }: Game, p: Readonly<Vector3>): Set<Creature> {
  const near = ({ rag, def }: Creature) =>
    Math.abs(rag.x[3 * def.ROOT] - p.x) <= AROUND && Math.abs(rag.x[3 * def.ROOT + 2] - p.z) <= AROUND;
  const coming = new Set(creatures.filter((c) => near(c) && !isAboard(cars, c)));
  for (let before = -1; before !== coming.size; ) {
    before = coming.size;
    for (const { a, b } of ropes.list) {
      if (a.k !== 'body' || b.k !== 'body' || coming.has(a.c) === coming.has(b.c)) continue;
      for (const { c } of [a, b]) if (!isAboard(cars, c)) coming.add(c);
    }
  }
  return coming;
}
