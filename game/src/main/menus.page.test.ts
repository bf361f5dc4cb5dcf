import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, inject, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { openPage } from '../../../tools/look/open-page';
import { PATIENT, play } from './trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterEach(async () => {
  for (const context of browser.contexts()) await context.close();
});
afterAll(() => browser.close());

const open = (query = '') =>
  openPage(browser, inject('gameUrl') + query, '__game', { width: 640, height: 400 });
const inMenu = (page: Page) => page.evaluate(() => window.__game!.mainMenu.active);
const actorStands = (page: Page) =>
  expect.poll(() => page.evaluate(() => window.__game!.mainMenu.actor?.alive), PATIENT).toBe(true);

test('a first visit: the sheet is signed, the notes are read, and a shot begins the game', async () => {
  const { page, faults } = await open();
  const sheet = page.locator('.qv-gate');
  const notes = page.locator('.qv-notes');
  await sheet.waitFor();
  await page.keyboard.press('ArrowDown'); // not for the menu below
  expect(await page.evaluate(() => window.__game!.mainMenu.keySel)).toBe(-1);
  await page.keyboard.press('Enter');
  await notes.waitFor();
  await sheet.waitFor({ state: 'detached', timeout: 30_000 });
  await page.keyboard.press('Escape');
  expect(await notes.isVisible()).toBe(false);

  await actorStands(page);
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect.poll(() => inMenu(page), PATIENT).toBe(false);
  await page.waitForFunction(() => window.__game!.input.locked);
  const lab = await page.evaluate(() => {
    const { creatures, player, camera } = window.__game!;
    return {
      people: creatures.length,
      z: player.position.z,
      fov: camera.fov,
      menu: creatures.some((c) => c.menu),
    };
  });
  expect(lab).toMatchObject({ z: expect.closeTo(-9, 1), menu: false });
  expect(lab.people).toBeGreaterThan(10);
  expect(lab.fov).toBeGreaterThan(60);

  await page.reload();
  await page.waitForFunction(() => '__game' in window);
  expect([await sheet.isVisible(), await notes.isVisible()]).toEqual([false, false]);
  expect(faults).toEqual([]);
});

test('settings count at once and stay, and the panel burns when it is shot', async () => {
  const { page, faults } = await open('?gate=0');
  const panel = page.locator('.qv-set');
  await actorStands(page);
  await page.mouse.click(120, 282); // the row of the settings
  await panel.waitFor();
  const preset = panel.locator('.wide .lit');
  expect(await preset.getAttribute('data-value')).toBe('medium');
  const slider = panel.locator('.bar').first(); // render resolution
  const { x, y, width } = (await slider.boundingBox())!;
  await page.mouse.move(x + width / 2, y + 10);
  await page.mouse.down();
  await page.mouse.move(x + 2, y + 10, { steps: 4 });
  await page.mouse.up();
  expect(await preset.getAttribute('data-value')).toBe('custom');
  const ratio = () => page.evaluate(() => window.__game!.renderer.getPixelRatio());
  expect(await ratio()).toBeLessThan(0.5);

  await page.mouse.click(60, 282);
  await panel.waitFor({ state: 'hidden', timeout: 30_000 });
  await page.reload();
  await page.waitForFunction(() => '__game' in window);
  expect(await ratio()).toBeLessThan(0.5);
  expect(faults).toEqual([]);
});

test('the pause menu: tabs, switches, places to go to, and the same map without people', async () => {
  const { page, faults } = await play(browser);
  const menu = page.locator('.qv-pm');
  await page.evaluate(() => document.exitPointerLock()); // as the browser does at Escape
  await menu.waitFor();
  expect(await menu.locator('.tab.shown').innerText()).toMatch(/map/i);
  await page.keyboard.press('ArrowRight');
  const slow = menu.locator('.tile', { hasText: 'Slow motion' });
  await slow.click();
  expect(await slow.locator('.state').innerText()).toBe('ON');
  await slow.click();
  await menu.locator('.tile', { hasText: 'stairs' }).click();
  expect(await menu.isVisible()).toBe(false);
  expect(await page.evaluate(() => window.__game!.player.position.x)).toBeCloseTo(33, 0);

  await page.waitForFunction(() => window.__game!.input.locked);
  await page.evaluate(() => document.exitPointerLock());
  await page.keyboard.press('Digit1');
  await menu.getByText('NO NPC').click();
  await menu.getByText('Reload').click();
  await page.waitForURL(/npc=0/);
  await page.waitForFunction(() => '__game' in window);
  expect(await page.evaluate(() => window.__game!.creatures.length)).toBe(0);
  expect(faults).toEqual([]);
});
