import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { type Served, serveStage } from '../../../../tools/look/build-and-serve';
import { openPage } from '../../../../tools/look/open-page';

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

test('a sound 34 m to the right comes late, from the right and dull; a pillar takes most of it', async () => {
  const [open, behind] = await page.evaluate(async () => {
    const { hear, powerAbove, rms, worldOf } = window.soundScene!;
    const blow = { pos: { x: 34, y: 1.6, z: 0 }, dur: 0.2, send: 0, jit: 0 };
    const listen = async (pillar: boolean) => {
      const world = worldOf((_x, _y, _z, dx) => (pillar && dx > 0.9 ? 10 : Number.POSITIVE_INFINITY));
      const { left, right, rate } = await hear(0.5, (a) => a.play(a.noise, blow), { world });
      const loud = Math.max(...right);
      return {
        delay: right.findIndex((x) => Math.abs(x) > 0.1 * loud) / rate,
        left: rms(left),
        right: rms(right),
        treble: powerAbove(right, rate, 9000),
        brilliance: powerAbove(right, rate, 3000),
      };
    };
    return [await listen(false), await listen(true)];
  });
  expect(open.delay).toBeCloseTo(0.105, 1.9); // 99 ms, and the limiter's 6
  expect(open.right).toBeGreaterThan(1.4 * open.left);
  expect(open.treble).toBeLessThan(0.2);
  expect(behind.right / open.right).toBeLessThan(0.4);
  expect(behind.brilliance).toBeLessThan(0.3 * open.brilliance);
});

test('a lone wall 30 m away answers after 0.175 s', async () => {
  const answer = await page.evaluate(async () => {
    const { hear, worldOf, camera } = window.soundScene!;
    const world = worldOf((_x, _y, _z, dx) => (dx > 0.99 ? 30 : Number.POSITIVE_INFINITY));
    const play = (a: Parameters<Parameters<typeof hear>[1]>[0], t: number) => {
      if (t === 0) a.listen(camera);
      else a.play(a.noise, { dur: 0.01, send: 0, echo: 1 });
    };
    const { right, rate } = await hear(2, play, { world }, [0, 1.5]);
    const after = right.subarray(Math.round(1.56 * rate));
    const loud = Math.max(...after);
    return { loud, delay: 0.06 + after.findIndex((x) => x > 0.3 * loud) / rate };
  });
  expect(answer.loud).toBeGreaterThan(0.005);
  expect(answer.delay).toBeCloseTo(0.18, 1.9);
});

test('stopped time sinks the world to 0.45 of its level and takes its treble; it comes back', async () => {
  const levels = await page.evaluate(async () => {
    const { hear, rms } = window.soundScene!;
    const { left, rate } = await hear(
      6,
      (a, t) => {
        if (t === 0) a.play(a.noise, { loop: true, lp: 60, jit: 0, send: 0 });
        else a.timeStop(t === 1);
      },
      {},
      [0, 1, 3.5],
    );
    return [0.5, 3, 5.5].map((t) => rms(left.subarray(t * rate, (t + 0.5) * rate)));
  });
  expect(levels[1] / levels[0]).toBeCloseTo(0.45, 1.3);
  expect(levels[2] / levels[0]).toBeCloseTo(1, 1);
});

test('a weak blast after a strong one does not give the hearing back', async () => {
  const muffled = await page.evaluate(async () => {
    const { hear } = window.soundScene!;
    const heard: number[] = [];
    await hear(
      4,
      (a, t) => {
        if (t === 0) a.deafen(0.8);
        else if (t < 1) a.deafen(0.16);
        else heard.push(a.muffle.frequency.value);
      },
      {},
      [0, 0.5, 1, 3.5],
    );
    return heard;
  });
  expect(muffled[0]).toBeCloseTo(180, -1);
  expect(muffled[1]).toBeGreaterThan(1000);
});

test('a voice that is stopped during its planned fade does not rise again', async () => {
  const [before, after] = await page.evaluate(async () => {
    const { hear, rms } = window.soundScene!;
    let voice: { stop(fade?: number): void } | null = null;
    const { left, rate } = await hear(
      1,
      (a, t) => {
        if (t === 0) voice = a.play(a.noise, { dur: 0.45, fade: 0.4, send: 0, jit: 0 });
        else voice?.stop(0.3);
      },
      {},
      [0, 0.35],
    );
    return [0.31, 0.36].map((t) => rms(left.subarray(t * rate, (t + 0.04) * rate)));
  });
  expect(after).toBeLessThan(before);
});

test('a crowd of sounds keeps to its limits, and gives everything back', async () => {
  const counts = await page.evaluate(async () => {
    const { hear } = window.soundScene!;
    const counts: number[][] = [];
    let audio: Parameters<Parameters<typeof hear>[1]>[0] | null = null;
    await hear(
      2,
      (a, t) => {
        audio = a;
        const pos = { x: 3, y: 1.6, z: 0 };
        if (t === 0) for (let n = 0; n < 80; n++) a.play(a.noise, { pos });
        counts.push([a.voices.filter(({ stopped }) => !stopped).length, a._hrtf]);
      },
      {},
      [0, 1.5],
    );
    await new Promise((done) => setTimeout(done, 50));
    const a = audio as Audio | null;
    counts.push([a?.voices.length ?? -1, a?._hrtf ?? -1]);
    return counts;
    type Audio = Parameters<Parameters<typeof hear>[1]>[0];
  });
  expect(counts[0]).toEqual([56, 14]);
  expect(counts.at(-1)).toEqual([0, 0]);
});
