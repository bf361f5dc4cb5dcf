/*
 * Plays the highway in a real browser, with mouse and keyboard instead of script commands. One
 * browser is launched for the test and closed after it; helpers run inside the page and read the
 * running game through `window.__game`. The steps depend on their order: each label expected
 * follows from the settings before it, and the faults are checked last so that they cover the
 * whole visit.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { PATIENT, visit } from '../../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

/** Before the pillar at that x, looking down at its button. */
const standAt = (page: Page, x: number) =>
  page.evaluate((x) => {
    const game = window.__game!;
    game.placePlayer({ x, y: 6, z: 0.2 }, Math.PI);
    game.player.pitch = -0.5;
  }, x);

test('every vehicle on the road has a body, and the buttons on the footbridge change the traffic', async () => {
  const { page, faults } = await visit(browser, 'map=highway&play=1', { width: 480, height: 300 });
  const road = () =>
    page.evaluate(() => {
      const { cars } = window.__game!;
      const shown = cars.filter(({ group }) => group.visible && group.parent);
      const bare = cars.filter((car) => car.bare && car.riders.length > 0);
      return { vehicles: shown.length, bare: bare.length };
    });
  await page.mouse.click(240, 150);
  await page.waitForFunction(() => window.__game!.input.locked);
  await expect.poll(async () => (await road()).vehicles, PATIENT).toBeGreaterThan(0);
  // A vehicle without a body may not join, so none that carries people may be bare.
  expect((await road()).bare).toBe(0);
  const label = page.locator('.qv-int');
  const press = async (x: number, before: string, after: string) => {
    await standAt(page, x);
    await expect.poll(() => label.textContent(), PATIENT).toContain(before);
    await page.keyboard.press('KeyF', { delay: 100 });
    await expect.poll(() => label.textContent(), PATIENT).toContain(after);
  };
  await press(-1.3, 'Traffic volume: Medium', 'Traffic volume: High');
  await press(0, 'Traffic speed: Fast', 'Traffic speed: Slow');
  // Ids are noted before the clearing, because new traffic comes 0.5 s after it and the number of
  // creatures need not stay at zero.
  const people = await page.evaluate(() => window.__game!.creatures.map(({ id }) => id));
  // This label never changes, so the people who vanish are the real proof.
  await press(1.3, 'Clear the highway', 'Clear the highway');
  const left = () =>
    page.evaluate((ids) => window.__game!.creatures.filter(({ id }) => ids.includes(id)).length, people);
  await expect.poll(left, PATIENT).toBe(0);
  expect(faults).toEqual([]);
});
