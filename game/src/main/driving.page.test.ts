/*
 * Drives a car in a real browser, with keys and mouse, from getting in to walking away. `look`
 * takes a snapshot of car, player and camera inside the page, and `until` repeats it until a value
 * fits, since the game runs on by itself between two steps. The steps build on each other: keys
 * stay down across several of them, and later values are compared with earlier snapshots.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { PATIENT, play } from './trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

/** What there is to see of the driver and the sedan, the first of the lab's cars. */
const look = (page: Page) =>
  page.evaluate(() => {
    const { cars, player, camera } = window.__game!;
    const [car] = cars;
    // Only plain data gets out of the page, so whether player and car refer to each other is
    // decided in here, where they can still be compared as objects.
    return {
      ctl: { ...car.ctl },
      x: car.pos.x,
      z: car.pos.z,
      speed: car.speed,
      heading: car.heading,
      drives: player.vehicle === car && car.driver === player,
      onFoot: player.vehicle === null && car.driver === null,
      player: player.position.toArray(),
      yaw: player.yaw,
      eyeAway: camera.position.distanceTo(car.pos),
    };
  });

test('the player gets into a car, drives, looks around, and gets out beside the door', async () => {
  const { page, faults } = await play(browser);
  const seen = () => look(page);
  // Returns the pending expectation, so the matcher is put behind the call and the whole must be
  // awaited.
  const until = (read: (now: Awaited<ReturnType<typeof look>>) => number | boolean) =>
    expect.poll(async () => read(await seen()), PATIENT);
  const prompt = page.locator('.qv-int');
  const parked = await seen();
  await page.evaluate(() => {
    const { player } = window.__game!;
    // Beside the parked sedan, near enough for the prompt to offer driving.
    player.placeAt({ x: -22.3, y: 0, z: -3.4 });
    player.yaw = 0;
  });

  await expect.poll(() => prompt.textContent(), PATIENT).toContain('Drive');
  // Held for 100 ms, so that the game has time to notice the key.
  await page.keyboard.press('KeyF', { delay: 100 });
  await until(({ drives }) => drives).toBe(true);
  await page.keyboard.down('KeyW');
  // The car drives towards -x, so more than 2 m of way make x smaller.
  await until(({ x }) => x).toBeLessThan(parked.x - 2);
  await page.keyboard.down('KeyA');
  await until(({ heading }) => heading).toBeGreaterThan(parked.heading + 0.05);
  await page.keyboard.up('KeyA');
  await page.keyboard.down('KeyD');
  // D steers to -1, the other way from A, which made the heading grow. A is released first, or the
  // two would work against each other.
  await until(({ ctl }) => ctl.steer).toBe(-1);
  await page.keyboard.up('KeyW');
  await page.keyboard.down('Space');
  await until(({ speed }) => Math.abs(speed)).toBe(0);
  const stopped = await seen();
  expect(stopped.player[0]).toBeCloseTo(stopped.x, 1);
  // More than 5 m away, the camera looks from outside; after V it is within 1.5 m of the car.
  expect(stopped.eyeAway).toBeGreaterThan(5);

  await page.keyboard.press('KeyV', { delay: 100 });
  await until(({ eyeAway }) => eyeAway).toBeLessThan(1.5);
  const { yaw } = await seen();
  expect(yaw).toBeCloseTo(stopped.heading + Math.PI);
  await page.mouse.move(220, 200);
  // In thousandths of a radian: the mouse's 220 pixels turn the view by 0.22. Rounding allows for
  // the small remainders of floating point.
  await until((now) => Math.round(1000 * (now.yaw - yaw))).toBe(220);

  await page.keyboard.up('KeyD');
  await page.keyboard.press('KeyF', { delay: 100 });
  await until(({ onFoot }) => onFoot).toBe(true);
  const left = await seen();
  // Space is still down here, so `brake: false` shows that getting out clears the controls, not
  // the release of a key.
  expect(left.ctl).toEqual({ throttle: 0, steer: 0, brake: false });
  expect(Math.hypot(left.player[0] - left.x, left.player[2] - left.z)).toBeLessThan(1.8);

  // Facing the car, the player walks backwards from it; it stays
  await page.keyboard.down('KeyS');
  await until(({ player }) =>
    Math.hypot(player[0] - left.player[0], player[2] - left.player[2]),
  ).toBeGreaterThan(0.5);
  // Compared exactly: the car may not roll or be pushed at all while the player walks off.
  expect(await seen()).toMatchObject({ x: left.x, z: left.z });
  expect(faults).toEqual([]);
});
