/*
 * Draws the skin stage in a real browser and judges the insides by single pixels and by the number
 * of draw calls. One server and one browser serve all the tests, while each call of draw opens a
 * page of its own, since the query alone decides what is shown. Most tests compare two such
 * pictures that differ in one parameter, so that a change in colour or cost can be laid to it.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { type Served, serveStage } from '../../../../tools/look/build-and-serve';
import { openPage } from '../../../../tools/look/open-page';

let served: Served;
let browser: Browser;

beforeAll(async () => {
  [served, browser] = await Promise.all([serveStage('skin'), launchBrowser()]);
});
afterAll(async () => {
  await browser.close();
  await served.close();
});

/** The picture's colours in a few places, px from its middle to the right and up, and what it took to draw it. */
async function draw(query: string, places: readonly (readonly [number, number])[]) {
  const size = { width: 120, height: 120 };
  const { page, faults } = await openPage(browser, `${served.url}stage.html?${query}`, 'stageAt', size);
  // The picture is set to one fixed moment, so pixels of two pages can be compared.
  await page.evaluate(() => window.stageAt?.(0.2));
  expect(faults).toEqual([]);
  return page.evaluate((places) => {
    const gl = document.querySelector('canvas')!.getContext('webgl2')!;
    const pixel = new Uint8Array(4);
    const colours = places.map(([x, y]) => {
      // WebGL counts from the lower left corner, so 60, half of the canvas, is the middle and a
      // positive y goes up.
      gl.readPixels(60 + x, 60 + y, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
      return [...pixel.subarray(0, 3)];
    });
    const { programs, render } = window.skinScene!;
    return { colours, draws: render.calls, programs: programs?.length ?? 0 };
  }, places);
}

const HOLE = 'wound=defect&site=belly&from=near';

test('a hole takes three draws more, and nothing of the inside is seen beside it', async () => {
  const beside = [
    [0, 40],
    [-25, 0],
    [25, -30],
  ] as const;
  const closed = await draw(HOLE, beside);
  const open = await draw(`${HOLE}&inside=1`, beside);
  expect(open.draws - closed.draws).toBe(3);
  expect(open.colours).toEqual(closed.colours);

  // Five places from -8 to 8 px, 4 px apart.
  const across = Array.from({ length: 5 }, (_, i) => [4 * i - 8, 0] as const);
  const near = await draw('wound=defect&site=belly&from=close&inside=1', across);
  const organs = near.colours.filter(([red, green]) => green > 0.35 * red); // all else there is as red as blood
  expect(organs.length).toBeGreaterThan(1);
});

test('a hole in the brow of a woman with a narrow chin opens neither her jaw nor her sleeves', async () => {
  const places = [
    [6, -17],
    [41, -52],
    [-41, -54],
  ] as const;
  const { colours } = await draw('woman=4&wound=skull&site=brow&from=face&inside=1&bleed=0', places);
  // Blood is far redder than this: a pixel of red 140 and green 60 would fail, as 140 is over 120.
  for (const [red, green] of colours) expect(red).toBeLessThan(2 * green);
});

test('one who is burnt to the bone lets the sky through beside the spine, and takes two draws more', async () => {
  const burnt = 'wound=none&burnt=1&site=belly&from=near';
  const closed = await draw(burnt, [[12, 0]]);
  const open = await draw(`${burnt}&inside=1`, [[12, 0]]);
  // Even the brightest channel is dark here, and below even the darkest one is bright, so no shade
  // of tissue can pass for the sky.
  expect(Math.max(...closed.colours[0])).toBeLessThan(80);
  expect(Math.min(...open.colours[0])).toBeGreaterThan(120);
  expect(open.draws - closed.draws).toBe(4); // two of them into the shadow
});

test('bones part where the skin was cut, not where the ragdoll has its joint', async () => {
  const row = Array.from({ length: 21 }, (_, i) => [i - 10, 0] as const); // across the middle of the thigh
  const boneIn = async (cut: string) => {
    const { colours } = await draw(`wound=none&burnt=1&inside=1&site=thigh&from=near&${cut}`, row);
    return colours.some(([red, , blue]) => red >= blue - 5); // the sky is bluer
  };
  expect(await boneIn('cut=4')).toBe(true);
  expect(await boneIn('cut=4&height=0.15')).toBe(false); // and has dropped
});
