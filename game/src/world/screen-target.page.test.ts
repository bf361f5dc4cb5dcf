/*
 * Opens the stage page in a browser and judges the comparison that the page itself has computed.
 * Server and browser start together beforehand and are closed afterwards.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { type Served, serveStage } from '../../../tools/look/build-and-serve';
import { openPage } from '../../../tools/look/open-page';

let served: Served;
let browser: Browser;

beforeAll(async () => {
  [served, browser] = await Promise.all([serveStage('screen-target'), launchBrowser()]);
});
afterAll(async () => {
  await browser.close();
  await served.close();
});

test('off-screen everything looks as on the screen, heeds the stencil, and needs no program of its own', async () => {
  const { page, faults } = await openPage(browser, `${served.url}stage.html`, 'stageAt');
  // The assertion checks nothing at run time: were `comparison` not yet set, taking it apart would
  // throw.
  const { newPrograms, mostOff } = await page.evaluate(() => window.comparison!);
  expect(newPrograms).toBe(0);
  expect(mostOff).toBeLessThan(3);
  expect(faults).toEqual([]);
});
