// look.ts: takes pictures of the game, or of one thing on the stage, in headless Chromium.

import { mkdir, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { Browser } from 'playwright-core';
import { launchBrowser } from './browser';
import { serveGame, serveStage } from './build-and-serve';
import { openPage } from './open-page';
import { HELP, type LookOptions, readOptions } from './options';
import { type Moment, makeSheet } from './sheet';

async function look(argv: string[]): Promise<void> {
  const options = readOptions(argv);
  const browser = await launchBrowser(); // before the server, which would keep the process alive without one
  try {
    await takePictures(browser, options);
  } finally {
    await browser.close();
  }
}

async function takePictures(browser: Browser, options: LookOptions): Promise<void> {
  const { scene, width, height, out } = options;
  const served = scene ? await serveStage(scene) : await serveGame();
  try {
    const [address, ready] = scene ? [stageAddress(options), 'stageAt'] : [gameAddress(options), '__look'];
    const { page, faults } = await openPage(browser, served.url + address, ready, { width, height });
    const length = await page.evaluate((script) => window.__look?.begin(script) ?? 0, options.script);
    const moments: Moment[] = [];
    for (const t of options.times ?? [length]) {
      const caption = await page.evaluate((at) => window.stageAt?.(at) ?? window.__look?.at(at) ?? '', t);
      moments.push({ png: await page.screenshot(), label: `${t.toFixed(2)} s  ${caption}` });
    }
    await mkdir(dirname(out), { recursive: true });
    await writeFile(out, await makeSheet(browser, moments, width));
    console.log(out);
    if (faults.length > 0) throw new Error(`The page reported:\n${faults.join('\n')}`);
  } finally {
    await served.close();
  }
}

const stageAddress = ({ args }: LookOptions) => `stage.html?${new URLSearchParams(args.map(pair))}`;

const gameAddress = ({ args, map }: LookOptions) =>
  `?${new URLSearchParams([['test', 'look'], ['map', map], ['npc', '0'], ...args.map(pair)])}`;

/** NAME=VALUE, or NAME alone for a switch. */
function pair(text: string): [string, string] {
  const cut = text.indexOf('=');
  return cut < 0 ? [text, '1'] : [text.slice(0, cut), text.slice(cut + 1)];
}

function tell(error: unknown): void {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}

if (process.argv.includes('--help')) console.log(HELP);
else await look(process.argv.slice(2)).catch(tell);
