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
  /** Without one the page does everything else in a fraction of the time. */
  picture?: boolean;
  /** Runs in the page before anything of its own. */
  before?: () => void;
}

export const PATIENCE = 120_000; // ms, for everything that is awaited on the page: a busy machine is no fault

/** ms that every frame lasts at least, to see what becomes of a test on a machine that can hardly draw. */
const SLOW_FRAMES = Number(process.env.SLOW_FRAMES ?? 0);

/** Resolves once `window` has the field `ready`. */
export async function openPage(
  browser: Browser,
  url: string,
  ready: string,
  { width = 640, height = 400, picture = true, before }: OpenOptions = {},
): Promise<OpenedPage> {
  const page = await browser.newPage({ viewport: { width, height } });
  page.setDefaultTimeout(PATIENCE);
  const faults = collectFaults(page);
  if (SLOW_FRAMES > 0) await page.addInitScript(slowDown, SLOW_FRAMES);
  if (!picture) await page.addInitScript(drawNothing);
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

/** Runs in the page: the graphics card has no shaders and draws nothing, but says that all went well. */
function drawNothing(): void {
  const { ACTIVE_ATTRIBUTES, ACTIVE_UNIFORMS, prototype } = WebGL2RenderingContext;
  const nothing = () => {};
  Object.assign(prototype, {
    compileShader: nothing,
    linkProgram: nothing,
    useProgram: nothing,
    drawArrays: nothing,
    drawArraysInstanced: nothing,
    drawElements: nothing,
    drawElementsInstanced: nothing,
    getProgramParameter: (_program: WebGLProgram, what: number) =>
      what === ACTIVE_UNIFORMS || what === ACTIVE_ATTRIBUTES ? 0 : true,
  });
}

/** Runs in the page: what happens during a frame has to wait for its end, as when the processor draws. */
function slowDown(ms: number): void {
  const { requestAnimationFrame } = window;
  let latest = 0; // several callbacks share a frame
  window.requestAnimationFrame = (callback) =>
    requestAnimationFrame((now) => {
      const end = performance.now() + ms;
      while (now !== latest && performance.now() < end);
      latest = now;
      callback(now);
    });
}
