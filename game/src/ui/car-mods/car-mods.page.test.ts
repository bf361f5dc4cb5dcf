import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { frames, PATIENT, play } from '../../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

const drive = (page: Page) =>
  page.evaluate(() => {
    const game = window.__game!;
    const car = game.cars.find(({ spec }) => spec.ev)!;
    car.placeAt({ x: -20, y: 0, z: 40 }, Math.PI);
    game.enterCar(car);
  });

const car = (page: Page) =>
  page.evaluate(() => {
    const { cars, input, pauseMenu, carMods } = window.__game!;
    const { paintHex, gearType, wheelType, rocket, pos } = cars.find(({ spec }) => spec.ev)!;
    const fitted = { paintHex, gearType, wheelType, flies: rocket !== null };
    return { fitted, y: pos.y, plays: input.locked, paused: pauseMenu.open, picks: carMods?.picking };
  });

test('with keys and mouse a car is painted and fitted out, hops, and a reload of the page keeps it all', async () => {
  const { page, faults } = await play(browser, { width: 960, height: 640 });
  const panel = page.locator('.qv-cars');
  const picker = page.locator('.qv-pick');
  const read = () => car(page);
  const next = async (notch: number) => {
    await page.mouse.click(300, 300, { button: 'right', delay: 100 });
    await page.mouse.wheel(0, notch);
    await frames(page);
  };
  await drive(page);
  await page.keyboard.press('KeyL', { delay: 100 });
  await panel.waitFor();
  await page.mouse.wheel(0, -100); // backwards: the last colour is the player's own
  await picker.waitFor();
  await expect.poll(async () => (await read()).plays, PATIENT).toBe(false);
  const square = await picker.locator('.sv').boundingBox();
  const strip = await picker.locator('.hue').boundingBox();
  if (!square || !strip) throw new Error('The picker has no fields.');
  await page.mouse.click(square.x + square.width - 1, square.y + 1);
  await page.mouse.move(strip.x + 2, strip.y + 5);
  await page.mouse.down();
  await page.mouse.move(strip.x + strip.width / 3, strip.y + 40, { steps: 4 }); // green, and off the strip
  await page.mouse.up();
  await expect
    .poll(async () => ((await read()).fitted.paintHex ?? 0) & 0xff00, PATIENT)
    .toBeGreaterThan(0xf000);
  await page.keyboard.press('Escape');
  await frames(page);
  expect(await read()).toMatchObject({ picks: false, plays: false, paused: false });

  await page.mouse.click(300, 300); // back into the game
  await expect.poll(async () => (await read()).plays, PATIENT).toBe(true);
  await panel.waitFor();
  await next(100);
  await next(-100);
  await next(100);
  await expect
    .poll(async () => (await read()).fitted, PATIENT)
    .toMatchObject({ gearType: 'pushbar', wheelType: 'heavy', flies: true });
  await page.keyboard.press('KeyL', { delay: 100 });
  await expect.poll(() => panel.isVisible(), PATIENT).toBe(false);
  await page.keyboard.press('Space', { delay: 60 });
  await expect.poll(async () => (await read()).y, PATIENT).toBeGreaterThan(3);

  const { fitted } = await read();
  await page.reload();
  await page.waitForFunction(() => window.__game?.started);
  await expect.poll(async () => (await read()).fitted, PATIENT).toEqual(fitted);
  expect(faults).toEqual([]);
});
