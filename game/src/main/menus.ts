// menus.ts: builds the menus, gives them what they need of the game, and decides which of them comes first.

import { touchOn } from '../core/prefs';
import { S } from '../core/settings';
import { VERSION } from '../core/version';
import { drawingCamera } from '../core/whose-view';
import type { Game } from '../game';
import { DailyFx } from '../modifiers/daily/daily-fx';
import { FunFx } from '../modifiers/fun-fx';
import { MyTurn } from '../modifiers/my-turn';
import { PlayerTarget } from '../scenarios/player-target';
import type { VrmPanel } from '../ui/avatars/panel';
import { Changelog } from '../ui/changelog';
import { Gate } from '../ui/consent/gate';
import { CustomPanel } from '../ui/custom-gear/custom-panel';
import { DebugMenu } from '../ui/debug-menu/debug-menu';
import { HpPanel } from '../ui/hp-panel';
import { DailyPanel } from '../ui/main-menu/daily-panel';
import { MainMenu } from '../ui/main-menu/main-menu';
import { menuLayers } from '../ui/main-menu/stage';
import { modPages } from '../ui/pause-menu/mod-pages';
import { PauseMenu } from '../ui/pause-menu/pause-menu';
import { SettingsPanel } from '../ui/settings/settings-panel';
import { Terminal } from '../ui/terminal/terminal';
import { goFullscreen } from '../ui/touch/screen';
import { openShelf } from './custom-maps';
import { debugTabs } from './debug-tabs/tabs';
import { syncOverlay } from './overlays';
import { flags, openPage } from './page';
import { pauseMaps, pauseTabs } from './pause-content';
import { applyPreferences } from './systems';
import { teleport } from './transitions';

const SIGNED = 'quv.signed'; // in the store of the browser's tab
const SHEET_BURNS = 2.6; // s
const PANEL_BURNS = 1.3; // s

export function buildMenus(game: Game): void {
  let settingsClosed = () => {};
  game.settingsPanel = new SettingsPanel(
    game,
    () => applyPreferences(game),
    () => settingsClosed(),
  );
  game.changelog = new Changelog(VERSION);
  menuLayers(game);
  game.mainMenu = new MainMenu(game, {
    version: VERSION,
    onStartGesture: () => takePointer(game),
    onStart: () => startPlay(game),
    openSettings(onClose) {
      settingsClosed = onClose;
      game.settingsPanel.show();
    },
    burnSettings(hit) {
      game.audio.paperBurn(PANEL_BURNS);
      game.settingsPanel.burnAway(hit);
    },
    onVersion: () => game.changelog.open(),
  });
  game.debugMenu = new DebugMenu(() => debugTabs(game));
  openShelf(game);
  const custom = new CustomPanel(game.renderer);
  game.pauseMenu = new PauseMenu(
    () => pauseTabs(game, custom),
    pauseMaps(game, () => leaveForMenu(game)),
    () => {
      game.input.requestLock(); // refused after Escape: then the next click or key asks again
      syncOverlay(game);
    },
  );
  custom.extras = modPages(game.pauseMenu);
  Object.assign(custom.vrm, {
    lib: game.vrmLib ?? null,
    pick: game.pickVRM,
    spawn(id) {
      game.pauseMenu.resume();
      game.spawner.activateVrm(id);
    },
  } satisfies Pick<VrmPanel, 'lib' | 'pick' | 'spawn'>);
  game.terminal = new Terminal(game, {
    input: game.input,
    getCam: () => drawingCamera(game),
    canOpen: () => game.started && !covered(game),
    onChange: () => syncOverlay(game),
  });
  game.funfx = new FunFx(game, new MyTurn(game, new PlayerTarget(game), new HpPanel(game.hud.el)));
  game.daily = buildDaily(game);
}

function buildDaily(game: Game): DailyFx {
  const { test, net, day } = flags;
  const daily = new DailyFx(game, {
    canApply: () => game.started && !game.mainMenu.active,
    day: test && !net ? day : undefined,
  });
  new DailyPanel(daily, game.mainMenu.page.el);
  daily.onChange(() => {
    if (game.debugMenu?.open) game.debugMenu.rebuild();
  });
  return daily;
}

/** Something lies over the game that takes keys itself. */
const covered = ({ mainMenu, pauseMenu, settingsPanel, xrayPanel }: Game): boolean =>
  mainMenu.active || pauseMenu.open || settingsPanel.open || xrayPanel.big;

/** The title screen stands in the lab; whoever comes from another map or goes to one wants to play. */
export function begin(game: Game): void {
  if (flags.play || game.world.map !== 'lab') {
    game.resetScene();
    return;
  }
  const unsigned = flags.gate !== '0' && (flags.gate === '1' || !signed());
  openMenu(game, !unsigned);
  if (!unsigned) return;
  new Gate({
    version: VERSION,
    onSign: () => sign(game),
    onBurn: () => game.audio.paperBurn(SHEET_BURNS),
    onDone: () => readNotes(game),
  });
}

/** `notes`: those of a new version may open by themselves. */
export function openMenu(game: Game, notes = true): void {
  const { input, freecam, trailer, xray, xrayPanel, creatures, mainMenu, freeze, audio } = game;
  input.noLock = true;
  if (freeze.on) audio.timeStop(false);
  freeze.on = false; // no key would let time run again there
  freecam.stop();
  trailer?.stop();
  game.exitCar();
  game.spawner.deactivate();
  game.wheel.close();
  if (xray.enabled) xray.setEnabled(false, creatures);
  xrayPanel.close();
  mainMenu.open();
  if (notes && flags.gate !== '0') game.changelog.maybeShow();
  syncOverlay(game);
}

function leaveForMenu(game: Game): void {
  if (game.world.map !== 'lab') {
    openPage('');
    return;
  }
  game.input.releaseLockForMenu();
  openMenu(game);
}

function takePointer({ audio, input }: Game): void {
  audio.unlock();
  input.noLock = false;
  input.requestLock();
}

/** The picture is black. */
function startPlay(game: Game): void {
  const { camera } = game;
  camera.fov = S.player.fov;
  camera.updateProjectionMatrix();
  teleport(game, game.SPAWN0, game.SPAWN0.yaw);
  game.resetScene();
  game.started = true;
  syncOverlay(game);
}

// ---- the consent sheet

function sign({ audio }: Game): void {
  audio.unlock();
  if (touchOn()) void goFullscreen();
  try {
    sessionStorage.setItem(SIGNED, '1');
  } catch {
    // no storage: the sheet comes again
  }
}

/** Now that nothing lies over them. Who already starts, or is in the settings, finds them the next time in the menu. */
function readNotes({ changelog, mainMenu }: Game): void {
  if (mainMenu.active && !mainMenu.busy && !mainMenu.panelOpen) changelog.maybeShow();
}

function signed(): boolean {
  try {
    return sessionStorage.getItem(SIGNED) === '1';
  } catch {
    return false;
  }
}
