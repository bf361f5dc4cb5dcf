/*
 * Draws painted tiles in a real browser and judges the pixels: how blood looks at different ages,
 * and how dark thick soot is. One server and one browser serve both tests, while each picture gets
 * a page of its own, which is drawn at one moment, read back and closed. The tests compare shares
 * and means, so that small differences between single pixels don't matter.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../../tools/look/browser';
import { type Served, serveStage } from '../../../../../tools/look/build-and-serve';
import { openPage } from '../../../../../tools/look/open-page';

let served: Served;
let browser: Browser;

beforeAll(async () => {
  [served, browser] = await Promise.all([serveStage('stains'), launchBrowser()]);
});
afterAll(async () => {
  await browser.close();
  await served.close();
});

const SIDE = 160; // px
const FRESH = -1.125; // m
const OLD = 0.675; // ten minutes

const drops = (clock: number, x: number, speed = 1) =>
  onTiles('drops', `clock=${clock}&x=${x}&speed=${speed}`);

/** Red, green and blue of each pixel, looking at white tiles from close up. */
async function onTiles(mark: string, more: string): Promise<number[][]> {
  const before = () => localStorage.setItem('quv.prefs', '{"quality":"custom","vBlood":"2048"}');
  const url = `${served.url}stage.html?on=tiles&mark=${mark}&from=close&${more}`;
  const { page, faults } = await openPage(browser, url, 'stageAt', { width: SIDE, height: SIDE, before });
  // Draws and reads within one call, since a WebGL canvas may lose its picture once the browser
  // has shown it.
  const picture = await page.evaluate(() => {
    window.stageAt?.(0.1);
    const view = document.querySelector('canvas')!;
    const pen = new OffscreenCanvas(view.width, view.height).getContext('2d')!;
    pen.drawImage(view, 0, 0);
    return [...pen.getImageData(0, 0, view.width, view.height).data];
  });
  await page.close();
  expect(faults).toEqual([]);
  // Four bytes a pixel, of which alpha is dropped: bytes 4 to 6 become pixel 1.
  return Array.from({ length: picture.length / 4 }, (_, i) => picture.slice(4 * i, 4 * i + 3));
}

/**
 * White and grey have about as much green as red and don't count; 150 against 90 does, 120 against
 * 90 doesn't.
 */
const isBlood = ([r, g]: number[]) => r > 1.5 * g;
const mean = (values: number[]) => values.reduce((a, b) => a + b, 0) / values.length;
const redness = (picture: number[][]) => mean(picture.filter(isBlood).map(([r, g]) => r - g));

test('a fresh drop looks the same after ten seconds of play and after an hour; later it is brown, if it may dry', async () => {
  const [early, late, old, kept] = await Promise.all([
    drops(10, FRESH),
    drops(3600, FRESH),
    drops(3600, OLD),
    drops(3600, OLD, 0),
  ]);
  const blood = early.filter(isBlood).length;
  // Goes through the whole picture, not only the blood, so a stain that grew or moved would count
  // as well.
  const differs = early.filter((pixel, i) => pixel.some((v, k) => Math.abs(v - late[i][k]) > 12)).length;
  expect(blood).toBeGreaterThan(300);
  expect(differs / blood).toBeLessThan(0.02);
  expect(redness(old)).toBeLessThan(0.75 * redness(late));
  expect(redness(kept)).toBeGreaterThan(0.9 * redness(late));
});

test('thick soot is black whatever it lies on, without a pattern', async () => {
  const picture = await onTiles('soot', `x=${FRESH}`);
  // The pixels within 20 px of the picture's centre, clear of the soot's ragged edge.
  const middle = picture.filter(
    (_, i) => Math.hypot((i % SIDE) - SIDE / 2, Math.floor(i / SIDE) - SIDE / 2) < 20,
  );
  const light = middle.map(mean);
  expect(Math.max(...light)).toBeLessThan(70);
  expect(Math.max(...light) - Math.min(...light)).toBeLessThan(35);
});
