/*
 * Checks the render ratio against stubbed window sizes and changed values in the shared S.fx,
 * which are put back after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { maxPixelRatio, renderPixelRatio, sharpFloor } from './pixel-ratio';
import { S } from './settings';

const settings = { ...S.fx };

function stubWindow(devicePixelRatio: number, innerWidth: number, innerHeight: number): void {
  for (const [name, value] of Object.entries({ devicePixelRatio, innerWidth, innerHeight })) {
    vi.stubGlobal(name, value);
  }
}

afterEach(() => {
  vi.unstubAllGlobals();
  Object.assign(S.fx, settings);
});

test('a phone renders between sharp and the limit, whatever dynamic resolution asks for', () => {
  // The short side of 400 gives a floor of 720 / 400 = 1.8, below the screen's 3.
  stubWindow(3, 400, 800);
  Object.assign(S.fx, { pixelRatio: 2.5, ssaa: 0 });
  expect(sharpFloor()).toBeCloseTo(1.8);
  for (const [dynPR, rendered] of [
    [0, 2.5],
    [1.2, 1.8],
    [2.9, 2.5],
  ]) {
    // 0 means no dynamic choice, so the limit holds; 1.2 is raised to the floor, 2.9 cut to the
    // limit.
    S.fx.dynPR = dynPR;
    expect(renderPixelRatio()).toBeCloseTo(rendered);
  }
});

test('supersampling goes beyond the screen, up to 7680 pixels across', () => {
  stubWindow(1, 1920, 1080);
  Object.assign(S.fx, { pixelRatio: 3, ssaa: 2 });
  expect(maxPixelRatio()).toBe(2);
  // 7680 / 4000 = 1.92 now undercuts 1 * 2.
  stubWindow(1, 4000, 2000);
  expect(maxPixelRatio()).toBeCloseTo(1.92);
});
