/*
 * Drives the dock map in a real browser with genuine key and mouse events, where the player walks
 * up to the crane, operates it and leaves it again. One browser serves the file. The test reads
 * the game through its window handle, and each step waits for a measured state instead of a fixed
 * time, so slow frames don't upset it. The steps build on one another: the boom must be at rest
 * before the hook and container are placed under its tip.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { PATIENT, visit } from '../../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

test('from the deck into the cab: a container is lifted, thrown in the swing, and the player is back on the deck', async () => {
  const { page, faults } = await visit(browser, 'map=dock&npc=0&play=1', { width: 480, height: 300 });
  const state = () =>
    page.evaluate(() => {
      const { crane, player } = window.__game!;
      const { om, vel, load, magnet, now } = crane!;
      const cab = player.crane !== null;
      return {
        cab,
        om,
        magnet,
        speed: vel.length(),
        held: load?.o.pos.y ?? null,
        hook: now.H.y,
        feet: player.position.y,
      };
    });
  // Keeps the key down until the polled value passes. Number() turns a null `held` into 0, so a
  // check such as y > 2.5 can't pass while nothing hangs on the magnet.
  const hold = async (
    key: string,
    what: keyof Awaited<ReturnType<typeof state>>,
    isSo: (v: number) => boolean,
  ) => {
    await page.keyboard.down(key);
    await expect.poll(async () => isSo(Number((await state())[what])), PATIENT).toBe(true);
    await page.keyboard.up(key);
  };
  await page.mouse.click(240, 150);
  await page.waitForFunction(() => window.__game!.input.locked);
  // The boom is low over free ground, and the player stands before the cab's door
  await page.evaluate(() => {
    const game = window.__game!;
    // The angles go first, because the exit pose is asked for afterwards and has to fit the turned
    // cab.
    Object.assign(game.crane!.now, { theta: -3.05, phi: 0.21 });
    const pose = game.crane!.exitPose();
    game.placePlayer(pose, pose.yaw);
    game.player.pitch = 0.6;
  });
  await expect.poll(() => page.locator('.qv-int').textContent(), PATIENT).toContain('Operate the crane');
  await page.keyboard.press('KeyF', { delay: 100 });
  await expect.poll(async () => (await state()).cab, PATIENT).toBe(true);

  await hold('KeyA', 'om', (om) => om > 0.05);
  await expect.poll(async () => (await state()).om, PATIENT).toBe(0);
  await page.evaluate(() => {
    const { crane, containers } = window.__game!;
    const { H, tip } = crane!.now;
    // Plumb under the tip at the rope's own length and without speed, so that the hook doesn't
    // swing away from the container dropped below it.
    H.set(tip.x, tip.y - crane!.reach, tip.z);
    crane!.vel.set(0, 0, 0);
    containers!.drop('c20', { x: H.x, y: 1.3, z: H.z });
  });
  await hold('KeyC', 'hook', (y) => y < 4.2);
  await page.mouse.down();
  await expect.poll(async () => (await state()).held, PATIENT).not.toBe(null);
  await page.mouse.up();
  // The box rests with its middle at 1.3 m, so 2.5 means that it is clear of the ground.
  await hold('Space', 'held', (y) => y > 2.5);
  await hold('KeyD', 'speed', (v) => v > 1.5);
  await page.mouse.down();
  await expect.poll(async () => (await state()).magnet, PATIENT).toBe(false);
  await page.mouse.up();
  expect((await state()).held).toBe(null);

  await page.keyboard.press('KeyF', { delay: 100 });
  await expect.poll(async () => (await state()).cab, PATIENT).toBe(false);
  expect((await state()).feet).toBeCloseTo(7.6, 1);
  expect(faults).toEqual([]);
});
