// overlays.ts: which layers lie over the picture now. `syncOverlay` runs after everything that may change that.

import { S } from '../core/settings';
import type { Game } from '../game';
import { overlay } from '../ui/elements';
import { flags } from './page';

export function syncOverlay(game: Game): void {
  const { hud, freecam, interact, debugMenu, carMods, xrayPanel, damageFeed, spawner } = game;
  const inMenu = game.mainMenu?.active ?? false;
  const bare = S.debug.hideUI || freecam.on; // nothing but the picture
  const noHud = inMenu || bare || xrayPanel.big;
  const waits = waitsForPlayer(game);
  hud.showResume(waits);
  if (waits) game.input.armed = true; // any key goes on, as that line says
  show(hud.el, !noHud);
  show(damageFeed.el, !noHud && S.fx.damageFeed);
  freecam.showHint(freecam.on && !inMenu && !S.debug.hideUI);
  interact.showPrompt(!bare);
  for (const el of [carMods?.el, carMods?.pk, xrayPanel.el, spawner?.panel.el]) {
    if (el) el.style.visibility = bare ? 'hidden' : '';
  }
  debugMenu?.setPassive(debugMenu.open && game.input.locked);
}

/** Play has begun, and nothing but a click or a key is missing to go on. */
function waitsForPlayer(game: Game): boolean {
  const { input, mainMenu, debugMenu, pauseMenu, carMods, xrayPanel, terminal } = game;
  if (flags.test || !game.started || input.locked || mainMenu?.active) return false;
  return !(debugMenu?.open || pauseMenu?.open || carMods?.picking || xrayPanel.big || terminal?.open);
}

function show(el: HTMLElement, on: boolean): void {
  el.style.display = on ? '' : 'none';
}

let rim: HTMLElement | null = null;

/** A warm light at the edge of the picture while time stands still: k 0..1. */
export function showFreeze(k: number): void {
  if (typeof document === 'undefined') return;
  rim ??= overlay(
    '',
    'inset:0;z-index:8;mix-blend-mode:screen;background:radial-gradient(ellipse at center,transparent 52%,' +
      'rgba(255,138,40,0.16) 78%,rgba(255,120,20,0.5))',
  );
  rim.style.display = k > 0 ? 'block' : 'none';
  rim.style.opacity = k.toFixed(3);
}
