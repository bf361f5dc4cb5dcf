/*
 * Plays the game in a real browser and checks the body camera by what reaches the canvas and by
 * the angles between aim, view and gun. One browser serves the whole run: opened before the test,
 * closed after it. The test first measures a corner without the effect, because later readings are
 * judged against that value, then switches the effect on, moves the mouse and finally makes the
 * effect throw.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { PATIENT, play } from '../../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

/** Brightness at a place of the window, 0..255, read while the picture is still there. */
const brightness = (page: Page, x: number, y: number) =>
  page.evaluate(
    async ([x, y]) => {
      await new Promise(requestAnimationFrame); // the game's own callback has just drawn
      const { renderer } = window.__game!;
      if (renderer.getRenderTarget()) return -1; // not on the screen
      const gl = renderer.getContext();
      const { width, height } = renderer.domElement;
      const pixel = new Uint8Array(4);
      // WebGL counts rows from the bottom, so on a canvas of 320 x 200 the place 0.02, 0.97 is
      // column 6, row 194, near the upper left corner.
      gl.readPixels(x * width, y * height, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
      return Math.max(pixel[0], pixel[1], pixel[2]);
    },
    [x, y],
  );

/** rad between where the player aims and where they look, and where the gun is seen to point. */
const aim = (page: Page) =>
  page.evaluate(async () => {
    await new Promise(requestAnimationFrame);
    const { player, camera, vm } = window.__game!;
    const aimed = player.aimQuat(camera.quaternion.clone());
    // Turning the gun's camera one way moves its picture the other way, hence the inverse.
    const gun = camera.quaternion.clone().multiply(vm.camera.quaternion.clone().invert());
    return { view: aimed.angleTo(camera.quaternion), gun: aimed.angleTo(gun) };
  });

test('the body camera darkens the corners and lets the gun aim aside; a frame that fails in it does not take the screen away', async () => {
  const { page, faults } = await play(browser, { width: 320, height: 200, picture: true });
  const sky = () => brightness(page, 0.02, 0.97);
  const plain = await sky();
  expect(plain).toBeGreaterThan(100);
  await page.evaluate(() => {
    window.__S!.player.bodycam = true;
  });
  await expect.poll(sky, PATIENT).toBeLessThan(0.7 * plain);
  expect(await brightness(page, 0.5, 0.9)).toBeGreaterThan(100);
  await page.mouse.move(200, 100);
  await expect.poll(async () => (await aim(page)).view, PATIENT).toBeGreaterThan(0.01);
  expect((await aim(page)).gun).toBeLessThan(0.001);
  await page.evaluate(() => {
    // Switches the setting off before it throws, so that later frames can bring the corner back to
    // exactly its first value.
    window.__game!.bodycamPost.end = () => {
      window.__S!.player.bodycam = false;
      throw new Error('no lens');
    };
  });
  await expect.poll(sky, PATIENT).toBe(plain);
  expect(faults.filter((fault) => !fault.includes('no lens'))).toEqual([]);
});
