/*
 * Plays the game in a real browser, from the title screen until a player who was struck down can
 * walk again. One browser is launched beforehand and closed at the end. Keys are real key presses,
 * and most steps wait for the page's own text or state before the next.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { frames, PATIENT, visit } from '../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

/** Somebody who has signed, and is offline when the page opens. */
function offline(): void {
  sessionStorage.setItem('quv.signed', '1');
  const { fetch } = window;
  let refusals = 3;
  // Only https requests use up a refusal: the first three fail, and from the fourth on they reach
  // the real fetch.
  window.fetch = (asked, how) =>
    String(asked).startsWith('https:') && refusals-- > 0 ? Promise.reject(new Error()) : fetch(asked, how);
}

const now = (page: Page) =>
  page.evaluate(() => {
    const { player, playerDown, mainMenu } = window.__game!;
    const { x, z } = player.position;
    return { at: [x, z], down: playerDown, menu: mainMenu.active };
  });

test('the title screen tells the effect of the day; in my turn the player lies still for 3 s, and is whole again', async () => {
  const { page, faults } = await visit(browser, 'npc=0&gate=0', { before: offline });
  const { keyboard } = page;
  const panel = page.locator('.qv-dfx');
  await panel.locator('header').click();
  await keyboard.press('ArrowDown'); // to Start
  await panel.getByRole('button', { name: 'Retry' }).focus();
  await keyboard.press('Enter');
  await panel.getByText('Incendiary Rounds').waitFor();
  // Enter on the focused button must not reach the menu as well, or the game would have started
  // here.
  expect((await now(page)).menu).toBe(true);
  await keyboard.press('Enter');
  await page.waitForFunction(() => window.__game!.input.locked && !window.__game!.mainMenu.active);

  await keyboard.press('Backquote');
  await page.waitForFunction(() => !window.__game!.input.locked); // nobody types faster than that
  await keyboard.type('/myturn true');
  await keyboard.press('Enter');
  await keyboard.press('Escape');
  await page.waitForFunction(() => window.__game!.input.locked);
  const hp = page.locator('.qv-hp');
  await hp.getByText('200').waitFor();
  // More than the 200 points on the panel, so a single hit is enough.
  await page.evaluate(() => window.__game!.playerHit!({ kind: 'blast', dmg: 250 }));
  await hp.getByText('Down: back up in 3 s').waitFor();
  const fell = await now(page);
  await keyboard.down('w');
  await frames(page, 20);
  await keyboard.up('w');
  await hp.getByText('200').waitFor();
  // The same x and z as after the fall: holding W for 20 frames moved nobody.
  expect(await now(page)).toEqual({ ...fell, down: false });
  await keyboard.down('w');
  await expect.poll(async () => (await now(page)).at, PATIENT).not.toEqual(fell.at);
  await keyboard.up('w');
  expect(faults).toEqual([]);
});
