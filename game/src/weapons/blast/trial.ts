// trial.ts: explosions among people in a game without a page, for tests, benches and scenes.

import { live } from '../../body/mind/trial';
import type { TrialBox } from '../../body/ragdoll/trial';
import type { Game } from '../../game';
import { rangeHub } from '../trial';
import { explode } from './explosion';

export function blastHub(boxes: readonly TrialBox[] = []): Game {
  const game = rangeHub(boxes);
  game.explode = (pos, opts) => explode(game, pos, opts);
  game.onGunshot = (pos, loud = 1) => {
    for (const c of game.creatures) c.brain?.onHeard(pos, pos.distanceTo(c.mesh.position), loud);
  };
  return game;
}

/** Plays on. What was put off is done in the frames that follow, a job each. */
export function watch(game: Game, seconds: number, each?: (time: number) => void): void {
  live(game, seconds, (time) => {
    game.later.shift()?.();
    game.fire.update(1 / 60, game.creatures);
    each?.(time);
  });
}
