// clock.ts: decides whether play runs, and how fast the world's time goes. The player always keeps real time.

import { newBallisticsFrame } from '../body/health/ballistics';
import type { Input } from '../core/input';
import { clamp, clamp01, smooth } from '../core/maths';
import { S } from '../core/settings';
import { OWN_PICTURE, viewOf } from '../core/whose-view';
import type { Game } from '../game';
import { shiftDown } from '../player/keys';
import type { FrameState } from './frame-state';
import { showFreeze } from './overlays';
import { flags } from './page';

const SLOW_STEPS = [0.05, 0.1, 0.15, 0.2, 0.25, 0.33, 0.5, 0.66, 0.75, 0.9]; // x
const FREEZE_TIME = 0.5; // s until the world stands
const WHEEL_SLOW = 0.25; // x, while the weapon wheel is open
const HIT_STOP = 0.12; // x, for a moment after a heavy blow

export function resolveTime(game: Game, f: FrameState): void {
  newBallisticsFrame();
  f.menuOn = game.mainMenu?.active ?? false;
  if (f.menuOn) game.mainMenu?.update(f.dt);
  f.running = isRunning(game, f.menuOn);
  game.live = f.running || f.menuOn;
  if (f.running && !game.debugMenu?.open) readTimeKeys(game);
  easeFreeze(game, f.dt);
  f.simDt = f.dt * worldSpeed(game, f.dt);
  if (!game.live || S.sim.paused || game.xrayPanel.big) f.simDt = 0;
  game.simTime += f.simDt;
}

/** Menus over the picture that leave the pointer free don't halt the game; losing the pointer does. */
function isRunning({ input, debugMenu, carMods, xrayPanel, touch }: Game, menuOn: boolean): boolean {
  if (menuOn || xrayPanel.big || touch?.upright) return false;
  return flags.test !== '' || input.locked || Boolean(debugMenu?.open || carMods?.picking);
}

function readTimeKeys(game: Game): void {
  const { input, audio, freeze } = game;
  if (!viewOf(game, OWN_PICTURE)) readSlowMotion(input);
  if (!input.justPressed('KeyP')) return;
  freeze.on = !freeze.on;
  audio.timeStop(freeze.on);
}

function readSlowMotion(input: Input): void {
  const { sim } = S;
  if (shiftDown(input) && input.justPressed('KeyM')) sim.slowMo = !sim.slowMo;
  if (!sim.slowMo) return;
  if (input.justPressed('Period')) sim.slowScale = slowStep(sim.slowScale, 1);
  else if (input.justPressed('Comma')) sim.slowScale = slowStep(sim.slowScale, -1);
}

/** The next scale up or down; a value between two steps counts as the upper one. */
export function slowStep(scale: number, way: 1 | -1): number {
  const at = SLOW_STEPS.findIndex((s) => s >= scale - 1e-6);
  const from = at < 0 ? SLOW_STEPS.length : at;
  return SLOW_STEPS[clamp(from + way, 0, SLOW_STEPS.length - 1)];
}

/** On real time, also while play is halted. */
function easeFreeze({ freeze }: Game, dt: number): void {
  freeze.k = clamp01(freeze.k + (freeze.on ? dt : -dt) / FREEZE_TIME);
  if (freeze.k === freeze.shown) return;
  freeze.shown = freeze.k;
  showFreeze(smooth(freeze.k));
}

/** x of real time. Whether the weapon wheel is open is known from the last frame: its key is read later. */
function worldSpeed(game: Game, dt: number): number {
  const { timeScale, slowMo, slowScale } = S.sim;
  let speed = timeScale * (slowMo ? slowScale : 1) * (1 - smooth(game.freeze.k));
  if (game.wheel.open) speed *= WHEEL_SLOW;
  speed *= (game.drone?.timeWarp ?? 1) * (game.sniper?.timeWarp ?? 1);
  const { melee } = game;
  if (melee && melee.hitStop > 0) {
    speed *= HIT_STOP;
    melee.hitStop -= dt;
  }
  return speed;
}
