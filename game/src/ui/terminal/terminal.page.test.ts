/*
 * Plays the terminal through in a real browser, where focus, pointer lock and the submitting of
 * forms are the browser's own. One test uses keyboard and mouse, the other the touch layout; they
 * share one browser, and each gets its page from play(). What happened is read from the game's
 * globals inside the page, and polled where the pointer lock may change a little later. Both end
 * by checking that the page reported no faults.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { frames, PATIENT, play } from '../../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

/**
 * `writes` compares the focused element with the field itself, so focus elsewhere in the panel
 * does not count. `plays` is whether the game has the pointer.
 */
const state = (page: Page) =>
  page.evaluate(() => {
    const { terminal, input, pauseMenu } = window.__game!;
    const writes = document.activeElement === terminal?.panel.field;
    return { open: terminal?.open, writes, plays: input.locked, paused: pauseMenu.open };
  });
const noClip = (page: Page) => page.evaluate(() => window.__S!.debug.noClip);

test('with real keys: the backquote key opens it, Enter completes and runs, and after Escape play goes on', async () => {
  const { page, faults } = await play(browser);
  const read = () => state(page);
  const { keyboard } = page;
  await keyboard.press('Backquote');
  await expect.poll(read, PATIENT).toEqual({ open: true, writes: true, plays: false, paused: false });
  await page.locator('.qv-term .log').click(); // and types on
  await keyboard.type('/no');
  // The first Enter only turns "/no" into "/noclip "; the flag must still be off until the second.
  await keyboard.press('Enter');
  expect(await page.locator('.qv-term input').inputValue()).toBe('/noclip ');
  expect(await noClip(page)).toBe(false);
  await keyboard.press('Enter');
  expect(await noClip(page)).toBe(true);

  // A double click selects one word, and which one depends on where the middle of the entry falls,
  // so either will do. It must survive the click listener that otherwise focuses the field.
  await page.locator('.qv-term .log').getByText('noclip = true').dblclick();
  expect(await page.evaluate(() => String(getSelection()))).toMatch(/noclip|true/);
  await keyboard.press('Escape');
  // Frames pass before the check, so that a pause menu opened by the same Escape would show.
  // `plays` is left out there: the lock is expected only after the next key.
  await frames(page);
  expect(await read()).toMatchObject({ open: false, paused: false });
  await keyboard.press('KeyW');
  await expect.poll(read, PATIENT).toMatchObject({ plays: true, paused: false });

  await keyboard.press('Backquote');
  await expect.poll(read, PATIENT).toMatchObject({ open: true, plays: false });
  await page.mouse.click(500, 60); // on the game
  await expect.poll(read, PATIENT).toEqual({ open: false, writes: false, plays: true, paused: false });
  expect(faults).toEqual([]);
});

test('with fingers: from the pause menu to the line, Send runs it, and Close plays on', async () => {
  const before = () => localStorage.setItem('quv.prefs', '{"touch":"on"}');
  const { page, faults } = await play(browser, { width: 844, height: 390, before });
  await page.evaluate(() => window.__game!.input.virtualEscape());
  await page.locator('.qv-pm .tab', { hasText: 'Terminal' }).click();
  expect(await state(page)).toEqual({ open: true, writes: true, plays: false, paused: false });
  const field = page.locator('.qv-term input');
  // requestSubmit fires the submit event, as a phone's Enter does; submit() would skip the
  // listener and leave the page.
  const send = () => field.evaluate((el: HTMLInputElement) => el.form?.requestSubmit());
  await page.keyboard.type('/nocl');
  // "/nocl" has to leave a single row, since a Playwright click refuses a locator that matches
  // several.
  await page.locator('.qv-term .list div').click();
  expect(await field.inputValue()).toBe('/noclip ');
  await send();
  expect(await noClip(page)).toBe(true);
  await page.getByRole('button', { name: 'Close' }).click();
  expect(await state(page)).toEqual({ open: false, writes: false, plays: true, paused: false });
  expect(faults).toEqual([]);
});
