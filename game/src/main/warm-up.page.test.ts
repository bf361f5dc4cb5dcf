/*
 * Opens the game in a real browser and swaps the only human in every frame until the warm-up has
 * set its last mark. Steps thus lose the body they work with at changing moments, which must lead
 * neither to warnings nor to faults.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { visit } from './trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

test('everybody may leave while things are made ready for their wounds', async () => {
  const { page, faults } = await visit(browser, 'play=1');
  const warnings: string[] = [];
  page.on('console', (message) => {
    // prepare() catches what a room throws and logs it as a warning that starts with "warm-up of",
    // so a failed step shows up only by this text.
    if (message.text().includes('warm-up')) warnings.push(message.text());
  });
  await page.evaluate(async () => {
    const game = window.__game!;
    // In every frame somebody else stands there, now and then nobody: they leave at every point of each step
    const enough = performance.now() + 45_000;
    const isDone = () => performance.getEntriesByName('warm-up: done').length > 0;
    for (let n = 1; !isDone() && performance.now() < enough; n++) {
      game.clearHumans();
      // At n = 10, 20 and so on nobody is there; a room about to begin then waits 2 s before it
      // looks again.
      if (n % 10 > 0) game.spawn(0, 0);
      await new Promise(requestAnimationFrame);
    }
    game.clearHumans();
    await new Promise(requestAnimationFrame);
  });
  expect(warnings).toEqual([]);
  expect(faults).toEqual([]);
});
