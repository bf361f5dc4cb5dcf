/*
 * Works one door of the running game with the F key: a short press opens it by the handle, a held
 * one kicks it in. Angle and latch are polled, since the leaf swings over many frames.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { PATIENT, play } from '../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

test('F opens the office door, and kicks it when it is held', async () => {
  const { page, faults } = await play(browser);
  const office = () =>
    page.evaluate(() => {
      const door = window.__game!.doors!.doors[0];
      return { angle: Math.abs(door.main!.th), lock: door.lockHP, latched: door.main!.latched };
    });
  await page.evaluate(() => {
    const { player } = window.__game!;
    player.placeAt({ x: 13.4, y: 0, z: 11.3 });
    player.yaw = Math.PI;
  });
  await page.getByText('Open the door').waitFor();
  await page.keyboard.press('KeyF', { delay: 50 });
  await expect.poll(async () => (await office()).angle, PATIENT).toBeGreaterThan(1.2);
  // The handle costs the lock nothing: it still has its 60, of which the kick below must take more
  // than 20.
  expect((await office()).lock).toBe(60);

  await page.evaluate(() => window.__game!.doors!.reset());
  await page.getByText('Open the door').waitFor();
  // Held down until the latch gives, as a short press would only work the handle.
  await page.keyboard.down('KeyF');
  await expect.poll(async () => (await office()).latched, PATIENT).toBe(false);
  await page.keyboard.up('KeyF');
  await expect.poll(async () => (await office()).angle, PATIENT).toBeGreaterThan(0.4);
  expect((await office()).lock).toBeLessThan(40);
  expect(faults).toEqual([]);
});
