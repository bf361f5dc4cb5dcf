// trial.ts: two sides in a game without a page, for tests and scenes.

import { addMind, live, type Minded } from '../body/mind/trial';
import type { TrialBox } from '../body/ragdoll/trial';
import type { Game } from '../game';
import { addSpawning } from '../main/spawn';
import type { Loadout } from '../weapons/carried/record';
import { rangeHub } from '../weapons/trial';
import type { Team } from './factions';

/** Where people hear shots, see who is hit, and flinch. */
export function arena(place: readonly TrialBox[] = []): Game {
  const game = rangeHub(place);
  addSpawning(game);
  return game;
}

export function addFighter(
  game: Game,
  team: Team,
  x: number,
  z: number,
  heading = z > 0 ? Math.PI : 0,
): Minded {
  const minded = addMind(game, { x, z, heading });
  game.factions.assign(minded.h, team);
  return minded;
}

/** n against n in two rows. */
export function addSides(game: Game, n: number, apart: number): void {
  for (let i = 0; i < 2 * n; i++) {
    const red = i < n;
    addFighter(game, red ? 'red' : 'blue', 1.3 * ((i % n) - (n - 1) / 2), (red ? -apart : apart) / 2);
  }
}

export function chooseLoadout({ factions }: Game, load: Loadout): void {
  while (factions.loadout !== load) factions.cycleLoad(1);
}

/** With all that flies about in a fight. */
export function fight(game: Game, seconds: number, each?: (t: number) => void): void {
  live(game, seconds, (t) => {
    game.factions.update(0, false, 1 / 60);
    game.bullets.update(1 / 60, game.camera);
    game.grenades.step(1 / 60);
    each?.(t);
  });
}
