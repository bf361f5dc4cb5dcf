/*
 * Renders one pane on a small stage page, by day and by night, and compares the brightness of its
 * middle pixel: well lit by day, nearly black at night.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { type Served, serveStage } from '../../../tools/look/build-and-serve';
import { openPage } from '../../../tools/look/open-page';

let served: Served;
let browser: Browser;

beforeAll(async () => {
  [served, browser] = await Promise.all([serveStage('doors'), launchBrowser()]);
});
afterAll(async () => {
  await browser.close();
  await served.close();
});

/** Brightness of a pane's middle as it is seen from the side, 0..255. */
async function pane(hour: string): Promise<number> {
  const url = `${served.url}stage.html?of=pane&from=right&${hour}`;
  const { page, faults } = await openPage(browser, url, 'stageAt', { width: 120, height: 80 });
  const seen = await page.evaluate(() => {
    window.stageAt?.(0);
    const gl = document.querySelector<HTMLCanvasElement>('#view')?.getContext('webgl2');
    const pixel = new Uint8Array(4);
    // Read in the same task as the call above, as WebGL may clear the buffer once it has been
    // shown. Without a context the pixel stays 0, which the daytime bound would catch.
    gl?.readPixels(60, 40, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
    return Math.max(pixel[0], pixel[1], pixel[2]);
  });
  expect(faults).toEqual([]);
  await page.close();
  return seen;
}

test('a pane that was put in by day reflects no daylight at night', async () => {
  expect(await pane('day')).toBeGreaterThan(100);
  expect(await pane('night')).toBeLessThan(25);
});
