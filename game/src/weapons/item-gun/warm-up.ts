// warm-up.ts: makes ready what the item launcher is drawn with, before it is first taken up.

import type { Game } from '../../game';
import { readyInHand } from '../ready-in-hand';

export function* warmUpItemGun(game: Game): Generator<Promise<void>> {
  yield readyInHand(game, game.itemGun.view.samples());
}
