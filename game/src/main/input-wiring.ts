// input-wiring.ts: what Escape, Tab, the debug sequence and the pointer's coming and going do to menus.

import type { UnlockReason } from '../core/input';
import type { Game } from '../game';
import { syncOverlay } from './overlays';
import { flags } from './page';

export function wireInput(game: Game): void {
  const { input } = game;
  game.started = flags.test !== '' || flags.play;
  input
    .on('lock', () => {
      game.started = true;
      if (game.pauseMenu?.open) game.pauseMenu.hide();
      syncOverlay(game);
    })
    .on('unlock', (reason) => onUnlock(game, reason))
    .on('escape', () => onEscape(game))
    .on('tab', () => onTab(game))
    .on('secret', () => onSecret(game));
  game.xrayPanel.onCloseBig = () => {
    input.requestLock();
    syncOverlay(game);
  };
}

/** True where the pause menu may open: in play, and not in the maze, which has no way out but its own. */
function canPause({ started, debugMenu, mainMenu, world }: Game): boolean {
  return started && !flags.test && !debugMenu?.open && !mainMenu?.active && world.map !== 'backrooms';
}

function onUnlock(game: Game, reason: UnlockReason): void {
  if (reason === 'esc' && canPause(game)) pause(game);
  syncOverlay(game);
}

function onEscape(game: Game): void {
  const { input, pauseMenu, xrayPanel, carMods, settingsPanel } = game;
  if (pauseMenu?.open) pauseMenu.resume();
  else if (xrayPanel.big) xrayPanel.closeBig();
  else if (input.virtual && input.locked && canPause(game))
    input.virtualEscape(); // no browser does it there
  else if (!carMods?.picking && canPause(game) && !input.locked && !settingsPanel?.open) {
    pause(game);
    syncOverlay(game);
  }
}

/** No key may take the pointer from behind the menu. */
function pause({ input, pauseMenu }: Game): void {
  input.armed = false;
  pauseMenu?.show();
}

/** Between using the debug menu and playing through it. */
function onTab({ input, debugMenu }: Game): void {
  if (!debugMenu?.open) return;
  if (input.locked) input.releaseLockForMenu();
  else input.requestLock();
}

function onSecret(game: Game): void {
  const { debugMenu, trailer, input, pauseMenu } = game;
  if (pauseMenu?.open) pauseMenu.hide(); // the game goes on below the debug menu
  debugMenu?.toggle();
  if (trailer) trailer.armed = true;
  if (!debugMenu?.open) input.requestLock();
  syncOverlay(game);
}
