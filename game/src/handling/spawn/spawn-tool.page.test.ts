/*
 * Plays the game in a real browser, from choosing a person on the wheel to leaving for the main
 * menu with the tool open. It reads the game's state through `window.__game` and polls it after
 * the inputs, because the page runs its frames on its own clock. The steps build on one another:
 * the aim follows from the mouse's earlier positions, and people and rounds carry over.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { PATIENT, play } from '../../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

/**
 * Copies out plain values, since what `evaluate` returns is serialized on its way from the page.
 */
const see = (page: Page) =>
  page.evaluate(() => {
    const { spawner, creatures, weapon } = window.__game!;
    const { valid, p } = spawner.place;
    return { open: spawner.active, valid, y: p.y, people: creatures.length, rounds: weapon.ammo };
  });

test('with keys and mouse somebody is put on a table, nobody under it, and then the pistol is back in hand', async () => {
  const { page, faults } = await play(browser);
  const sees = (state: object) => expect.poll(() => see(page), PATIENT).toMatchObject(state);
  const panel = page.locator('.qv-spawnp');
  await sees({ open: false, people: 0 });
  expect(await panel.isVisible()).toBe(false);

  await page.keyboard.down('KeyQ');
  await expect.poll(() => page.evaluate(() => window.__game!.wheel.open), PATIENT).toBe(true);
  await page.mouse.move(250, 160); // the sector of people, at the upper left
  await expect.poll(() => page.evaluate(() => window.__game!.wheel.hover), PATIENT).toBe(5);
  // The sector has to be hovered before the key is let go, as the release makes the choice.
  await page.keyboard.up('KeyQ');
  await sees({ open: true, valid: true });
  expect(await panel.innerText()).toMatch(/spawn.*human.*LMB.*place.*E.*done/is);

  await page.mouse.move(340, 211); // 90 px to the right and 51 down: the table's top
  await sees({ valid: true, y: expect.closeTo(0.765, 2) });
  await page.mouse.click(340, 211, { delay: 100 });
  await sees({ people: 1 });
  await page.mouse.move(340, 276); // the floor below it
  await sees({ valid: false, y: expect.closeTo(0, 2) });
  await page.mouse.click(340, 276, { delay: 100 });

  await page.keyboard.press('KeyE', { delay: 100 });
  // Still 17 rounds after two clicks: the tool took both, and the second placed nobody. The same
  // click fires once the tool is closed.
  await sees({ open: false, people: 1, rounds: 17 });
  expect(await panel.isVisible()).toBe(false);
  await page.mouse.click(340, 276, { delay: 100 });
  await sees({ people: 1, rounds: 16 });

  await page.keyboard.press('KeyE', { delay: 100 });
  await sees({ open: true });
  await page.evaluate(() => document.exitPointerLock()); // as the browser does at Escape
  await page.locator('.qv-pm').getByText('Main menu').click();
  await sees({ open: false });
  expect(await panel.isVisible()).toBe(false);
  expect(faults).toEqual([]);
});
