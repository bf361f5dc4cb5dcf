// trial.ts: people with minds of their own in a game without a page: for tests, benches and scenes.

import { PerspectiveCamera } from 'three';
import { S } from '../../core/settings';
import { Factions } from '../../factions/factions';
import { FireFX } from '../../fx/fire/fire-fx';
import type { Game } from '../../game';
import { Player } from '../../player/player';
import { Nav } from '../../world/nav';
import { World } from '../../world/world';
import { play, trialGame } from '../creature/trial';
import { newBallisticsFrame } from '../health/posed-skin';
import { Human } from '../human/human';
import { labHub, type Placed, testHub } from '../human/test-hub';
import type { TrialBox } from '../ragdoll/trial';
import { Brain } from './brain';

/** A game with a player and all that minds ask about: between boxes on a plain floor, in another world, or in the lab. */
export function mindHub(place?: readonly TrialBox[] | World): Game {
  const game = place instanceof World ? trialGame(place) : place ? testHub(place) : labHub();
  const player = new Player(new PerspectiveCamera(S.player.fov, 16 / 9, 0.03, 200), game.world);
  player.syncCamera(0);
  game.player = player;
  game.camera = player.camera;
  game.nav = new Nav(game.world);
  game.factions = new Factions(game);
  game.fire = new FireFX(game);
  return game;
}

export interface Minded {
  h: Human;
  b: Brain;
}

/** Somebody who does as it likes. */
export function addMind(game: Game, at: Placed = {}): Minded {
  const { x = 0, z = 0, heading = 0, y = 0, outfit = null } = at;
  const h = new Human(game, game._id++, x, z, heading, y, outfit);
  const b = new Brain(h);
  h.brain = b;
  game.creatures.push(h);
  return { h, b };
}

/** Runs the game in frames; `each` sees every frame's end. */
export function live(game: Game, seconds: number, each?: (time: number) => void): void {
  play(game, seconds, (time) => {
    game.nav.frame();
    newBallisticsFrame();
    each?.(time);
  });
}

/** Puts the player there, looking at the point. */
export function standPlayer({ player }: Game, x: number, z: number, at: { x: number; z: number }): void {
  player.placeAt({ x, y: 0, z });
  player.yaw = Math.atan2(x - at.x, z - at.z);
  player.syncCamera(0);
}
