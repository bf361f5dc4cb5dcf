// touch.ts: fingers take the place of keys and mouse where the player has no others.

import { touchOn } from '../core/prefs';
import type { Game } from '../game';
import { goFullscreen } from '../ui/touch/screen';
import { TouchControls } from '../ui/touch/touch-controls';
import { syncOverlay } from './overlays';
import { flags } from './page';

export function addTouch(game: Game): void {
  game.touch = new TouchControls(game, game.input);
  game.touch.setEnabled(touchOn());
  if (!touchOn() || !flags.play) return;
  game.input.requestLock(); // straight into play: there is no pointer to wait for
  syncOverlay(game);
  addEventListener('pointerdown', () => void goFullscreen(), { once: true });
}
