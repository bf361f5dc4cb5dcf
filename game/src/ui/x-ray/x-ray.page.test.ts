/*
 * Plays the x-ray key through in a real browser: short presses toggle the small panel, and a long
 * one opens the inspector, where the picture is turned, zoomed, clicked and wiped. Input goes in
 * as mouse and key events, and results are read from the game object on the window and from the
 * page's text. The steps of the one long test build on each other: the view left by one is the
 * start of the next. As the game answers in its own frames, most results are polled for.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { frames, PATIENT, visit } from '../../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

/**
 * Wider than 940 and 760 px, so neither narrow layout applies and the side column stands beside
 * the picture.
 */
const SIZE = { width: 1100, height: 640 };

/** Somebody stands before the player and has been shot through the chest. */
async function shootSomebody(page: Page): Promise<void> {
  // This function runs inside the page and can use nothing from the test's own scope.
  await page.evaluate(() => {
    const game = window.__game!;
    window.__S!.debug.freezeAI = true;
    game.spawn(0, -6, Math.PI);
    game.debugShootBone(game.creatures[0], game.B.CHEST, 0.05);
    game.player.pitch = -0.12;
  });
}

const panel = (page: Page) =>
  page.evaluate(() => {
    const { xrayPanel, xray, input, simTime } = window.__game!;
    // Plain values are copied out, because the live panel cannot cross from the page to the test.
    const { big, full, closing, yaw, zoom, sel, selS } = xrayPanel;
    return { on: xray.enabled, big, full, closing, yaw, zoom, sel, selS, locked: input.locked, simTime };
  });

/** Where on the page the middle of the first track is drawn. */
const trackOnPage = (page: Page) =>
  page.evaluate(() => {
    // The same projection as in picking, with the view's corner added to get a place on the page.
    const { tracks, chan, camera, bigView } = window.__game!.xrayPanel;
    const { left, top, width, height } = bigView.getBoundingClientRect();
    chan.updateWorldMatrix(true, false); // drawing would do it
    const at = tracks[0].a.clone().lerp(tracks[0].b, 0.5).applyMatrix4(chan.matrixWorld).project(camera);
    return { x: left + (0.5 + 0.5 * at.x) * width, y: top + (0.5 - 0.5 * at.y) * height };
  });

test('X sees through people; held, it opens the inspector, where a shot tells what it was', async () => {
  const { page, faults } = await visit(browser, 'test=x-ray&npc=0', SIZE);
  // Browsers lock the pointer only after a gesture of the user, so a click has to come first.
  await page.mouse.click(320, 200);
  await page.waitForFunction(() => window.__game!.input.locked);
  await shootSomebody(page);
  const small = page.locator('.hud-xrp');
  await page.keyboard.press('KeyX', { delay: 100 });
  await small.waitFor();
  // innerText gives the text as styled, hence the capitals.
  expect(await small.innerText()).toBe('HUMAN');
  await page.keyboard.press('KeyX', { delay: 100 });
  await small.waitFor({ state: 'hidden' });

  // Held: its repeats must not close what it has opened
  await page.keyboard.down('KeyX');
  await expect.poll(() => panel(page), PATIENT).toMatchObject({ on: true, full: true, locked: false });
  // Pressing a key that is already down sends a repeat.
  for (let n = 0; n < 3; n++) await page.keyboard.down('KeyX');
  await page.keyboard.up('KeyX');
  const opened = await panel(page);
  expect(opened.big).toBe(true);

  // Turned sideways, to see the track at its full length, and closer
  await page.mouse.move(200, 250);
  await page.mouse.down();
  // 100 px to the side turn the body by 1 rad, and a wheel step of 300 zooms by e^0.45, about
  // 1.57.
  await page.mouse.move(300, 250, { steps: 4 });
  await page.mouse.up();
  await page.mouse.wheel(0, -300);
  await expect
    .poll(() => panel(page), PATIENT)
    .toMatchObject({ yaw: expect.closeTo(opened.yaw + 1, 5), zoom: expect.closeTo(Math.exp(0.45), 3) });
  expect((await panel(page)).sel).toBe(-1); // a drag is no click

  const side = page.locator('.xrb-side');
  // The turned body must be drawn once before the track's place is read.
  await frames(page);
  const aside = await trackOnPage(page);
  await page.mouse.move(aside.x, aside.y);
  // Another 400 bring the zoom to e^1.05, about 2.86, hence the bound of 2.5.
  await page.mouse.wheel(0, -400);
  await expect.poll(async () => (await panel(page)).zoom, PATIENT).toBeGreaterThan(2.5);
  await frames(page);
  const { x, y } = await trackOnPage(page);
  expect(Math.hypot(x - aside.x, y - aside.y)).toBeLessThan(25); // what lies under the pointer stays there
  await page.mouse.click(x, y);
  await expect.poll(() => side.innerText(), PATIENT).toMatch(/Shot 1.*9mm Pistol.*\d m\/s.*DAMAGED.*lung/s);

  // Wiped away, the track gives way to what lies below it
  const bar = page.locator('.xrb-mask label').last();
  await bar.hover();
  await page.mouse.down();
  // The bar ends 40 px right of the track's middle, and what lies left of it is wiped.
  await page.mouse.move(x + 40, 200, { steps: 4 });
  await page.mouse.up();
  await page.mouse.click(x, y);
  const chosen = await panel(page);
  expect(chosen.sel).toBe(-1);
  expect(chosen.selS).toBeGreaterThanOrEqual(0);
  await expect.poll(() => side.innerText(), PATIENT).toMatch(/Type/);

  expect(chosen.simTime).toBe(opened.simTime); // the world has stood still
  await page.keyboard.press('Escape');
  await page.waitForFunction(() => window.__game!.input.locked);
  await expect.poll(async () => (await panel(page)).simTime, PATIENT).toBeGreaterThan(opened.simTime);
  // Closing the inspector leaves the x-ray view on, so the small panel comes back.
  expect(await panel(page)).toMatchObject({ on: true, big: false });
  await small.waitFor();
  expect(faults).toEqual([]);
});
