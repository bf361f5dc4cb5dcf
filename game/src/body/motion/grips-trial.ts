// grips-trial.ts: hands that hold on, for tests and scenes that run without the main loop.

import type { Game } from '../../game';
import { H } from '../ragdoll/trial';
import { Grips } from './grips';

/** For everybody in the game so far. Call `update` after each frame. */
export function addGrips(game: Game): Grips {
  const grips = new Grips(game);
  game.grips = grips;
  for (const c of game.creatures) {
    const preStep = c.preStep.bind(c);
    c.preStep = () => {
      preStep();
      grips.pre(c, H);
    };
  }
  return grips;
}
