/*
 * Takes custom maps through the pause menu in a real browser: import, load, delete, then a reload
 * of an address whose map is gone. It is one long test because each step needs what the last one
 * left in the page's storage.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { yard } from '../../../tools/maps/yard';
import { zip } from '../core/zip';
import { PATIENT, play } from './trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

const text = (words: string) => new TextEncoder().encode(words);

/**
 * An archive with no model in it, only the JSON, which need not be valid.
 */
const map = (json: string) => zip(new Map([['map.json', text(json)]]));

/**
 * Each file fails at a different stage: no archive, an archive without its end, where a zip keeps
 * its directory, a model shorter than it should be, JSON with nothing in it, and JSON that breaks
 * off.
 */
async function badFiles(model: Uint8Array): Promise<[name: string, bytes: Uint8Array, line: RegExp][]> {
  return [
    ['notes.zip', text('no archive at all'), /not a zip/],
    ['cut.zip', (await zip(new Map([['map.glb', model]]))).subarray(0, 900), /zip/],
    ['cut.glb', model.subarray(0, -500), /cut off/],
    ['null.quvmap', await map('null'), /neither compiled data nor a glb/],
    ['half.quvmap', await map('{"compiled":'), /JSON/],
  ];
}

test('maps are imported beside broken files; one is played, deleted with two clicks, and missed after a reload', async () => {
  const model = await yard();
  const { page, faults } = await play(browser, { width: 900, height: 560 });
  const menu = page.locator('.qv-pm');
  const open = async () => {
    await page.evaluate(() => document.exitPointerLock()); // as the browser does at Escape
    await menu.waitFor();
    await menu.getByText('Mods & Customize').click();
    await menu.getByText('Custom maps').click();
  };
  const message = menu.locator('.message');
  const pick = async (name: string, bytes: Uint8Array) => {
    // The wait begins before the click, or the chooser could open unnoticed.
    const chooser = page.waitForEvent('filechooser');
    await menu.getByText('Import map').click();
    await (await chooser).setFiles({ name, mimeType: '', buffer: Buffer.from(bytes) });
  };

  await open();
  await page.evaluate(() => {
    const now = Date.now();
    Date.now = () => now; // both come in the same moment
  });
  await pick('yard.glb', model);
  await message.getByText('Imported yard').waitFor();
  // Empty or mistyped fields don't stop an import; with no name inside, the map is called after
  // its file.
  await pick('Plain.quvmap', await map('{"meta":{"name":null,"author":{}},"compiled":{"boxes":null}}'));
  await message.getByText('Imported Plain').waitFor();
  for (const [name, bytes, line] of await badFiles(model)) {
    await pick(name, bytes);
    await message.getByText(line).waitFor();
  }
  const entries = menu.locator('.entry');
  // A locator searches anew at each use, so this one still works after Load has opened another
  // page.
  const entry = entries.filter({ hasText: 'yard' });
  // Two imports at an equal time stay two entries, and the broken files have left none.
  expect(await entries.count()).toBe(2);

  await entry.getByText('Load').click();
  await page.waitForURL(/map=custom/);
  await page.waitForFunction(() => window.__game?.world.map === 'custom' && window.__game.started);
  await page.mouse.click(450, 280);
  // The pointer must be held first, since open() brings up the menu by letting it go.
  await page.waitForFunction(() => window.__game?.input.locked);
  await open();
  await entry.getByText('Current').waitFor();
  await entry.getByText('Delete').click();
  // The first click only asks; nothing may be gone yet.
  expect(await entries.count()).toBe(2);
  await entry.getByText('Sure?').click();
  await entry.waitFor({ state: 'detached' });
  await expect.poll(() => entries.count(), PATIENT).toBe(1);
  // Refusing the broken files must not have counted as a fault either.
  expect(faults).toEqual([]);

  await page.reload(); // the map that it names is gone: the lab opens, and says why
  await page
    .locator('.qv-message')
    .getByText(/custom map m\w+ not found/)
    .waitFor();
  await page.waitForFunction(() => window.__game?.world.map === 'lab');
});
