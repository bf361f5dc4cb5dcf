/*
 * Plays the maze in a real browser page with real mouse and key events, and reads or sets the
 * state of the game through `window.__game`. One browser is launched for the file and closed at
 * its end. The steps of the test build on each other: the click ends the intro, W then leads over
 * the border, and the walk into a pit comes last because it leaves this page for the main menu.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { PATIENT, visit } from '../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

test('the maze waits for the click, W leads over its border without a jump, and down a pit to the main menu', async () => {
  const { page, faults } = await visit(browser, 'map=backrooms&npc=0&play=1');
  await page.waitForTimeout(500);
  expect(await page.evaluate(() => window.__game!.backrooms!.intro.time)).toBe(0);
  await page.mouse.click(320, 200);
  await expect.poll(() => page.evaluate(() => window.__game!.backrooms!.intro.over), PATIENT).toBe(true);

  // Here the car gets its body long after the first picture, and is wrecked with it
  const lamps = () =>
    page.evaluate(() => window.__game!.cars[0].lights.filter(({ broken }) => broken).length);
  await expect.poll(lamps, PATIENT).toBe(3);

  await page.evaluate(() => {
    const game = window.__game!;
    // One metre short of the border at x = 32 and facing +x. Past it x goes on from -32, so a
    // negative x tells that the player is over.
    game.placePlayer({ x: 31, y: 0, z: 9.5 }, -Math.PI / 2);
    game.spawn(32.5, 10.6, Math.PI / 2).stayPut = true;
    document.exitPointerLock(); // as the browser does at Escape: no menu opens here, and any key goes on
  });
  await page.waitForFunction(() => !window.__game!.input.locked);
  await page.keyboard.down('KeyW');
  await page.waitForFunction(() => window.__game!.player.position.x < 0);
  await page.keyboard.up('KeyW');
  const seen = await page.evaluate(() => {
    const { player, camera, creatures } = window.__game!;
    const { rag } = creatures.find(({ phys }) => !phys.dead)!; // others lie here already
    // `rag.px` is where the point was a step ago. Had only `rag.x` been moved to the other copy,
    // the two would lie 64 m apart.
    return { x: player.position.x, eye: camera.position.x, person: rag.x[0], behind: rag.px[0] - rag.x[0] };
  });
  expect(seen.x).toBeCloseTo(-31.5, -0.5);
  expect(seen.eye).toBeCloseTo(seen.x, 0);
  expect(seen.person).toBeCloseTo(-31.5, -0.5);
  expect(seen.behind).toBeCloseTo(0, 1);

  await page.evaluate(() => {
    const { backrooms, placePlayer, player } = window.__game!;
    const { x, z } = backrooms!.nearestPit(player.position)!;
    placePlayer({ x: x - 1.3, y: 0, z }, -Math.PI / 2);
  });
  await page.keyboard.down('KeyW');
  await page.waitForURL((url) => !url.searchParams.has('map'));
  await page.waitForFunction(() => window.__game?.mainMenu?.active);
  expect(faults).toEqual([]);
});
