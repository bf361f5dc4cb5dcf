// test-hub.ts: people in a game of their own, without a page: for tests, benches and scenes.

import type { Game } from '../../game';
import { World } from '../../world/world';
import { play, trialGame } from '../creature/trial';
import { type TrialBox, trialWorld } from '../ragdoll/trial';
import { Human } from './human';
import type { Outfit } from './outfit';
import { PlainMind } from './plain-mind';

export { play };

/** A game with creatures, silent sound and blood, in a world of boxes on a plain floor. */
export const testHub = (boxes: readonly TrialBox[] = []): Game => trialGame(trialWorld(boxes));

/** The same in the lab. */
export const labHub = (): Game => trialGame(new World(null));

export interface Placed {
  x?: number;
  z?: number;
  heading?: number;
  y?: number; // m, ground under the feet
  outfit?: Outfit;
}

/** Somebody who stands there and does what `order`, called each frame, makes them want. */
export function addPerson(game: Game, at: Placed = {}, order: PlainMind['order'] = null): Human {
  const { x = 0, z = 0, heading = 0, y = 0, outfit = null } = at;
  const h = new Human(game, game._id++, x, z, heading, y, outfit);
  const mind = new PlainMind(h);
  mind.order = order;
  h.brain = mind;
  game.creatures.push(h);
  return h;
}
