/*
 * Checks with simulated fingers that sliders don't get in the way of scrolling. For each page in
 * turn it swipes up or down from a few grips and expects the page to move and the stored values to
 * stay; then it drags a slider sideways, expects a change, and cancels the touch to see it undone.
 * Last, a mouse holds a bar while its panel closes. The pages are opened in order within one
 * running game, and each opener leaves the one before.
 */
import type { Browser, Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { frames, play } from '../main/trial';
import { Fingers } from './touch/trial-fingers';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

/** Each runs in the page, and opens one that scrolls. */
const PAGES: readonly (() => void)[] = [
  function person() {
    const { pauseMenu, input } = window.__game!;
    input.virtualEscape();
    pauseMenu.setTab(3);
    document.querySelector<HTMLElement>('.qv-cu .thing')?.click();
    document.querySelector<HTMLElement>('[data-tab=body]')?.click();
  },
  function bullet() {
    document.querySelector<HTMLElement>('.qv-cu .back')?.click();
    // The third thing in the list, so at least three must be there.
    document.querySelectorAll<HTMLElement>('.qv-cu .thing')[2].click();
  },
  function debugMenu() {
    const { pauseMenu, debugMenu } = window.__game!;
    pauseMenu.hide();
    debugMenu?.toggle(true);
    // A passive menu has `pointer-events: none`, and the fingers would go through it.
    debugMenu?.setPassive(false);
  },
  function settings() {
    const { debugMenu, settingsPanel } = window.__game!;
    debugMenu?.toggle(false);
    settingsPanel.show();
    settingsPanel.el.querySelector<HTMLElement>('[data-value=never]')?.click(); // from now on they are stored
  },
];
const SLIDERS = 'input[type=range]:visible, .qv-set .bar:visible';

/** All that a slider may change. */
const kept = (page: Page) => page.evaluate(() => JSON.stringify([{ ...localStorage }, window.__S]));

async function show(el: Locator): Promise<void> {
  await el.evaluate((el) => el.scrollIntoView({ block: 'center' }));
  await frames(el.page(), 3);
}

/** px, of all that lies around the element. */
const scrolled = (el: Locator) =>
  el.evaluate((el) => {
    // Which ancestor scrolls differs from page to page, so all of them are added up.
    let sum = 0;
    for (let at = el.parentElement; at; at = at.parentElement) sum += at.scrollTop;
    return sum;
  });

test('a swipe that begins on a slider or a figure scrolls the page and changes nothing', async () => {
  const before = () => localStorage.setItem('quv.prefs', '{"touch":"on"}');
  const { page, faults } = await play(browser, { width: 640, height: 360, before });
  const fingers = new Fingers(page);
  /** From the middle of it, in steps of so many px, and stays there. */
  const go = async (el: Locator, dx: number, dy: number) => {
    const { x, y, width, height } = (await el.boundingBox())!;
    const [fromX, fromY] = [x + width / 2, y + height / 2];
    await fingers.press('thumb', fromX, fromY);
    // Six steps. With 1 and 10 px a step the finger ends 6 px aside but 60 px up or down, which by
    // the rule in drag.ts is no drag; with 5 and 1 it counts from the second step, at 10 px
    // against 2.
    for (let n = 1; n < 7; n++) await fingers.move('thumb', fromX + n * dx, fromY + n * dy);
    await frames(page);
  };
  for (const open of PAGES) {
    await page.evaluate(open);
    const grips = await page.locator(`${SLIDERS}, .qv-person canvas:visible`).all();
    for (const grip of grips.slice(0, 3)) {
      await show(grip);
      const [was, from] = [await kept(page), await scrolled(grip)];
      // The finger travels 60 px: downwards if the page has that much to scroll back, otherwise
      // upwards, to scroll further on.
      await go(grip, 1, from > 60 ? 10 : -10);
      await fingers.lift('thumb');
      expect(await scrolled(grip), open.name).not.toBe(from);
      expect(await kept(page)).toBe(was);
    }

    // Along it, it moves; but a call comes in
    const slider = page.locator(SLIDERS).first();
    await show(slider);
    const was = await kept(page);
    // `go` leaves the finger down, so the change is seen before the cancel takes it back.
    await go(slider, 5, 1);
    expect(await kept(page), open.name).not.toBe(was);
    await fingers.cancel();
    await frames(page);
    expect(await kept(page)).toBe(was);
  }

  // The panel slides away from under a mouse that still holds a bar
  const bar = (await page.locator(SLIDERS).first().boundingBox())!;
  await page.mouse.move(bar.x + 30, bar.y + bar.height / 2);
  await page.mouse.down();
  // Taken after the press, because a mouse changes the value as soon as it goes down. What follows
  // must add nothing to that.
  const was = await kept(page);
  await page.keyboard.press('Escape');
  await page.locator('.qv-set').waitFor({ state: 'hidden' });
  await page.mouse.up();
  expect(await kept(page)).toBe(was);
  expect(faults).toEqual([]);
});
