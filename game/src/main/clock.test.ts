/*
 * Runs resolveTime frame by frame on a trial game and reads from simTime how much world time has
 * passed. Keys and fields set between two calls of play choose the case, while the game carries
 * its state on. The settings in S.sim are shared by the whole module, so they are put back after
 * each test.
 */
import { afterEach, expect, test } from 'vitest';
import { trialGame } from '../body/creature/trial';
import { Input } from '../core/input';
import { S } from '../core/settings';
import type { Game } from '../game';
import { WeaponWheel } from '../ui/wheel/weapon-wheel';
import type { XRayPanel } from '../ui/x-ray/panel';
import { resolveTime, slowStep } from './clock';
import { FrameState } from './frame-state';

const sim = { ...S.sim };
afterEach(() => Object.assign(S.sim, sim));

function inPlay(): Game {
  const game = trialGame();
  game.input = new Input({} as HTMLCanvasElement);
  game.input.locked = true;
  game.wheel = new WeaponWheel(game);
  game.xrayPanel = { big: false } as XRayPanel;
  return game;
}

/** World time of frames of 0.05 s. */
function play(game: Game, frames: number, f = new FrameState()): number {
  const start = game.simTime;
  f.dt = 0.05;
  for (let i = 0; i < frames; i++) {
    resolveTime(game, f);
    // Without this a press of KeyP would count again in the next frame and switch the freeze back
    // off.
    game.input.endFrame();
  }
  return game.simTime - start;
}

// 0.4 lies between 0.33 and 0.5 and counts as 0.5, hence the same neighbours; 0.9 and 0.05 are the
// ends and stay.
test.each([
  { from: 0.5, up: 0.66, down: 0.33 },
  { from: 0.4, up: 0.66, down: 0.33 },
  { from: 0.9, up: 0.9, down: 0.75 },
  { from: 0.05, up: 0.1, down: 0.05 },
])('slow motion steps from $from to $up and $down', ({ from, up, down }) => {
  expect([slowStep(from, 1), slowStep(from, -1)]).toEqual([up, down]);
});

test('world time follows slow motion, and stands still without the pointer', () => {
  const game = inPlay();
  expect(play(game, 10)).toBeCloseTo(0.5);
  game.input.vkey('ShiftLeft', true);
  game.input.vkey('KeyM', true);
  expect(play(game, 10)).toBeCloseTo(0.25);
  game.input.locked = false;
  expect(play(game, 10)).toBe(0);
  expect(game.live).toBe(false);
});

test('frozen time comes to rest within half a second, also behind a menu, and returns', () => {
  const game = inPlay();
  game.input.vkey('KeyP', true);
  // The freeze grows by 0.05 / 0.5 = 0.1 a frame, so the world slows over all ten frames.
  const easing = play(game, 10);
  expect(easing).toBeGreaterThan(0.15);
  expect(easing).toBeLessThan(0.35);
  expect(play(game, 10)).toBe(0);
  game.freeze.on = false;
  game.input.locked = false;
  // Halted frames add no world time, yet the freeze eases back to 0 in them.
  play(game, 10);
  game.input.locked = true;
  expect(play(game, 10)).toBeCloseTo(0.5);
});

test('a heavy blow all but stops the world for its own real time', () => {
  const melee = { hitStop: 0.1 };
  const game = Object.assign(inPlay(), { melee });
  // Real time is deducted from hitStop, so 0.1 s lasts two frames, however slow the world.
  expect(play(game, 2)).toBeCloseTo(0.1 * 0.12);
  expect(play(game, 2)).toBeCloseTo(0.1);
});
