/*
 * Feeds DynRes invented frame times and watches the pixel ratio that it writes to S.fx.dynPR. No
 * clock runs: the milliseconds handed to `tick` are all the time there is, so minutes of play pass
 * at once. Settings are shared by the whole program, so they are copied at the start and put back
 * after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DynRes } from './dynamic-resolution';
import { S } from './settings';

const settings = { ...S.fx };

// A screen of 2 pixels to one, in a window tall enough for the sharpness floor to be 1.
beforeEach(() => {
  vi.stubGlobal('devicePixelRatio', 2);
  vi.stubGlobal('innerWidth', 1280);
  vi.stubGlobal('innerHeight', 720);
  Object.assign(S.fx, settings, { dynRes: true, pixelRatio: 2 });
});
afterEach(() => {
  vi.unstubAllGlobals();
  Object.assign(S.fx, settings);
});

/** Plays for so many seconds at a steady frame interval, and returns the ratios chosen on the way. */
function play(dynRes: DynRes, seconds: number, ms: number, cpu = 2, live = true): number[] {
  const ratios = [S.fx.dynPR];
  for (let t = 0; t < seconds * 1000; t += ms) {
    dynRes.tick(ms, cpu, live);
    if (S.fx.dynPR !== ratios.at(-1)) ratios.push(S.fx.dynPR);
  }
  return ratios.slice(1);
}

// Six steps: 1.76, 1.55, 1.36, 1.20, 1.06, and then 0.93, which the floor lifts to 1. The first
// takes about 3 s and each further one about 2.5 s, so 30 s leave time for a seventh that must not
// come.
test('a slow graphics processor lowers the resolution step by step, down to the floor and no further', () => {
  const resize = vi.fn();
  const dynRes = new DynRes(resize);
  const ratios = play(dynRes, 30, 33);
  expect(ratios[0]).toBeCloseTo(2 * 0.88);
  expect(ratios).toHaveLength(6);
  expect(ratios.at(-1)).toBe(1);
  expect(resize).toHaveBeenCalledTimes(6);
});

// At 60 frames a second the target is 16.7 ms: late begins above 19.2 and on time ends at 17.5, so
// 18.4 is neither. A CPU time of 22 ms is more than 0.6 of 33.
test.each([
  { what: 'a late second that the CPU is to blame for', ms: 33, cpu: 22 },
  { what: 'a second late by a tenth', ms: 18.4 },
  { what: 'a steady 30 frames under a cap of 30', ms: 33.3, fpsCap: 30 },
  { what: 'the main menu', ms: 33, live: false },
  { what: 'a page in the background', ms: 1000 },
  { what: 'a limit at the floor', ms: 33, pixelRatio: 1 },
])('$what changes nothing', ({ ms, cpu = 2, live = true, fpsCap = 0, pixelRatio = 2 }) => {
  Object.assign(S.fx, { fpsCap, pixelRatio });
  expect(play(new DynRes(() => {}), 20, ms, cpu, live)).toEqual([]);
});

test('the resolution comes back when there is room, and a level that failed waits ever longer', () => {
  const dynRes = new DynRes(() => {});
  play(dynRes, 3.2, 33); // one step down
  const waits: number[] = [];
  for (let failures = 0; failures < 5; failures++) {
    let wait = 0;
    while (S.fx.dynPR < 2) {
      play(dynRes, 0.5, 10);
      wait += 0.5;
    }
    waits.push(wait);
    // Late again within the trial, so the level of 2 is blocked, each time for twice as long up to
    // the longest block.
    while (S.fx.dynPR === 2) play(dynRes, 0.1, 33);
  }
  // First 1.5 s to settle and 3 s of calm; after that 1.5 s and blocks of 15, 30, 60 and 120 s.
  const expected = [4.5, 16.5, 31.5, 61.5, 121.5];
  for (const [i, wait] of waits.entries()) expect(Math.abs(wait - expected[i])).toBeLessThanOrEqual(1.5);
});

test('switched off while lowered, it returns to the limit once', () => {
  const resize = vi.fn();
  const dynRes = new DynRes(resize);
  play(dynRes, 4, 33);
  resize.mockClear();
  S.fx.dynRes = false;
  play(dynRes, 1, 33);
  // 0 means no ratio of its own, and it is also what keeps later frames from calling `resize`
  // again.
  expect(S.fx.dynPR).toBe(0);
  expect(resize).toHaveBeenCalledTimes(1);
});
