// trial.ts: the whole game in a browser, as somebody plays it: for tests.

import type { Browser, Page } from 'playwright-core';
import { inject, onTestFinished } from 'vitest';
import { type OpenedPage, type OpenOptions, openPage, PATIENCE } from '../../../tools/look/open-page';

/** For `expect.poll`: how soon something happens is up to the machine. */
export const PATIENT = { timeout: PATIENCE, interval: 20 };

/**
 * Opens the game for the length of a test: a page left open would slow down the next. Unless the test asks for a
 * picture there is none: by software one may take a second, and the game waits for it.
 */
export async function visit(browser: Browser, query: string, options: OpenOptions = {}): Promise<OpenedPage> {
  const url = `${inject('gameUrl')}?${query}`;
  const opened = await openPage(browser, url, '__game', { picture: false, ...options });
  onTestFinished(() => opened.page.close());
  return opened;
}

/** Opens the game in an empty lab, and clicks on it. */
export async function play(browser: Browser, options: OpenOptions = {}): Promise<OpenedPage> {
  const { width = 640, height = 400 } = options;
  const opened = await visit(browser, 'npc=0&play=1', options);
  await opened.page.mouse.click(width / 2, height / 2);
  await opened.page.waitForFunction(() => window.__game?.input.locked);
  return opened;
}

/** Until the game has seen all that has happened so far, and answered. */
export const frames = (page: Page, count = 2) =>
  page.evaluate(async (count) => {
    for (let n = 0; n < count; n++) await new Promise(requestAnimationFrame);
  }, count);
