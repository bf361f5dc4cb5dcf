// open-page.ts: opens a page of ours and waits until it is ready. What fails on it is told at once, not after
// a time-out.

import type { Browser, Page } from 'playwright-core';

export interface OpenedPage {
  page: Page;
  faults: string[]; // everything that the page has reported as an error
}

export interface OpenOptions {
  width?: number; // px
  height?: number;
  /** Runs in the page before anything of its own. */
  before?: () => void;
}

const PATIENCE = 60_000; // ms, for everything that is awaited on the page: a busy machine is no fault

/** Resolves once `window` has the field `ready`. */
export async function openPage(
  browser: Browser,
  url: string,
  ready: string,
  { width = 640, height = 400, before }: OpenOptions = {},
): Promise<OpenedPage> {
  const page = await browser.newPage({ viewport: { width, height } });
  page.setDefaultTimeout(PATIENCE);
  const faults = collectFaults(page);
  if (before) await page.addInitScript(before);
  const failed = new Promise<never>((_, reject) => {
    page.once('pageerror', () => reject(new Error(`The page failed:\n${faults.join('\n')}`)));
  });
  const opened = async () => {
    await page.goto(url);
    await page.waitForFunction((name) => name in window, ready);
  };
  await Promise.race([opened(), failed]);
  failed.catch(() => {}); // from here on, whoever opened the page reads its faults
  return { page, faults };
}

function collectFaults(page: Page): string[] {
  const faults: string[] = [];
  page.on('pageerror', (error) => faults.push(error.stack ?? error.message));
  page.on('console', (message) => {
    if (message.type() === 'error') faults.push(message.text());
    else if (process.env.LOOK_VERBOSE) console.log(message.text());
  });
  return faults;
}
