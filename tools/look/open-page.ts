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
  /**
   * Without one the page does everything else in a fraction of the time; `linked` still has its shaders compiled, so
   * that faults in them are told.
   */
  picture?: boolean | 'linked';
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
  if (picture !== true) await page.addInitScript(drawNothing, picture === 'linked');
  await page.addInitScript(tellDate);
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

/** Runs in the page: it is the same day in every run, and nobody outside is asked for it. */
function tellDate(): void {
  const { fetch } = window;
  window.fetch = (asked, how) =>
    String(asked).endsWith('/cdn-cgi/trace')
      ? Promise.resolve(new Response('ts=1797768000')) // 2026-12-20
      : fetch(asked, how);
}

/**
 * Runs in the page: the graphics card draws nothing, but says that all went well. Unless they are to be linked it has no
 * shaders either. It can tell when one is ready: the game gives a card that can't half a second for each.
 */
function drawNothing(linked: boolean): void {
  const { ACTIVE_ATTRIBUTES, ACTIVE_UNIFORMS, prototype } = WebGL2RenderingContext;
  const { getExtension, getProgramParameter } = prototype;
  const COMPLETION = 0x91b1;
  const nothing = Function.prototype; // does none, and bundlers leave it alone
  Object.assign(prototype, {
    drawArrays: nothing,
    drawArraysInstanced: nothing,
    drawElements: nothing,
    drawElementsInstanced: nothing,
    getExtension(this: WebGL2RenderingContext, name: string): unknown {
      const known = name === 'KHR_parallel_shader_compile';
      return known ? { COMPLETION_STATUS_KHR: COMPLETION } : Reflect.apply(getExtension, this, [name]);
    },
    getProgramParameter(this: WebGL2RenderingContext, program: WebGLProgram, what: number): unknown {
      if (what === COMPLETION) return true;
      if (linked) return getProgramParameter.call(this, program, what);
      return what === ACTIVE_UNIFORMS || what === ACTIVE_ATTRIBUTES ? 0 : true;
    },
  });
  if (!linked)
    Object.assign(prototype, { compileShader: nothing, linkProgram: nothing, useProgram: nothing });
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
