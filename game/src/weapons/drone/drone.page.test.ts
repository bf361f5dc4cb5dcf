/*
 * Runs the game in a real browser to check that a drone chosen with keyboard and mouse is still
 * the chosen one after the page is loaded again.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { PATIENT, play } from '../../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

test('L and right clicks choose the drone, which is there again after a reload', async () => {
  const { page, faults } = await play(browser);
  const kind = () => page.evaluate(() => window.__game!.drone.kind);
  await page.evaluate(() => {
    window.__game!.tool = 'drone';
  });
  await page.keyboard.press('KeyL', { delay: 80 });
  await expect.poll(() => page.evaluate(() => window.__game!.drone.modOpen), PATIENT).toBe(true);
  for (const next of ['bomber', 'rifle']) {
    await page.mouse.click(80, 50, { button: 'right', delay: 80 });
    await expect.poll(kind, PATIENT).toBe(next);
  }
  await page.reload();
  // The reload discards the old game object, so the kind can be read only once the new one has its
  // drone.
  await page.waitForFunction(() => window.__game?.drone);
  expect(await kind()).toBe('rifle');
  // Also fails the test for faults gathered along the way.
  expect(faults).toEqual([]);
});
