/*
 * Runs the game in a real browser and measures the HUD's boxes, since sizes, overlap and clipping
 * exist only after layout. One browser serves both tests, and each opens its own page. The first
 * compares heights between two window sizes; the second fills the HUD with its longest texts and
 * collects every clash as a string, so that a failure names the part. Both end by expecting an
 * empty list of faults from the page.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { frames, play, visit } from '../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

test('in a taller window all that is written grows alike, and the longest list of keys stays inside', async () => {
  const { page, faults } = await play(browser, { width: 1000, height: 900 });
  const heights = async (selector: string) => {
    const found: number[] = [];
    for (const height of [900, 1000]) {
      await page.setViewportSize({ width: 1000, height });
      await frames(page);
      // A missing box counts as 0, which makes the ratio below infinite or NaN and fails the test
      // instead of passing unseen.
      found.push((await page.locator(selector).boundingBox())?.height ?? 0);
    }
    return found;
  };
  await page.evaluate(() => {
    const { interact, camera } = window.__game!;
    // The clone matters: `getWorldDirection` writes into the vector it is given and would
    // otherwise overwrite the camera's position. The result lies one unit ahead, inside the range
    // of 2.
    const ahead = camera.getWorldDirection(camera.position.clone()).add(camera.position);
    interact.add({ pos: ahead, range: 2, label: () => 'press the button', fn() {} });
  });
  await page.locator('.qv-int').waitFor();
  for (const selector of ['.qv-int', '.hud-ammo']) {
    const [low, high] = await heights(selector);
    // One decimal place allows a difference under 0.05, enough for heights rounded to whole
    // pixels.
    expect(high / low).toBeCloseTo(1.25, 1);
  }
  // Some 18000 characters, more than the panel can hold, so its top edge shows whether the height
  // limit works.
  await page.locator('.hud-hint').evaluate((panel) => panel.append('all keys '.repeat(2000)));
  expect((await page.locator('.hud-hint').boundingBox())?.y).toBeGreaterThan(100);

  await page.keyboard.press('Quote');
  await page.locator('.qv-fchint').waitFor();
  const [low, high] = await heights('.qv-fchint');
  expect(high / low).toBeCloseTo(1.25, 1);
  expect(faults).toEqual([]);
});

const LANGUAGES = {
  en: () => localStorage.setItem('quv.prefs', '{"lang":"en"}'),
  zh: () => localStorage.setItem('quv.prefs', '{"lang":"zh"}'),
};

/** Runs in the page, with somebody hurt in the x-ray view: what lies on something else, leaves the window or is cut off. */
function clashes(): string[] {
  const game = window.__game!;
  const { hud, drag } = game;
  const found: string[] = [];
  drag.mode = 'team'; // the longest texts
  for (const [tool, folded] of [
    ['ak', true],
    ['ak', false],
    ['drag', false],
  ] as const) {
    game.tool = tool;
    hud.keysMin = folded;
    // A step of one second outlasts both of the HUD's refresh timers, so the new tool's texts are
    // in place before anything is measured.
    hud.update(1, game);
    // Hidden parts have no height. `.hud-left` only holds other parts, which are checked one by
    // one; itself it would overlap them all.
    const parts = [...hud.el.querySelectorAll<HTMLElement>('.hud > *, .hud-left > *')].filter(
      (el) => el.offsetHeight > 0 && !el.matches('.hud-cross, .hud-left'),
    );
    const boxes = parts.map((el) => el.getBoundingClientRect());
    for (const [i, el] of parts.entries()) {
      const { left, top, right, bottom } = boxes[i];
      const outside = left < 0 || top < 0 || right > innerWidth || bottom > innerHeight;
      const cut = el.scrollHeight > el.clientHeight + 1;
      // Only later parts are compared, so each pair is reported once. An overlap must exceed 1 px
      // both ways: boxes at 0 to 100 and 99.5 to 150 pass.
      const under = parts.filter(
        (_, j) =>
          j > i &&
          Math.min(right, boxes[j].right) - Math.max(left, boxes[j].left) > 1 &&
          Math.min(bottom, boxes[j].bottom) - Math.max(top, boxes[j].top) > 1,
      );
      if (!outside && !cut && under.length === 0) continue;
      found.push(
        `${innerWidth} ${tool} ${el.className}: ${[outside, cut, ...under.map((u) => u.className)]}`,
      );
    }
  }
  return found;
}

test.each(['en', 'zh'] as const)('in no window does one part of it lie on another: %s', async (lang) => {
  const { page, faults } = await visit(browser, 'test=hud&npc=0', { before: LANGUAGES[lang] });
  await page.evaluate(() => {
    const game = window.__game!;
    window.__S!.debug.freezeAI = true;
    window.__S!.sim.slowMo = true;
    game.spawn(0, -6, Math.PI);
    game.player.pitch = -0.12;
    for (const bone of [game.B.CHEST, game.B.SPINE, game.B.THIGH1_L]) {
      game.debugShootBone(game.creatures[0], bone, 0.05);
    }
  });
  await page.keyboard.press('KeyX', { delay: 100 });
  for (const part of ['.hud-xrp', '.hud-vit']) await page.locator(part).waitFor();
  await page.locator('.qv-feed').evaluate((feed) => {
    for (let line = 0; line < 6; line++) feed.append(document.createElement('div'));
    // Overwrites lines already in the feed too, so that all have the same long text.
    for (const line of feed.children) line.textContent = 'Human #12  Impact 12.3 m/s  left arm'; // these stay
  });
  // The first is wider than every width limit in the styles, the second falls under the 1100px one
  // alone, and the last under all of them and the 599px height limit.
  for (const [width, height] of [
    [1920, 1080],
    [1024, 640],
    [640, 400],
  ]) {
    await page.setViewportSize({ width, height });
    await frames(page);
    expect(await page.evaluate(clashes)).toEqual([]);
  }
  await page.keyboard.press('KeyX', { delay: 100 });
  for (const part of ['.hud-xrp', '.hud-vit']) await page.locator(part).waitFor({ state: 'hidden' });
  await frames(page);
  const hidden = await page.locator('.hud-hint').evaluate((el) => el.scrollHeight - el.clientHeight);
  expect(hidden, 'px of the key hints').toBeLessThanOrEqual(1); // they take another form without the panel
  expect(await page.evaluate(clashes)).toEqual([]);
  expect(faults).toEqual([]);
});
