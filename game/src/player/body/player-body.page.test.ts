/*
 * Measures in a browser what switching the player's body on adds to a frame's draw calls and
 * shader programs. For one tool after another it counts without the body, with it and without it
 * again, and holds the differences under fixed limits. The tools share one page, so the body must
 * be off again before the next tool's first count.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { frames, play } from '../../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

/** What a frame takes. The least of several: now and then something else in the lab is drawn for a moment. */
async function drawn(page: Page): Promise<{ programs: number; calls: number }> {
  const least = { programs: Number.POSITIVE_INFINITY, calls: Number.POSITIVE_INFINITY };
  for (let n = 0; n < 5; n++) {
    await frames(page, 6);
    const { programs, calls } = await page.evaluate(() => {
      const { info } = window.__game!.renderer;
      return { programs: info.programs!.length, calls: info.render.calls };
    });
    least.programs = Math.min(least.programs, programs);
    least.calls = Math.min(least.calls, calls);
  }
  return least;
}

const take = async (page: Page, tool: string) => {
  await page.evaluate((tool) => {
    window.__game!.tool = tool;
  }, tool);
  await frames(page, 40); // until it has come up
};

const wear = (page: Page, on: boolean) =>
  page.evaluate((on) => {
    window.__S!.player.body = on;
  }, on);

test('with its hair the body takes nine draw calls besides its shadows, and two shaders, whatever it holds', async () => {
  const { page, faults } = await play(browser);
  await page.evaluate(() => {
    window.__game!.world.sun.castShadow = false;
  });
  for (const tool of ['knife', 'pistol', 'fists', 'molotov']) {
    await take(page, tool);
    const before = await drawn(page);
    await wear(page, true);
    // The body may join the scenes only after its shaders are compiled; counted earlier, it would
    // add nothing.
    await page.waitForFunction(() => window.__game!.playerBody?.vmVisible);
    const worn = await drawn(page);
    await wear(page, false);
    const bare = await drawn(page);
    // The larger bare count is the base, so a call that comes or goes without the body isn't
    // charged to it: 40 before, 42 after and 50 worn make 8.
    expect(worn.calls - Math.max(before.calls, bare.calls)).toBeLessThanOrEqual(9);
    expect(worn.programs - bare.programs).toBeLessThanOrEqual(2);
  }
  expect(faults).toEqual([]);
});
