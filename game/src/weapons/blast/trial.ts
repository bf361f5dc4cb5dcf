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

const FRAME = 1 / 60; // s

/** Plays on. What was put off is done before the bodies move, as in the game, on a slow computer: one job a frame. */
export function watch(game: Game, seconds: number, each?: (time: number) => void): void {
  for (let n = 1; n <= Math.round(seconds / FRAME); n++) {
    game.later.shift()?.();
    live(game, FRAME);
    game.fire.update(FRAME, game.creatures);
    each?.(n * FRAME);
  }
}
