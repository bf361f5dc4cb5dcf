import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { PATIENT, play } from './trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

const look = (page: Page) =>
  page.evaluate(() => {
    const { cars, player, camera } = window.__game!;
    const bike = cars.find(({ kind }) => kind === 'moto')!;
    return {
      rides: player.vehicle === bike,
      speed: bike.speed,
      heading: bike.heading,
      roll: bike.roll,
      eyeAway: camera.position.distanceTo(bike.pos),
      horizon: Math.asin(camera.matrixWorld.elements[1]), // rad that the view leans to the left
      beside: Math.hypot(player.position.x - bike.pos.x, player.position.z - bike.pos.z),
    };
  });

test('the player gets on the motorbike, rides a left curve that the view leans into, and gets off beside it', async () => {
  const { page, faults } = await play(browser);
  const until = (read: (now: Awaited<ReturnType<typeof look>>) => number | boolean) =>
    expect.poll(async () => read(await look(page)), PATIENT);
  await page.evaluate(() => {
    const { player } = window.__game!;
    player.placeAt({ x: -21.2, y: 0, z: -14.1 });
    player.yaw = 0;
    player.pitch = -0.35;
  });
  await expect.poll(() => page.locator('.qv-int').textContent(), PATIENT).toContain('Ride');
  const { heading } = await look(page);
  await page.keyboard.press('KeyF', { delay: 100 });
  await until(({ rides }) => rides).toBe(true);

  await page.keyboard.press('KeyV', { delay: 100 });
  await until(({ eyeAway }) => eyeAway).toBeLessThan(1.7);
  await page.keyboard.down('KeyW');
  await until(({ speed }) => speed).toBeGreaterThan(3);
  await page.keyboard.down('KeyA');
  await until(({ roll }) => roll).toBeGreaterThan(0.2);
  await until(({ horizon }) => horizon).toBeGreaterThan(0.2);
  await until((now) => now.heading).toBeGreaterThan(heading + 0.5);
  await page.keyboard.up('KeyA');
  await page.keyboard.up('KeyW');
  await page.keyboard.down('Space');
  await until(({ speed }) => speed).toBe(0);

  await page.keyboard.press('KeyF', { delay: 100 });
  await until(({ rides }) => rides).toBe(false);
  expect((await look(page)).beside).toBeLessThan(1.5);
  expect(faults).toEqual([]);
});
