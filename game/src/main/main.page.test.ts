/*
 * Plays the built-up game in a real browser, where pointer lock, frames and page elements are the
 * browser's own. One browser serves all tests, and each opens its own page through visit or play.
 * The state is read inside the page by way of window.__game, and faults gathered on the way are
 * checked last.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { frames, PATIENT, play, visit } from './trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

test('after a change of map the lab is full, and says how to begin', async () => {
  const { page, faults } = await visit(browser, 'play=1', { picture: true });
  const people = await page.evaluate(() => window.__game?.creatures.length);
  expect(people).toBeGreaterThan(10);
  expect(await page.locator('#boot').isVisible()).toBe(false);
  expect(await page.locator('.hud-resume').isVisible()).toBe(true);
  await page.keyboard.press('KeyE');
  // The browser grants the pointer some time after the key, so this is waited for.
  await page.waitForFunction(() => window.__game!.input.locked);
  expect(faults).toEqual([]);
});

test('a page that was hidden for a minute comes back calm', async () => {
  const { page, faults } = await play(browser);
  await page.keyboard.down('KeyW');
  const seen = await page.evaluate(async () => {
    const game = window.__game!;
    const person = game.spawn(0, 0);
    const state = () => ({ time: game.simTime, z: game.player.position.z, y: person.rag.x[1] });
    const { requestAnimationFrame } = window;
    while (person.time < 0.5) await new Promise(requestAnimationFrame); // they stand, and have no plans yet
    // A hidden page gets no frames; the next one is stamped a minute later.
    const late = new Promise<FrameRequestCallback>((held) => {
      // The running loop asks for its next frame through window, so its callback lands here and
      // the game stands still until the test calls it.
      window.requestAnimationFrame = (frame) => {
        held(frame);
        return 0;
      };
    });
    const frame = await late;
    // Put back before the held frame runs, because that frame first asks for its successor.
    window.requestAnimationFrame = requestAnimationFrame;
    const before = state();
    frame(performance.now() + 60_000);
    return { before, after: state(), calm: person.state };
  });
  // The loop cuts the minute to its longest step of 0.05 s; the rest is room for rounding.
  expect(seen.after.time - seen.before.time).toBeLessThanOrEqual(0.0501);
  // W is down throughout: 0.2 m in 0.05 s would already be 4 m/s.
  expect(seen.after.z - seen.before.z).toBeLessThan(0.2);
  expect(seen.after.y).toBeCloseTo(seen.before.y, 2);
  expect(seen.calm).toBe('calm');
  expect(faults).toEqual([]);
});

test('without the pointer the world stands still behind the pause menu, and resuming takes it back', async () => {
  const { page } = await play(browser);
  const menu = page.locator('.qv-pm');
  await page.evaluate(() => document.exitPointerLock());
  await menu.waitFor();
  const time = () => page.evaluate(() => window.__game!.simTime);
  const stopped = await time();
  await page.keyboard.press('KeyE'); // in play without a menu any key would go on
  await frames(page, 5);
  expect(await time()).toBe(stopped);
  await menu.locator('.resume').click();
  // Polled, since time runs again only once the pointer has been taken back.
  await expect.poll(time, PATIENT).toBeGreaterThan(stopped);
  expect(await menu.isVisible()).toBe(false);
});
