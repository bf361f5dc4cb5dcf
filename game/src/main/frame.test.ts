/*
 * Calls the frame loop by hand with invented time stamps and counts how often it steps and draws.
 * Both methods are replaced, so just the loop's own choices about time, capping and skipping are
 * at work.
 */
import { Object3D, Scene } from 'three';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { trialGame } from '../body/creature/trial';
import { DynRes } from '../core/dynamic-resolution';
import { S } from '../core/settings';
import { drawUnseen } from '../fx/draw-unseen';
import { HeatHaze } from '../fx/haze/heat-haze';
import type { XRayPanel } from '../ui/x-ray/panel';
import { Nav } from '../world/nav';
import { FrameLoop } from './frame';

beforeEach(() => {
  // The frame callback asks for its successor and writes to window. The empty stubs let it run
  // without a page, and only when a test calls it.
  vi.stubGlobal('window', {});
  vi.stubGlobal('requestAnimationFrame', vi.fn());
});
afterEach(() => {
  vi.unstubAllGlobals();
  S.fx.fpsCap = 0;
});

/** A loop whose steps and pictures are only counted. */
function countingLoop(live: boolean) {
  const game = trialGame();
  game.nav = new Nav(game.world);
  game.haze = new HeatHaze(game);
  game.xrayPanel = { big: false, closing: false } as XRayPanel;
  const loop = new FrameLoop(game, new DynRes(() => {}));
  const steps: number[] = [];
  const draws: number[] = [];
  loop.advance = (dt) => {
    game.live = live;
    steps.push(dt);
  };
  loop.draw = (now) => {
    // The replaced draw must still note its time: with lastDraw left at 0, a halted game would
    // never skip a picture.
    Object.assign(loop, { lastDraw: now });
    draws.push(now);
  };
  const start = performance.now() + 1000;
  const run = (count: number, ms: number) => {
    for (let i = 1; i <= count; i++) loop.frame(start + i * ms);
  };
  return { run, steps, draws };
}

// Stamps come 8.33 ms apart, and a frame counts from 1000 / 60 - 2 = 14.67 ms on, so every second
// one does: 12 of 24.
test('a frame rate of 60 on a faster display leaves out every second frame and loses no time', () => {
  S.fx.fpsCap = 60;
  const { run, steps } = countingLoop(true);
  run(24, 25 / 3);
  expect(steps).toHaveLength(12);
  for (const dt of steps.slice(1)) expect(dt).toBeCloseTo(1 / 60);
  expect(steps[0]).toBe(0.05); // after a long pause the game goes on where it was
});

test('a halted game is drawn for a moment, then ten times a second, but always while something waits for it', () => {
  const { run, draws } = countingLoop(false);
  run(120, 1000 / 60);
  expect(draws.length).toBeGreaterThan(15 + 12);
  expect(draws.length).toBeLessThan(15 + 22);
  draws.length = 0;
  void drawUnseen(new Object3D(), new Scene());
  run(120, 1000 / 60);
  expect(draws).toHaveLength(120);
  S.fx.fpsCap = 60;
  run(24, 25 / 3);
  expect(draws).toHaveLength(144);
});
