// How loud the game's sounds are beside each other, in a hall, with all recordings.

import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { type Served, serveStage } from '../../../../tools/look/build-and-serve';
import { openPage } from '../../../../tools/look/open-page';

/**
 * Set up once and shared by all tests, which therefore measure one after another on the same page.
 */
let served: Served;
let browser: Browser;
let page: Page;

beforeAll(async () => {
  [served, browser] = await Promise.all([serveStage('sound'), launchBrowser()]);
  // The page can be opened only now, as it needs both the browser and the address of the server.
  ({ page } = await openPage(browser, `${served.url}stage.html?silent=1`, 'stageAt'));
});
afterAll(async () => {
  await browser.close();
  await served.close();
});

interface Measured {
  level: number; // dB, as the ear weighs it
  peak: number;
  peakAt: number; // ms after it begins
  fall: number; // dB from its first 2 ms to those after 20 ms
  high: number; // share of its power above 1 kHz
}

/**
 * It is handed to the page as data, so it holds plain values only, no functions. A shot is written
 * as its kind and its sound, with a space between.
 */
type Event =
  | { shot: string; quiet?: boolean }
  | {
      name: 'bat' | 'fist' | 'hit' | 'step' | 'man' | 'woman' | 'horn' | 'chime' | 'panic';
      at?: number;
      kind?: string;
    };

/** Plays an event `at` m ahead of the listener. */
function measure(event: Event): Promise<Measured> {
  // This function runs inside the page, not in the test: it can't use variables from outside, only
  // `e` and what the page has on its window. The result must be plain data for the way back.
  return page.evaluate(async (e) => {
    const { hear, worldOf, camera, earLevel, powerAbove, rms } = window.soundScene!;
    const world = worldOf((_x, _y, _z, _dx, dy) => (Math.abs(dy) > 0.9 ? 8 : 14));
    // Ahead is negative z. Events without `at`, and all shots, are placed half a metre away.
    const pos = { x: 0, y: 1.6, z: -('at' in e ? (e.at ?? 1) : 0.5) };
    const start = 0.6; // s
    // Called at 0, 0.3 and 0.6 s. The first call places the listener, which everything after it
    // relies on. A horn is also pressed then and let go at 0.3 s, so the press that is measured is
    // its second.
    const play: Parameters<typeof hear>[1] = (a, t) => {
      if (t === 0) {
        a.listen(camera, 1);
        if ('name' in e && e.name === 'horn') a.carHorn(true, pos, 'car');
      } else if (t < start) a.carHorn(false, pos, 'car');
      else if ('shot' in e) {
        const [kind, snd] = e.shot.split(' ');
        a.gunshot(1, { kind, snd, pos, suppressed: e.quiet });
      } else if (e.name === 'bat') a.bat(pos, true, false);
      else if (e.name === 'fist') a.punch(pos, 1);
      else if (e.name === 'hit') a.bodyHit(pos, { E: 500 });
      else if (e.name === 'step') a.footstep();
      else if (e.name === 'horn') a.carHorn(true, pos, e.kind);
      else if (e.name === 'chime') a.carBell(a, true, pos);
      else if (e.name === 'panic') a.panic();
      else a.scream(pos, e.name === 'man' ? 'm' : 'f', 'terror', 1);
    };
    const voices = 'name' in e && (e.name === 'man' || e.name === 'woman');
    const tones = 'name' in e && ['horn', 'chime', 'panic'].includes(e.name);
    // Shots and blows run with recordings and `ready`, tones with recordings but without `ready`,
    // and screams with `voices` alone.
    const hearing = { world, recordings: !voices, ready: !voices && !tones, voices };
    const { left, rate } = await hear(2.2, play, hearing, [0, 0.3, start]);
    // Starts 50 ms before the event, which cuts off the earlier press of the horn but can't clip
    // the event's own beginning.
    const heard = left.slice(Math.round((start - 0.05) * rate));
    let top = 0;
    heard.forEach((x, i) => {
      if (Math.abs(x) > Math.abs(heard[top])) top = i;
    });
    const peak = Math.abs(heard[top]);
    // The sound begins where it first passes a tenth of its peak. Times are counted from here, so
    // silence before it or a delay on the way doesn't spoil `peakAt` and `fall`.
    const first = heard.findIndex((x) => Math.abs(x) > 0.1 * peak);
    const part = (ms: number) => {
      const from = first + Math.round((ms * rate) / 1000);
      // The level of 2 ms, which are 96 samples at 48 kHz. The tiny addend keeps the logarithm
      // finite: pure silence gives -180 dB.
      return 20 * Math.log10(rms(heard.subarray(from, from + rate / 500)) + 1e-9);
    };
    return {
      level: earLevel(heard, rate),
      peak,
      peakAt: (1000 * (top - first)) / rate,
      fall: part(0) - part(20),
      high: powerAbove(heard, rate, 1000),
    };
  }, event);
}

test.each(['rifle ak', 'shotgun shotgun', 'sniper barrett', 'pistol glock'])(
  'a shot of %s is a bang: it peaks at once and falls; its suppressor takes the snap off',
  async (shot) => {
    const bare = await measure({ shot });
    expect(bare.peakAt).toBeLessThan(2);
    expect(bare.fall).toBeGreaterThan(3);
    const quiet = await measure({ shot, quiet: true });
    // The peak must drop by about 3 dB, but the weighed level by more than 5.
    expect(quiet.peak).toBeLessThan(0.7 * bare.peak);
    expect(quiet.level).toBeLessThan(bare.level - 5);
  },
);

test('shot above bat, bat above fist, fist above step; a hit 5 m away is heard beside the own shot', async () => {
  const shot = await measure({ shot: 'pistol glock' });
  const bat = await measure({ name: 'bat' });
  const fist = await measure({ name: 'fist' });
  const step = await measure({ name: 'step' });
  const hit = await measure({ name: 'hit', at: 5 });
  const scream = await measure({ name: 'man', at: 5 });
  expect(shot.level).toBeGreaterThan(bat.level + 1);
  expect(bat.level).toBeGreaterThan(fist.level + 3);
  expect(fist.level).toBeGreaterThan(step.level + 6);
  // It may be softer than the shot, but by less than 17 dB, or the shot would cover it.
  expect(hit.level).toBeGreaterThan(shot.level - 17);
  expect(scream.level).toBeGreaterThan(hit.level); // the voice that follows is not drowned
});

test('men and women scream in voices of their own, and each vehicle has its own horn', async () => {
  const [man, woman] = [await measure({ name: 'man' }), await measure({ name: 'woman' })];
  // A share, not a ratio: if 0.3 of the man's power lies above 1 kHz, the woman needs more than
  // 0.4.
  expect(woman.high).toBeGreaterThan(man.high + 0.1);
  const car = await measure({ name: 'horn', kind: 'car' });
  const electric = await measure({ name: 'horn', kind: 'ev' });
  expect(electric.high).toBeLessThan(0.6 * car.high);
});

test("an open door's chime and the radio's alarm are softer than a horn and than any gun in the hand", async () => {
  const horn = await measure({ name: 'horn', kind: 'car' });
  const softest = await measure({ shot: 'pistol mp5' });
  for (const name of ['chime', 'panic'] as const) {
    const { level } = await measure({ name });
    // The level has to fit a window. With the horn at -18 dB and the gun at -20, it must lie below
    // -21 and above -32: softer than both, yet still heard.
    expect(level, name).toBeLessThan(Math.min(horn.level, softest.level) - 1);
    expect(level, name).toBeGreaterThan(softest.level - 12);
  }
});
