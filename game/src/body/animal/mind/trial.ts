// trial.ts: animals with minds of their own in a game without a page: for tests and scenes.

import type { Game } from '../../../game';
import { mindHub } from '../../mind/trial';
import type { TrialBox } from '../../ragdoll/trial';
import { Animal, type AnimalKind } from '../animal';
import type { Standing } from '../trial';

/** Between boxes on a plain floor, where nobody else minds what happens to others. */
export function wildHub(boxes: readonly TrialBox[] = []): Game {
  const game = mindHub(boxes);
  game.onHumanHit = () => {};
  return game;
}

export function addWild(
  game: Game,
  kind: AnimalKind,
  { x = 0, z = 0, heading = 0, y = 0 }: Standing = {},
): Animal {
  const a = new Animal(game, game._id++, kind, x, z, heading, y);
  game.creatures.push(a);
  return a;
}

/** One that is hungry at once. */
export function addFierce(game: Game, kind: AnimalKind, at?: Standing): Animal {
  const a = addWild(game, kind, at);
  a.brain.fierce = true;
  a.brain.hunger = 1;
  return a;
}
