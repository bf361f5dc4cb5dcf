import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, inject, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { openPage } from '../../../tools/look/open-page';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

test('everybody may leave while things are made ready for their wounds', async () => {
  const { page, faults } = await openPage(browser, `${inject('gameUrl')}?play=1`, '__game');
  const warnings: string[] = [];
  page.on('console', (message) => {
    if (message.text().includes('warm-up')) warnings.push(message.text());
  });
  // Again and again, so that some leave during each step
  for (let i = 0; i < 20; i++) {
    await page.evaluate(() => {
      const game = window.__game!;
      game.clearHumans();
      game.spawn(0, 0);
    });
    await page.waitForTimeout(500);
  }
  await page.evaluate(() => window.__game!.clearHumans());
  await page.waitForTimeout(500);
  expect(warnings).toEqual([]);
  expect(faults).toEqual([]);
});
