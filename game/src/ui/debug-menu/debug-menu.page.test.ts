/*
 * Plays the real game in a browser and drives the debug menu as a player would, with keys and
 * mouse. The single test is one long story whose steps build on each other: the menu opens in
 * play, Tab frees the pointer, a slider and a language are set, and a click on the picture locks
 * the pointer again. After a reload it checks what was remembered. State is read from the game's
 * globals in the page, and polled where it takes some frames to settle.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { frames, PATIENT, play } from '../../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

const SIZE = { width: 900, height: 500 };

async function typeKeys(page: Page): Promise<void> {
  // The same keys open the menu and close it, so what a call does depends on whether it is open.
  for (const key of ['ArrowUp', '8', 'ArrowUp', '3', '6']) await page.keyboard.press(key);
}

const locked = (page: Page) => page.evaluate(() => window.__game!.input.locked);
const walked = (page: Page) => page.evaluate(() => window.__game!.player.position.z);

test('it is seen through in play; Tab frees the pointer for it, W still walks, and a click plays on', async () => {
  const { page, faults } = await play(browser, SIZE);
  const menu = page.locator('.qv-debug');
  const look = () =>
    menu.evaluate((el) => [getComputedStyle(el).opacity, getComputedStyle(el).pointerEvents]);
  await typeKeys(page);
  await menu.waitFor();
  expect(await look()).toEqual(['0.78', 'none']);
  expect(await menu.textContent()).toContain('Tab or Esc: use cursor');

  await page.keyboard.press('Tab');
  await expect.poll(() => locked(page), PATIENT).toBe(false);
  expect(await look()).toEqual(['1', 'auto']);
  const slider = menu.locator('.row', { hasText: 'Time scale' }).locator('input');
  const { x, y, width, height } = (await slider.boundingBox())!;
  // Two px from the right end, which the slider rounds to its maximum, 2.
  await page.mouse.click(x + width - 2, y + height / 2);
  expect(await page.evaluate(() => window.__S!.sim.timeScale)).toBe(2);

  await menu.locator('nav button', { hasText: 'Language' }).click();
  await menu.locator('select').selectOption('zh');
  await page.keyboard.press('e'); // opens doors, and chooses no language
  const before = await walked(page);
  await page.keyboard.down('w');
  // The distance counts, not its sign, since either way along z is walking.
  await expect.poll(async () => Math.abs((await walked(page)) - before), PATIENT).toBeGreaterThan(0.3);
  await page.keyboard.up('w');
  expect(await menu.locator('.lit').textContent()).toBe('語言');
  expect(await locked(page)).toBe(false);

  await page.mouse.click(SIZE.width - 100, 250);
  await expect.poll(() => locked(page), PATIENT).toBe(true);
  expect(await look()).toEqual(['0.78', 'none']);
  await page.reload();
  await page.waitForFunction(() => '__game' in window);
  await page.mouse.click(SIZE.width - 100, 250);
  await expect.poll(() => locked(page), PATIENT).toBe(true);
  await frames(page);
  await typeKeys(page);
  // The chosen tab outlives the reload, but its label is in English again.
  expect(await menu.locator('.lit').textContent()).toBe('Language');
  await typeKeys(page);
  expect([await menu.isVisible(), await locked(page)]).toEqual([false, true]);
  expect(faults).toEqual([]);
});
