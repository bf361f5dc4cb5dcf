import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { frames, PATIENT, play, visit } from './trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

const player = (page: Page) =>
  page.evaluate(() => {
    const { position, yaw, pitch } = window.__game!.player;
    return { x: position.x, y: position.y, z: position.z, yaw, pitch };
  });

/** Walks until the player is so far north. How long that takes is up to the machine. */
async function walkNorth(page: Page, z: number): Promise<void> {
  await page.keyboard.down('KeyW');
  await expect.poll(async () => (await player(page)).z, PATIENT).toBeGreaterThan(z);
  await page.keyboard.up('KeyW');
}

test('after a change of map the lab is full, and says how to begin', async () => {
  const { page, faults } = await visit(browser, 'play=1', { picture: true });
  const people = await page.evaluate(() => window.__game?.creatures.length);
  expect(people).toBeGreaterThan(10);
  expect(await page.locator('#boot').isVisible()).toBe(false);
  expect(await page.locator('.hud-resume').isVisible()).toBe(true);
  expect(faults).toEqual([]);
});

test('a click, and a person looks round and walks the lab until something is in the way', async () => {
  const { page, faults } = await play(browser);
  const start = await player(page);
  expect(start).toMatchObject({ x: 0, y: 0, z: -9 });
  await page.keyboard.down('KeyD'); // they look north: the right hand is west, where a pillar stands
  await expect.poll(async () => (await player(page)).x, PATIENT).toBeCloseTo(-5.4, 2);
  await page.keyboard.up('KeyD');
  await expect
    .poll(() => page.evaluate(() => window.__game!.player.velocity.length()), PATIENT)
    .toBeLessThan(0.001);
  expect(await player(page)).toMatchObject({ x: expect.closeTo(-5.4, 2), y: 0, z: expect.closeTo(-9, 5) });

  await page.mouse.move(220, 250); // away from the pillar
  await expect.poll(async () => (await player(page)).yaw, PATIENT).toBeCloseTo(start.yaw + 100 * 0.0022, 3);
  const turned = await player(page);
  expect(turned.pitch).toBeCloseTo(start.pitch - 50 * 0.0022, 3);
  await walkNorth(page, -7);
  const { x, z } = await player(page);
  const walked = Math.atan2(turned.x - x, turned.z - z);
  expect(Math.sin(walked - turned.yaw)).toBeCloseTo(0, 1);
  expect(faults).toEqual([]);
});

test('what throws in a frame is told once, and the game goes on', async () => {
  const { page, faults } = await play(browser);
  await page.evaluate(() => {
    const game = window.__game!;
    game.onSubstep = () => {
      throw new Error('outside force');
    };
    const broken = game.spawn(3, 0);
    broken.update = () => {
      throw new Error('no mind');
    };
    game.spawn(-3, 0);
  });
  const times = () => page.evaluate(() => window.__game!.creatures.map((c) => c.time));
  await walkNorth(page, -8);
  const [broken, sound] = await times();
  expect(broken).toBe(0);
  expect(sound).toBeGreaterThan(0.1);
  expect(faults.map((fault) => /outside force|no mind/.exec(fault)?.[0]).sort()).toEqual([
    'no mind',
    'outside force',
  ]);
});

test('a page that was hidden for a minute comes back calm', async () => {
  const { page, faults } = await play(browser);
  await page.keyboard.down('KeyW');
  const seen = await page.evaluate(async () => {
    const game = window.__game!;
    const person = game.spawn(0, 0);
    const state = () => ({ time: game.simTime, z: game.player.position.z, y: person.rag.x[1] });
    const { requestAnimationFrame } = window;
    while (person.time < 0.5) await new Promise(requestAnimationFrame); // they stand, and have no plans yet
    // A hidden page gets no frames; the next one is stamped a minute later.
    const late = new Promise<FrameRequestCallback>((held) => {
      window.requestAnimationFrame = (frame) => {
        held(frame);
        return 0;
      };
    });
    const frame = await late;
    window.requestAnimationFrame = requestAnimationFrame;
    const before = state();
    frame(performance.now() + 60_000);
    return { before, after: state(), calm: person.state };
  });
  expect(seen.after.time - seen.before.time).toBeLessThanOrEqual(0.0501);
  expect(seen.after.z - seen.before.z).toBeLessThan(0.2);
  expect(seen.after.y).toBeCloseTo(seen.before.y, 2);
  expect(seen.calm).toBe('calm');
  expect(faults).toEqual([]);
});

test('without the pointer the world stands still behind the pause menu, and resuming takes it back', async () => {
  const { page } = await play(browser);
  const menu = page.locator('.qv-pm');
  await page.evaluate(() => document.exitPointerLock());
  await menu.waitFor();
  const time = () => page.evaluate(() => window.__game!.simTime);
  const stopped = await time();
  await page.keyboard.press('KeyE'); // in play without a menu any key would go on
  await frames(page, 5);
  expect(await time()).toBe(stopped);
  await menu.locator('.resume').click();
  await expect.poll(time, PATIENT).toBeGreaterThan(stopped);
  expect(await menu.isVisible()).toBe(false);
});
