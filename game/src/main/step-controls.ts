// step-controls.ts: the keys of play, the player's body, and what else may take the player's hands. All of it runs
// on real time.

import { whoIsNear } from '../body/creature/whereabouts';
import { clamp } from '../core/maths';
import { S } from '../core/settings';
import { type View, viewOf } from '../core/whose-view';
import type { Game } from '../game';
import { shiftDown } from '../player/keys';
import { DRAG_MODES, HOTKEY_CATS } from '../weapons/tools';
import type { Part } from './frame-parts';
import type { FrameState } from './frame-state';
import { syncOverlay } from './overlays';
import { DRIVING } from './step-driving';

export const CONTROLS: readonly Part[] = [
  switchChip,
  playKeys,
  movePlayer,
  pictureKeys,
  ...DRIVING,
  spawnTool,
  flyDrone,
  decideFree,
];

const CHIP_WAITS_FOR: readonly View[] = ['drone', 'sniper', 'freecam', 'trailer'];
const FLYING: readonly View[] = [...CHIP_WAITS_FOR, 'chip'];

const HOLD_X = 0.4; // s until the x-ray key opens the big panel
const DOUBLE_TAP = 300; // ms
const ZOOM_RATE = 1.5; // 1/s
const MOST_ZOOM = 30; // x

// ---- keys of play

/** On the maze's carpet there is neither a tool nor another camera. */
const comesTo = ({ backrooms }: Game): boolean => backrooms?.intro.lies ?? false;

function switchChip(game: Game, f: FrameState): void {
  const { player, spawner, chip } = game;
  f.down = game.playerDown || comesTo(game);
  const seated = player.vehicle || player.crane;
  const elsewhere = viewOf(game, CHIP_WAITS_FOR) || spawner?.active;
  chip?.update(f.dt, game.input, f.running, !(f.down || seated || elsewhere));
  f.chipView = chip?.viewing ?? false;
}

export function playKeys(game: Game, f: FrameState): void {
  f.craning = game.player.crane !== null;
  f.wheelOpen = false;
  const { input, trailer, freecam, wheel } = game;
  if (!f.running) {
    wheel.close(); // it would shine through the pause menu
    return;
  }
  if (trailer?.armed && !freecam.on && !comesTo(game) && input.justPressed('KeyK')) trailer.toggle();
  if (!f.down && input.justPressed('Quote')) game.quickFreeCam();
  f.flying = isFlying(game, f);
  if (f.flying || f.craning) {
    wheel.close(); // nobody would ask it again: it would lie over the other view, and slow the world down
  } else {
    f.wheelOpen = wheel.update(f.dt, input);
    chooseTool(game);
  }
  if (input.justPressed('KeyT')) game.hud.toggleKeys();
  readXRayKey(game, f);
}

function isFlying(game: Game, f: FrameState): boolean {
  return f.down || viewOf(game, FLYING) !== null;
}

function chooseTool(game: Game): void {
  const { input, drag, wheel } = game;
  if (input.pressed.size === 0) return;
  if (shiftDown(input) && game.tool === 'drag') {
    const mode = DRAG_MODES.find((_, i) => input.justPressed(`Digit${i + 1}`));
    if (mode) {
      drag.mode = mode;
      return;
    }
  }
  for (let i = 0; i < HOTKEY_CATS.length; i++) {
    if (input.justPressed(DIGITS[i])) wheel.hotkey(HOTKEY_CATS[i]);
  }
}

const DIGITS = HOTKEY_CATS.map((_, i) => `Digit${i + 1}`);

/** A tap switches the x-ray view, a hold opens the big panel. */
function readXRayKey(game: Game, f: FrameState): void {
  const { input, xray, xrayPanel, creatures } = game;
  if (!f.flying && input.justPressed('KeyX')) f.xHold = 0;
  if (f.xHold < 0) return;
  if (f.flying) {
    f.xHold = -1;
  } else if (!input.down('KeyX')) {
    f.xHold = -1;
    xray.setEnabled(!xray.enabled, creatures);
  } else {
    f.xHold += f.dt;
    if (f.xHold <= HOLD_X) return;
    f.xHold = -1;
    if (!xray.enabled) xray.setEnabled(true, creatures);
    if (!xrayPanel.openBig(game)) return;
    input.releaseLockForMenu();
    syncOverlay(game);
  }
}

function movePlayer({ player, input, creatures }: Game, f: FrameState): void {
  if (f.running && !f.flying)
    player.update(f.dt, input, whoIsNear(creatures, player.position, S.debug.playerSize));
  else if (!f.menuOn) player.syncCamera(0); // a halted picture still shows what the player sees
}

// ---- the picture

export function pictureKeys(game: Game, f: FrameState): void {
  if (f.running) {
    zoom(game, f.dt);
    if (game.input.justPressed('KeyU')) S.debug.hideUI = !S.debug.hideUI;
  }
  if (f.uiHidden === S.debug.hideUI) return;
  f.uiHidden = S.debug.hideUI;
  syncOverlay(game);
}

const ZOOM_KEYS = ['Equal', 'NumpadAdd', 'Minus', 'NumpadSubtract'];
const SET_BACK = -1; // instead of the time of a tap, until the second one is let go: it must not zoom again

/** Of the world alone, for everybody and on top of any scope. Two taps set it back. */
function zoom({ player, input }: Game, dt: number): void {
  const zoomsIn = input.down('Equal') || input.down('NumpadAdd');
  const zoomsOut = input.down('Minus') || input.down('NumpadSubtract');
  const way = Number(zoomsIn) - Number(zoomsOut);
  if (!way && player._zoomTap === SET_BACK) player._zoomTap = 0;
  if (way && player._zoomTap !== SET_BACK) {
    player.zoom = clamp(player.zoom * Math.exp(way * dt * ZOOM_RATE), 1, MOST_ZOOM);
  }
  if (!ZOOM_KEYS.some((key) => input.justPressed(key))) return;
  const now = performance.now();
  const again = player._zoomTap > 0 && now - player._zoomTap < DOUBLE_TAP;
  if (again) player.zoom = 1;
  player._zoomTap = again ? SET_BACK : now;
}

// ---- what else may take the hands

function spawnTool(game: Game, f: FrameState): void {
  f.flying = isFlying(game, f);
  const can = f.running && !f.wheelOpen && !f.flying && !f.craning;
  f.spawning = can && (game.spawner?.update(f.dt, game.input, game.camera) ?? false);
  if (f.flying) game.spawner?.rest();
}

function flyDrone(game: Game, f: FrameState): void {
  f.droneEat = false;
  if (!f.running) return;
  const hands = !f.flying && (!f.driving || f.fpDrive) && !f.craning && !f.wheelOpen && !f.spawning;
  const active = hands && !game.safeZone && game.tool === 'drone';
  f.droneEat = game.drone.update(f.dt, game.input, game.camera, active, f.simDt);
  if (game.drone.timeWarp === 0) f.simDt = 0; // at once: nobody moves on after the strike
}

function decideFree({ player, safeZone }: Game, f: FrameState): void {
  const seated = (f.driving && !f.fpDrive) || f.craning || player.onLadder !== null;
  const elsewhere = f.wheelOpen || f.spawning || f.droneEat || f.flying;
  f.free = f.running && !seated && !elsewhere && !safeZone;
}
