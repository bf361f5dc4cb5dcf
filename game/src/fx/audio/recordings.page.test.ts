/*
 * Checks the game's recordings in a real browser, since decoding them needs Web Audio. One server,
 * browser and page are shared by the tests that decode. Their callbacks run inside the page and
 * hand back plain numbers, which are then asserted out here. The size test needs no page and reads
 * the files from disk.
 */
import { statSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { type Served, serveStage } from '../../../../tools/look/build-and-serve';
import { openPage } from '../../../../tools/look/open-page';
import { FILES } from './recordings';

let served: Served;
let browser: Browser;
let page: Page;

beforeAll(async () => {
  [served, browser] = await Promise.all([serveStage('sound'), launchBrowser()]);
  ({ page } = await openPage(browser, `${served.url}stage.html?silent=1`, 'stageAt'));
});
afterAll(async () => {
  await browser.close();
  await served.close();
});

test('the game decodes all its recordings and finds the events in them', async () => {
  const found = await page.evaluate(async () => {
    const { hear } = window.soundScene!;
    let heard: unknown;
    const look = (a: Parameters<Parameters<typeof hear>[1]>[0]) => {
      const lists = {
        shells: a.shellCuts,
        hits: a.hitCuts,
        falls: a.fallCuts,
        heavyFalls: a.fallHeavyCuts,
        bones: a.boneCuts,
        stabs: a.stabCuts,
        cracks: a.crackCuts,
        bubbles: a.bubbleCuts,
        carDoors: a.carDoorCuts,
        discharges: a.taserCuts,
        cartridges: a.taserLoadCuts,
      };
      // A list that was never filled gives undefined here, so the comparison fails under that
      // list's name instead of throwing in the page.
      const events = Object.fromEntries(Object.entries(lists).map(([name, cuts]) => [name, cuts?.length]));
      const length = (key: string) => a.samples.get(key)?.duration;
      heard = {
        failed: a.decodeFail,
        events,
        reloads: [length('rocket_rl_normal'), length('rocket_rl_stinger')],
      };
    };
    await hear(0.1, look, { recordings: true });
    return heard;
  });
  expect(found).toEqual({
    failed: [],
    events: {
      shells: 6,
      hits: 4,
      falls: 3,
      heavyFalls: 5,
      bones: 2,
      stabs: 5,
      cracks: 5,
      bubbles: 10,
      carDoors: 3,
      discharges: 2,
      cartridges: 3,
    },
    reloads: [expect.closeTo(3.4, 3), expect.closeTo(4.2, 3)], // as long as the player's hands take
  });
});

test.each([
  { file: 'fire.wav', length: 6 },
  { file: 'A320_inside_loop.mp3', length: 8 },
  { file: 'A320_outside_loop.mp3', length: 6 },
  { file: 'A320_turbulence_loop.mp3', length: 9 },
])('$file runs on without a seam', async ({ file, length }) => {
  const join = await page.evaluate(async (name) => {
    const bytes = await (await fetch(`sound/${name}`)).arrayBuffer();
    // Used only to decode. Decoding resamples to the context's 48 kHz, so below 480 samples are 10
    // ms whatever the file's own rate.
    const b = await new OfflineAudioContext(1, 1, 48_000).decodeAudioData(bytes);
    const x = b.getChannelData(0);
    const n = x.length;
    // Second difference: 0 on a straight line, large at a jump. Indices wrap, so bend(n - 1) takes
    // x[n - 2], x[n - 1] and x[0], as a looping player would meet them.
    const bend = (i: number) => Math.abs(x[(i + 1) % n] - 2 * x[i % n] + x[(i + n - 1) % n]);
    const mean = (from: number, to: number) => {
      let sum = 0;
      for (let i = from; i < to; i++) sum += bend(i);
      return sum / (to - from);
    };
    // The 50 samples next to the seam are left out, or a click would raise the very average it is
    // measured against.
    const sides = (mean(n - 2400, n - 50) + mean(50, 2400)) / 2;
    const edge = Math.max(bend(n - 1), bend(n));
    // Both windows of each ratio hold 480 samples, so the sums need no division by their count.
    const level = (from: number) => Math.hypot(...x.subarray(from, from + 480));
    return {
      length: b.duration,
      click: edge / sides,
      start: level(0) / level(480),
      end: level(n - 480) / level(n - 960),
    };
  }, file);
  // Three digits allow less than 0.0005 s of difference, which is 24 samples at 48 kHz.
  expect(join.length).toBeCloseTo(length, 3);
  expect(join.click).toBeLessThan(8);
  expect(join.start).toBeGreaterThan(0.25); // no silence that a codec has added
  expect(join.end).toBeGreaterThan(0.25);
});

test('the recordings load quickly: 3 MB for all that every player fetches', () => {
  const folder = fileURLToPath(new URL('../../../sound/', import.meta.url));
  // statSync throws for a listed file that does not exist, which fails the test too.
  const sizes = Array.from(FILES.values(), (file) => statSync(folder + file).size);
  expect(sizes.reduce((a, b) => a + b, 0)).toBeLessThan(3e6);
});
