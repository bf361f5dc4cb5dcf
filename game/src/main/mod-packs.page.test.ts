// Weapons that players have made, as somebody loads, uses, shares and unloads them. One page plays it all.

import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, inject, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { openPage } from '../../../tools/look/open-page';
import { brokenPacks } from '../../../tools/packs/broken';
import { ModServer } from '../../../tools/packs/mod-server';
import { sampleZip } from '../../../tools/packs/sample';
import { frames, PATIENT } from './trial';

const RIFLE = 'mod:sample:rifle';
const SIZE = { width: 960, height: 640 };

let browser: Browser;
let page: Page;
/**
 * One list for all the tests, as they share the page. A fault in an early test would fail the
 * later ones, too, and the refusal that is provoked on purpose has to come last.
 */
let faults: string[];
let good: Uint8Array;
const service = new ModServer();

beforeAll(async () => {
  browser = await launchBrowser();
  // `play=1` skips the title screen, so the tests begin in the running game.
  const address = `${inject('gameUrl')}?npc=0&play=1`;
  const opened = openPage(browser, address, '__game', { picture: false, ...SIZE });
  // The page, the sample and the service are made ready side by side; what the service resolves
  // with is not needed.
  [{ page, faults }, good] = await Promise.all([opened, sampleZip(), service.open(inject('modPort'))]);
});
afterAll(() => Promise.all([browser.close(), service.close()]));

const shelf = () => page.locator('.qv-pm .mods');
const line = () => shelf().locator('.message');
const report = () => page.locator('.qv-report');
const isInstalled = () => page.evaluate((id) => window.__game!.guns.has(id), RIFLE);

async function openMenu(): Promise<void> {
  // A real press gets the pointer lock, and losing that lock is what brings up the pause menu.
  // Call this only while the game is being played, with no menu open.
  await page.mouse.click(400, 300);
  await page.waitForFunction(() => window.__game!.input.locked);
  await page.evaluate(() => document.exitPointerLock()); // as the browser does at Escape
  await page.locator('.qv-pm .tab', { hasText: 'Customize' }).click();
}

async function openShelf(card: string): Promise<void> {
  // Back is there only when another shelf is open. isVisible answers at once instead of waiting,
  // so its absence costs nothing.
  const back = page.locator('.qv-cu').getByText('Back');
  if (await back.isVisible()) await back.click();
  await page.locator('.qv-cu').getByText(card).click();
  await shelf().waitFor();
}

/** Chooses the file in the browser's own window. Resolves with what the page says of it. */
async function load(name: string, bytes: Uint8Array): Promise<string> {
  // Listening starts before the click, since the event could otherwise have passed by the time
  // anybody waits for it.
  const chooser = page.waitForEvent('filechooser');
  await shelf().getByText('Load zip').click();
  await (await chooser).setFiles({ name, mimeType: 'application/zip', buffer: Buffer.from(bytes) });
  // Matches a line that has at least one character and doesn't begin with "Reading": neither an
  // empty line nor the interim one passes, but "Loaded sample" does.
  await expect.poll(() => line().innerText(), PATIENT).toMatch(/^(?!Reading)./);
  return line().innerText();
}

test('a pack is loaded, its rifle taken from the wheel and rebuilt, and the next visit has it as it was', async () => {
  await openMenu();
  await openShelf('Weapon mods');
  expect(await load('sample.zip', good)).toMatch(/^Loaded sample: 0 errors/);
  expect(await report().innerText()).toMatch(/WORKSHOP SAMPLES[\s\S]*0 ERRORS/);
  await page.keyboard.press('Escape');
  expect([await report().count(), await shelf().isVisible()]).toEqual([0, true]);
  expect(await shelf().innerText()).toMatch(/Workshop samples\s+sample \/ v1\.2 \/ 10 files/);

  await page.getByText('RESUME').click();
  await page.waitForFunction(() => window.__game!.input.locked);
  await page.keyboard.down('KeyQ');
  // A frame between the keys lets the game notice each of them while the wheel is held open.
  await frames(page);
  await page.keyboard.press('ArrowLeft'); // from the pistols to the last kind of guns
  await frames(page);
  await page.keyboard.up('KeyQ');
  await expect.poll(() => page.evaluate(() => window.__game!.tool), PATIENT).toBe(RIFLE);
  const panel = page.locator('.qv-mods:not(.qv-kinds, .qv-cars)');
  await page.keyboard.press('KeyL');
  await panel.waitFor();
  await page.mouse.wheel(0, -100); // the last muzzle
  await expect.poll(() => panel.locator('.shown').innerText(), PATIENT).toMatch(/Long barrel/);

  await page.reload();
  // `?.` covers the moments before the game exists. The packs are installed asynchronously, so the
  // rifle may come later than the game.
  await page.waitForFunction((id) => window.__game?.guns.has(id), RIFLE);
  const parts = await page.evaluate((id) => window.__game!.mods.sel.get(id), RIFLE);
  expect(parts).toMatchObject({ muzzle: 'long' });
  expect(faults).toEqual([]);
});

