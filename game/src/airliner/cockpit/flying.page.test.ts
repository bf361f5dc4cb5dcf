import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { PATIENT, visit } from '../../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

test("F takes the captain's seat, D banks to the limit, and a stick that is let go levels off", async () => {
  const { page, faults } = await visit(browser, 'map=airbus&npc=0&play=1');
  await page.mouse.click(320, 200);
  await page.waitForFunction(() => window.__game?.input.locked);
  await page.evaluate(() => {
    const { placePlayer, player, plane } = window.__game!;
    const [{ x, z }] = plane!.pilotSeats;
    placePlayer({ x: x - 0.6, y: 0, z: 0 }, Math.atan2(-0.6, -z));
    player.pitch = -0.8;
  });
  const offer = page.locator('.qv-int .qv-label');
  await expect.poll(() => offer.textContent(), PATIENT).toBe('Sit down');
  await page.keyboard.press('KeyF', { delay: 80 });
  await expect.poll(() => offer.textContent(), PATIENT).toContain('A/D roll');
  expect((await offer.boundingBox())?.y).toBeLessThan(100); // below are the instruments

  const flying = await attitude(page);
  await page.keyboard.down('KeyD');
  await passes(page, 8);
  const banked = await attitude(page);
  await page.keyboard.up('KeyD');
  expect(banked.bank).toBeCloseTo(67, 0);
  expect(banked.outside).toBeCloseTo(-67, 0);
  expect(Math.abs(banked.onScreen - banked.outside)).toBeLessThan(4);
  expect([flying.lamp, banked.lamp]).toEqual(['3ef06a', '1c2a1e']);

  await passes(page, 2);
  const before = await attitude(page);
  await passes(page, 3);
  const after = await attitude(page);
  expect((before.bank - after.bank) / (after.time - before.time)).toBeCloseTo(5, 1);
  await passes(page, 5);
  expect((await attitude(page)).bank).toBeCloseTo(33, 0);
  expect(faults).toEqual([]);
});

/** Until it has flown on for so many seconds: a slow machine drops some of the game's. */
async function passes(page: Page, seconds: number): Promise<void> {
  const end = (await page.evaluate(() => window.__game!.plane!.time)) + seconds;
  await page.waitForFunction((end) => window.__game!.plane!.time >= end, end);
}

/** Degrees; the two horizons are tilted clockwise, as the captain sees them. `lamp`: of the autopilot's button. */
const attitude = (page: Page) =>
  page.evaluate(() => {
    const { time, phi, spec, screens, buttons } = window.__game!.plane!;
    const degrees = 180 / Math.PI;
    const { elements: m } = spec.sky.u.uAtt.value; // its middle row leads from the cabin to what is up outside

    // In a disc in the middle of the screen, up is where the sky's middle lies from the ground's
    const R = 50; // px
    const pen = screens.list.find(({ id }) => id === 'pfd1')!.pen!;
    const corner = pen.canvas.width / 2 - R;
    const { data } = pen.getImageData(corner, corner, 2 * R, 2 * R);
    const sky = { x: 0, y: 0, n: 0 };
    const ground = { x: 0, y: 0, n: 0 };
    for (let i = 0; i < data.length; i += 4) {
      const [x, y] = [(i / 4) % (2 * R), Math.floor(i / 8 / R)];
      if (Math.hypot(x - R, y - R) > R || Math.abs(data[i] - data[i + 2]) < 30) continue;
      const half = data[i] < data[i + 2] ? sky : ground;
      half.x += x;
      half.y += y;
      half.n++;
    }
    const right = sky.x / sky.n - ground.x / ground.n;
    const up = ground.y / ground.n - sky.y / sky.n;
    return {
      time,
      bank: phi * degrees,
      outside: Math.atan2(m[7], m[4]) * degrees,
      onScreen: Math.atan2(right, up) * degrees,
      lamp: buttons.find(({ id }) => id === 'ap')!.mat.color.getHexString(),
    };
  });
