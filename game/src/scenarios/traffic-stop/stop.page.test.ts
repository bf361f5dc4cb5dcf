/*
 * Opens the traffic map in a real browser and plays the first steps of a stop. `seen` reads lamps
 * and cars out of the running game, and the test compares a reading from the start with one taken
 * once no car is bare any more.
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

const seen = (page: Page) =>
  page.evaluate(() => {
    const { cars, player, world } = window.__game!;
    let lamps = 0;
    world.scene.traverseVisible((thing) => {
      if ('isPointLight' in thing) lamps++;
    });
    const there = cars.filter(({ bare, first }) => first && !bare);
    return {
      lamps,
      there: there.length,
      drives: cars.indexOf(player.vehicle!),
      bare: cars.some((c) => c.bare),
    };
  });

test('the cover lifts from two cars that are there, and as the others follow no shader is made anew', async () => {
  const { page, faults } = await visit(browser, 'map=traffic&play=1');
  const first = await seen(page);
  // Some car has to be bare still, or the later comparison would prove nothing. `drives: 0` puts
  // the player into cars[0]; on foot, indexOf would give -1.
  expect(first).toMatchObject({ there: 2, drives: 0, bare: true });
  await page.mouse.click(320, 200);
  await page.waitForFunction(() => window.__game!.input.locked);
  const text = (words: RegExp) => page.getByText(words).filter({ visible: true }).waitFor();
  await text(/Step out of the patrol car/);
  await page.keyboard.press('KeyF', { delay: 50 }); // the door
  await expect
    .poll(() => page.evaluate(() => window.__game!.cars[0].driverDoor!.a), PATIENT)
    .toBeGreaterThan(0.9);
  await page.keyboard.press('KeyF', { delay: 50 });
  await text(/Walk up to the driver's window/);
  await page.waitForFunction(() => window.__game!.cars.every(({ bare }) => !bare));
  // three.js builds the number of lights into its shader programs, so another count would mean
  // compiling them again.
  expect((await seen(page)).lamps).toBe(first.lamps);
  expect(faults).toEqual([]);
});
