// step.ts: one frame of the game: time, the player's hands, the world, and what follows from both.

import type { Game } from '../game';
import { resolveTime } from './clock';
import { runParts } from './frame-parts';
import type { FrameState } from './frame-state';
import { AFTER } from './step-after';
import { CONTROLS } from './step-controls';
import { CROSSHAIR } from './step-crosshair';
import { TOOLS } from './step-tools';
import { WORLD } from './step-world';
import { lookWhoIsSeen } from './who-is-seen';

const ORDER = [resolveTime, ...CONTROLS, ...CROSSHAIR, ...TOOLS, lookWhoIsSeen, ...WORLD, ...AFTER];

/** Advances the game by f.dt seconds of real time. */
export function step(game: Game, f: FrameState): void {
  runParts(ORDER, game, f);
  game.input.endFrame(); // always, or the same key press would act again
}
