// frame.ts: the running game in a browser: how soon it shows its first picture, how evenly it runs from there, and what
// one frame's step costs and allocates with thirty people in the lab, calm and under fire. How long drawing takes is not
// measured: it belongs to the graphics card, which a headless browser does without.

import type { Browser, Page } from 'playwright-core';
import { launchBrowser } from '../look/browser';
import { serveGame } from '../look/build-and-serve';
import { openPage } from '../look/open-page';
import type { Row } from './rows';
import { frameRows, worstHitch } from './timing';

declare global {
  interface Window {
    __start?: { picture: number; frames: number[] }; // ms: when the cover was lifted, when each frame began
  }
}

const STARTS = 1000; // ms that a browser is busy with itself
const FIRST_PLAY = 6; // s
const FIRST_SHOT = 1.5; // s
const PEOPLE = 30;
const SETTLE = 4; // s until everything has run often enough to be compiled
const SECONDS = 20;
const SHOT_EVERY = 2; // s
const FRAMES = 60 * SECONDS;

export async function benchFrame(): Promise<Row[]> {
  return [...(await start()), ...(await withGame(false, benchSteps))];
}

async function withGame<T>(minify: boolean, work: (browser: Browser, url: string) => Promise<T>): Promise<T> {
  const served = await serveGame(minify);
  const browser = await launchBrowser();
  try {
    return await work(browser, served.url);
  } finally {
    await browser.close();
    await served.close();
  }
}

async function benchSteps(browser: Browser, url: string): Promise<Row[]> {
  return [
    ...(await steps(browser, url, 'calm', '')),
    ...(await steps(browser, url, 'under fire', 'shoot 0,0,0;')),
  ];
}

/**
 * From the moment a running browser is asked for the page until the cover is lifted from the full lab, and how evenly
 * the game runs from then on. A new browser has no shaders in store.
 */
async function start(): Promise<Row[]> {
  const { picture, frames } = await withGame(true, async (browser, url) => {
    const page = await browser.newPage({ viewport: { width: 1280, height: 720 } });
    await page.addInitScript(noteStart);
    await page.goto(elsewhere(url));
    await page.waitForTimeout(STARTS);
    await page.goto(`${url}?play=1`);
    await page.waitForFunction(() => window.__start?.picture);
    await shootOnce(page);
    await page.waitForFunction((s) => performance.now() > window.__start!.picture + 1000 * s, FIRST_PLAY);
    return page.evaluate(() => window.__start!);
  });
  const played = frames.filter((t) => t >= picture && t <= picture + 1000 * FIRST_PLAY);
  return [
    { what: 'first picture', value: picture / 1000, unit: 's (goal: below 3)' },
    {
      what: `slowest frame of the ${FIRST_PLAY} s after it, with a first shot`,
      value: worstHitch([picture, ...played]),
      unit: 'x those beside it (goal: below 3)',
    },
  ];
}

/**
 * Players come from another site, which has a process of its own. From an empty tab the game takes over its process, and
 * stands still for 0.5 s while that tab is cleared away. A file that isn't there won't do: the server sends the game.
 */
function elsewhere(url: string): string {
  const site = new URL('assets/ui/logo.png', url);
  site.hostname = 'localhost';
  return site.href;
}

/** At once: what asks again and again is only heard when the page has time. */
function noteStart(): void {
  const start = {
    picture: 0,
    frames: [] as number[],
    note(t: number) {
      start.frames.push(t);
      requestAnimationFrame(start.note);
    },
  };
  window.__start = start;
  requestAnimationFrame(start.note);
  new MutationObserver((_, observer) => {
    if (!document.querySelector('#boot.off')) return;
    start.picture = performance.now();
    observer.disconnect();
  }).observe(document, { subtree: true, childList: true, attributeFilter: ['class'] });
}

/** The first click only takes the pointer. */
async function shootOnce(page: Page): Promise<void> {
  await page.mouse.click(640, 360);
  await page.waitForTimeout(1000 * FIRST_SHOT);
  await page.mouse.down();
  await page.waitForTimeout(60);
  await page.mouse.up();
}

async function steps(browser: Browser, url: string, mood: string, shot: string): Promise<Row[]> {
  const { page } = await openPage(browser, `${url}?test=bench&npc=0`, '__look');
  await page.evaluate((n) => {
    for (let i = 0; i < n; i++) window.__game?.spawn();
  }, PEOPLE);
  const script = `${shot} wait ${SHOT_EVERY};`.repeat((SETTLE + SECONDS) / SHOT_EVERY);
  await page.evaluate((text) => window.__look?.begin(text), script);
  await page.evaluate((t) => window.__look?.at(t), SETTLE);
  const allocated = await allocations(page);
  const ms = await timeSteps(page, SETTLE + SECONDS);
  const bytes = await allocated();
  await page.close();
  return [
    ...frameRows(`step with ${PEOPLE} people, ${mood}`, ms),
    { what: 'allocated by it', value: bytes / FRAMES / 1024, unit: 'KB per frame' },
  ];
}

/** Plays on to the time t; the milliseconds of each step. */
function timeSteps(page: Page, t: number): Promise<number[]> {
  return page.evaluate((until) => {
    const { nav, input } = window.__game!;
    const { frame } = nav;
    const { endFrame } = input;
    const ms: number[] = [];
    let start = 0;
    // The first and the last thing that a step calls
    nav.frame = () => {
      start = performance.now();
      frame.call(nav);
    };
    input.endFrame = () => {
      endFrame.call(input);
      ms.push(performance.now() - start);
    };
    window.__look?.at(until);
    return ms;
  }, t);
}

/** Begins to sample what the page allocates; the returned function ends that and tells the bytes. */
async function allocations(page: Page): Promise<() => Promise<number>> {
  const session = await page.context().newCDPSession(page);
  await session.send('HeapProfiler.startSampling', {
    samplingInterval: 4096,
    includeObjectsCollectedByMajorGC: true,
    includeObjectsCollectedByMinorGC: true,
  });
  return async () => {
    const { profile } = await session.send('HeapProfiler.stopSampling');
    return profile.samples.reduce((sum, { size }) => sum + size, 0);
  };
}