/** Runs in the page: opens a pack's report more often than a browser has room for. Has the game lost its picture? */
async function lookOften(id: string): Promise<boolean> {
  const { pauseMenu, renderer } = window.__game!;
  const { mods } = pauseMenu.maps;
  const pack = mods?.list().find((known) => known.id === id);
  // Browsers allow a limited number of live WebGL contexts and drop the oldest first. Were each
  // report to leave one behind, 20 rounds could cost the game its own.
  for (let n = 0; pack && n < 20; n++) {
    mods?.preview(pack);
    // The report is made after the pack has been read and checked, so it isn't there yet when
    // preview returns.
    while (!document.querySelector('.qv-report')) await new Promise(requestAnimationFrame);
    document.body.dispatchEvent(new KeyboardEvent('keydown', { code: 'Escape', bubbles: true }));
  }
  // An unknown pack also gives true, so the test can't pass without having opened anything.
  return !pack || renderer.getContext().isContextLost();
}

test('whatever is wrong with a file, the player reads it, and what is installed stays', async () => {
  const broken = await brokenPacks();
  await openMenu();
  await openShelf('Weapon mods');
  const said: Record<string, string> = {};
  for (const [name, bytes] of Object.entries(broken)) {
    said[name] = await load(`${name}.zip`, bytes);
    // No waiting is needed: keep makes the report before it returns the line that load has waited
    // for.
    if (!(await report().count())) continue;
    said[name] += ` | ${await report().locator('.err').first().innerText()}`;
    await page.keyboard.press('Escape');
  }
  // Three outcomes. What can't be unpacked throws and has no report; `comma` has a report but no
  // valid id, so it isn't stored; `model` is stored in spite of its error, because keep asks only
  // for a pack with a valid id.
  expect(said).toEqual({
    text: 'Could not read it: not a zip',
    cut: 'Could not read it: not a zip',
    encrypted: 'Could not read it: encrypted zip (mod.json)',
    bomb: 'Could not read it: more than 512 MB unpacked',
    comma: expect.stringMatching(/^Not saved: mod\.json .* \| ERROR {2}mod\.json is not valid JSON: /),
    model: expect.stringMatching(
      /^Loaded hollow: 1 errors.* \| ERROR {2}guns\/rifle\.glb could not be read: /,
    ),
  });
  expect(await isInstalled()).toBe(true);
  // The `model` case above has stored this pack, so it must run first.
  expect(await page.evaluate(lookOften, 'hollow')).toBe(false);
  expect(faults).toEqual([]);
});

/** Runs in the page: answers "Sure?" while all packs are being installed anew. */
async function clickMeanwhile(): Promise<void> {
  const mods = window.__game!.pauseMenu.maps.mods!;
  const before = mods.list();
  // Deleting an unknown id removes no pack but still starts a refresh, which is all that is wanted
  // here.
  const others = mods.del('no such pack');
  // install puts a new array in place of the old one, so a changed identity shows that the refresh
  // is under way.
  while (mods.list() === before) await new Promise(requestAnimationFrame);
  document.querySelector<HTMLElement>('.qv-pm .mods .armed')!.click();
  await others;
}

test('the service has the pack, too, then a newer one; two clicks unload it; and too many questions are refused', async () => {
  const mod = { id: 1, name: 'Bench weapons', file: { id: 5, name: 'bench.zip', bytes: good } };
  service.mods = [mod, { ...mod, id: 2, name: 'Something else' }];
  const listed = shelf().locator('.entry');
  // Playwright insists on a single match here, so narrow the list to one entry before asking.
  const state = () => listed.locator('button').innerText();
  const search = async (words: string) => {
    await shelf().locator('input').fill(words);
    await page.keyboard.press('Enter');
  };
  // The pause menu is still open from the test before, hence no openMenu.
  await openShelf('mod.io');
  await expect.poll(() => listed.count(), PATIENT).toBe(2);
  await search('bench');
  await expect.poll(() => listed.count(), PATIENT).toBe(1);
  await listed.getByText('Install').click();
  await report().waitFor();
  await page.keyboard.press('Escape');
  await expect.poll(state, PATIENT).toBe('INSTALLED');
  // Same mod, but its file has id 6 where 5 was installed; that difference turns the button to
  // UPDATE once a new search has fetched the list.
  service.mods = [{ ...mod, file: { ...mod.file, id: 6 } }];
  await search('weapons');
  await expect.poll(state, PATIENT).toBe('UPDATE');

  await openShelf('Weapon mods');
  const pack = listed.filter({ hasText: 'sample' });
  // This click only arms the button. The second one comes from clickMeanwhile, in the middle of a
  // refresh, and must not be lost.
  await pack.getByText('Unload').click();
  await page.evaluate(clickMeanwhile);
  await expect.poll(isInstalled, PATIENT).toBe(false);
  await openShelf('mod.io');
  // unloadMod also makes the service forget the pack, so it is on offer again.
  await expect.poll(state, PATIENT).toBe('INSTALL');

  service.refusal = 42; // s
  await search('more');
  await expect.poll(() => shelf().innerText(), PATIENT).toMatch(/Too many requests to mod\.io/);
  // The store holds the moment in ms at which asking may resume. With 1.5 s gone, 42 s leave 40.5,
  // inside the bounds of 30 and 43, which allow for a slow run.
  const wait = await page.evaluate(() => Number(localStorage.getItem('quv.modio.wait')) - Date.now());
  expect(wait / 1000).toBeGreaterThan(30);
  expect(wait / 1000).toBeLessThan(43);
  expect(faults).toEqual([expect.stringContaining('429')]); // the browser's own word
});
