/*
 * Opens a served stage page in a real browser, takes the measurements it leaves on its window and
 * checks them for every picture.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { type Served, serveStage } from '../../../../tools/look/build-and-serve';
import { openPage } from '../../../../tools/look/open-page';

let served: Served;
let browser: Browser;

beforeAll(async () => {
  [served, browser] = await Promise.all([serveStage('mosaic'), launchBrowser()]);
});
afterAll(async () => {
  // The browser goes first, so no page is left open on a server that has stopped.
  await browser.close();
  await served.close();
});

test('the mosaic hides a wound on the screen and in optics, but nothing of a wall before it', async () => {
  const { page, faults } = await openPage(browser, `${served.url}stage.html`, 'stageAt');
  // Should the page hold a promise here, evaluate waits for its result.
  const pictures = await page.evaluate(() => window.mosaic!);
  for (const { hidden, open } of Object.values(pictures)) {
    expect(hidden).toBeGreaterThanOrEqual(8);
    expect(open).toBe(1);
  }
  expect(faults).toEqual([]);
});
