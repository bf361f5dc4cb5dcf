import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { frames, play } from '../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

test('in a taller window all that is written grows alike, and the longest list of keys stays inside', async () => {
  const { page, faults } = await play(browser, { width: 1000, height: 900 });
  const heights = async (selector: string) => {
    const found: number[] = [];
    for (const height of [900, 1000]) {
      await page.setViewportSize({ width: 1000, height });
      await frames(page);
      found.push((await page.locator(selector).boundingBox())?.height ?? 0);
    }
    return found;
  };
  await page.evaluate(() => {
    const { interact, camera } = window.__game!;
    const ahead = camera.getWorldDirection(camera.position.clone()).add(camera.position);
    interact.add({ pos: ahead, range: 2, label: () => 'press the button', fn() {} });
  });
  await page.locator('.qv-int').waitFor();
  for (const selector of ['.qv-int', '.hud-ammo']) {
    const [low, high] = await heights(selector);
    expect(high / low).toBeCloseTo(1.25, 1);
  }
  await page.locator('.hud-hint').evaluate((panel) => panel.append('all keys '.repeat(2000)));
  expect((await page.locator('.hud-hint').boundingBox())?.y).toBeGreaterThan(100);

  await page.keyboard.press('Quote');
  await page.locator('.qv-fchint').waitFor();
  const [low, high] = await heights('.qv-fchint');
  expect(high / low).toBeCloseTo(1.25, 1);
  expect(faults).toEqual([]);
});
