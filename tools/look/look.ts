// look.ts: takes pictures of the game, or of one thing on the stage, in headless Chromium.

import { copyFile, mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { Browser } from 'playwright-core';
import { launchBrowser } from './browser';
import { serveGame, serveStage } from './build-and-serve';
import { openPage } from './open-page';
import { HELP, type LookOptions, readOptions } from './options';
import { type Moment, makeSheet } from './sheet';

async function look(argv: string[]): Promise<void> {
  // Read before anything is started, so a wrong option costs no browser and no build.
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
    // Files are added only now because the build empties its folder, and before the page opens,
    // since it may ask for them at once.
    if (isFile(options.map)) await copyFile(options.map, join(served.dir, MAP));
    // The word has to open the script or follow a semicolon: "a; pack" counts, "unpack" and
    // "packs" don't.
    if (/(^|;)\s*pack\b/.test(options.script)) await layOutSample(served.dir);
    if (/avatar/.test([options.script, ...options.args].join())) await layOutAvatars(served.dir);
    const [address, ready] = scene ? [stageAddress(options), 'stageAt'] : [gameAddress(options), '__look'];
    const { page, faults } = await openPage(browser, served.url + address, ready, { width, height });
    // The stage has no `__look`, so without given times a scene is pictured once, at 0 s. The game
    // is pictured once too, at the length that `begin` returns.
    const length = await page.evaluate((script) => window.__look?.begin(script) ?? 0, options.script);
    const moments: Moment[] = [];
    for (const t of options.times ?? [length]) {
      const caption = await page.evaluate((at) => window.stageAt?.(at) ?? window.__look?.reach(at) ?? '', t);
      moments.push({ png: await page.screenshot(), label: `${t.toFixed(2)} s  ${caption}` });
    }
    await mkdir(dirname(out), { recursive: true });
    // The sheet is written before the faults are raised, so a failed run still leaves its pictures
    // to look at.
    await writeFile(out, await makeSheet(browser, moments, width));
    console.log(out);
    if (faults.length > 0) throw new Error(`The page reported:\n${faults.join('\n')}`);
  } finally {
    await served.close();
  }
}

/** The weapon pack that the word `pack` installs. */
async function layOutSample(dir: string): Promise<void> {
  // Imported only when a script asks for it, which spares other runs the loading.
  const { sampleZip } = await import('../packs/sample');
  await writeFile(join(dir, 'sample.zip'), await sampleZip());
}

/** Those that people wear for tests. */
async function layOutAvatars(dir: string): Promise<void> {
  const { testAvatar, VERSIONS } = await import('../avatars/test-avatar');
  for (const version of VERSIONS) {
    await writeFile(join(dir, `avatar-${version}.vrm`), await testAvatar(version));
  }
}

const stageAddress = ({ args }: LookOptions) => `stage.html?${new URLSearchParams(args.map(pair))}`;

const MAP = 'map-to-look-at';
/**
 * A dot makes it a path, as in house.glb; a name without one is passed on as a map of the game.
 */
const isFile = (map: string) => map.includes('.');

function gameAddress({ args, map }: LookOptions): string {
  // A file of one's own was copied beside the page as MAP, so the page loads it by that relative
  // name.
  const place = isFile(map) ? { map: 'custom', src: MAP } : { map };
  return `?${new URLSearchParams([...Object.entries({ test: 'look', npc: '0', ...place }), ...args.map(pair)])}`;
}

/** NAME=VALUE, or NAME alone for a switch. */
function pair(text: string): [string, string] {
  // Cut at the first equals sign, so a value may contain more: "a=b=c" gives a and b=c. A bare
  // "away" gives away and 1.
  const cut = text.indexOf('=');
  return cut < 0 ? [text, '1'] : [text.slice(0, cut), text.slice(cut + 1)];
}

function tell(error: unknown): void {
  console.error(error instanceof Error ? error.message : error);
  // Sets the code without ending the process at once, so output that is still pending gets
  // written.
  process.exitCode = 1;
}

// Asked first, so that help is printed even beside options that would be refused.
if (process.argv.includes('--help')) console.log(HELP);
else await look(process.argv.slice(2)).catch(tell);
