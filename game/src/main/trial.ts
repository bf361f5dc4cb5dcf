// trial.ts: the whole game in a browser, as somebody plays it: for tests.

import type { Browser, Page } from 'playwright-core';
import { inject } from 'vitest';
import { type OpenedPage, type OpenOptions, openPage } from '../../../tools/look/open-page';

/** For `expect.poll`: how soon something happens is up to the machine. */
export const PATIENT = { timeout: 60_000, interval: 20 };

/** Opens the game in an empty lab, and clicks on it. */
export async function play(browser: Browser, options: OpenOptions = {}): Promise<OpenedPage> {
  const { width = 640, height = 400 } = options;
  const opened = await openPage(browser, `${inject('gameUrl')}?npc=0&play=1`, '__game', options);
  await opened.page.mouse.click(width / 2, height / 2);
  await opened.page.waitForFunction(() => window.__game?.input.locked);
  return opened;
}

/** For tests that need no picture: by software one may take a second, and the game waits for it. */
export const stopDrawing = (page: Page) =>
  page.evaluate(() => {
    window.__game!.renderer.render = () => {};
  });
