/*
 * Plays the item launcher in a real browser, steering with mouse and keyboard and reading the
 * outcome from window.__game. One browser serves the file and is closed at the end. The single
 * test is a chain: what is set before the reload is what is checked after it, so its steps can't
 * be reordered.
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
 * Polls, since the game takes up input in its own frames; the matcher it returns must be awaited.
 */
const readout = (page: Page) =>
  expect.poll(
    () => page.evaluate(() => `${window.__game!.itemGun.label} ${window.__game!.itemGun.what}`),
    PATIENT,
  );

/**
 * Presses again until the launcher is in hand, as one press may bring up another tool.
 */
async function takeUp(page: Page): Promise<void> {
  while (await page.evaluate(() => window.__game!.tool !== 'itemgun')) {
    await page.keyboard.press('Digit1', { delay: 50 });
  }
}

test('the wheel sets the speed, L the payload, and both outlast a reload; then a vehicle flies that was made in play', async () => {
  const { page, faults } = await play(browser);
  await takeUp(page);
  await page.mouse.wheel(0, -100);
  await readout(page).toBe('90 km/h Vehicle');
  await page.keyboard.press('KeyL', { delay: 50 });
  await page.waitForFunction(() => window.__game!.mods.open);
  // With the panel open the same wheel changes the payload and leaves the speed at 90.
  await page.mouse.wheel(0, 100);
  await readout(page).toBe('90 km/h Human');
  await page.keyboard.press('KeyL', { delay: 50 });
  await page.waitForFunction(() => !window.__game!.mods.open);
  await page.mouse.down();
  await page.waitForFunction(() => window.__game!.creatures.length === 1);
  await page.mouse.up();

  await page.reload();
  await page.waitForFunction(() => window.__game);
  // The reload loses the pointer lock, and a click gets it back before the tools are used.
  await page.mouse.click(320, 200);
  await page.waitForFunction(() => window.__game!.input.locked);
  await takeUp(page);
  await readout(page).toBe('90 km/h Human');
  await page.keyboard.press('KeyL', { delay: 50 });
  await page.waitForFunction(() => window.__game!.mods.open);
  await page.mouse.wheel(0, -100);
  await page.keyboard.press('KeyL', { delay: 50 });
  await readout(page).toBe('90 km/h Vehicle');
  // Cars may already stand in the world, so only growth beyond this count proves the shot.
  const parked = await page.evaluate(() => window.__game!.cars.length);
  await page.mouse.down();
  await page.waitForFunction((parked) => window.__game!.cars.length > parked, parked);
  await page.mouse.up();
  const flew = await page.evaluate(() => {
    const { cars, player, world } = window.__game!;
    const car = cars.at(-1)!;
    const { bare, group } = car;
    return {
      ...{ bare, shown: group.visible && group.parent === world.scene },
      away: car.pos.distanceTo(player.position),
    };
  });
  expect(flew).toMatchObject({ bare: false, shown: true });
  expect(flew.away).toBeGreaterThan(2);
  // At 90 km/h, 25 m/s, a car needs 1.2 s for 30 m, so the reading has to follow the launch
  // closely.
  expect(flew.away).toBeLessThan(30);
  expect(faults).toEqual([]);
});
