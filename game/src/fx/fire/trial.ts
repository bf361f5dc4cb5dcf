// trial.ts: a game in which things burn, without a page: for tests and benches.

import { testHub } from '../../body/human/test-hub';
import type { TrialBox } from '../../body/ragdoll/trial';
import type { Game } from '../../game';
import { FireFX } from './fire-fx';

export function fireHub(boxes: readonly TrialBox[] = []): Game {
  const game = testHub(boxes);
  game.fire = new FireFX(game);
  return game;
}

/** Lets the fire burn while people stand as they are. */
export function burn({ fire, creatures }: Game, seconds: number, fps = 60): void {
  for (let n = Math.round(seconds * fps); n > 0; n--) fire.update(1 / fps, creatures);
}
