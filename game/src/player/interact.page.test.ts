/*
 * Starts the game in a real browser, puts a usable point straight ahead of the camera and measures
 * the prompt's box at several window heights against the crosshair and the lower edge.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { frames, play } from '../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

const CROSSHAIR = 20; // px from its middle to the end of a line

test('the prompt leaves the crosshair free in the smallest window', async () => {
  const { page, faults } = await play(browser, { width: 480, height: 300 });
  await page.evaluate(() => {
    const { interact, camera } = window.__game!;
    const pos = camera.getWorldDirection(camera.position.clone()).add(camera.position);
    interact.add({ pos, range: 2, label: () => 'press the button', fn() {} });
  });
  const prompt = page.locator('.qv-int');
  await prompt.waitFor();
  // The prompt's bottom offset is min(118px, 50vh - 58px): at 300 its lower edge lies at 208 px
  // and the crosshair ends at 170, while 400 tests the fixed 118 px.
  for (const height of [300, 340, 400]) {
    await page.setViewportSize({ width: 480, height });
    await frames(page);
    const box = await prompt.boundingBox();
    expect(box?.y).toBeGreaterThan(height / 2 + CROSSHAIR);
    expect(box!.y + box!.height).toBeLessThan(height);
  }
  expect(faults).toEqual([]);
});
