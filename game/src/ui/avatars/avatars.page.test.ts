/*
 * Plays through the avatars' panel in a real browser, from the first import to a full disk. One
 * browser and one temporary folder serve the whole file, and the helpers bring files from that
 * folder into the page through the file chooser or a drag. The single test is one long story in
 * which each step builds on the last: the elf imported first is marked, survives refused files and
 * a reload, is worn by a creature and then deleted. Steps can therefore not be reordered or run
 * alone.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { BoxGeometry } from 'three';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { writeModel } from '../../../../tools/assets/model-file';
import { testAvatar } from '../../../../tools/avatars/test-avatar';
import { launchBrowser } from '../../../../tools/look/browser';
import { PATIENT, play } from '../../main/trial';

let browser: Browser;
let folder: string;

beforeAll(async () => {
  browser = await launchBrowser();
  folder = await mkdtemp(join(tmpdir(), 'avatars-'));
});
afterAll(async () => {
  await rm(folder, { recursive: true });
  await browser.close();
});

async function openPanel(page: Page): Promise<void> {
  await page.evaluate(() => document.exitPointerLock()); // as the browser does at Escape
  await page.locator('.qv-pm .tab', { hasText: 'Customize' }).click();
  await page.locator('.qv-cu .thing', { hasText: 'VRM' }).click();
}

async function choose(page: Page, file: string): Promise<void> {
  // The wait begins before the click, or the event could pass unheard. It is awaited only
  // afterwards, because it cannot settle until the click has happened.
  const chooser = page.waitForEvent('filechooser');
  await page.locator('.qv-av .import').click();
  await (await chooser).setFiles(file);
}

/** Returns whether the browser leaves the file alone: it would open it in place of the game. */
async function drop(page: Page, file: string): Promise<boolean> {
  // Not awaited here, as it settles only at the drop. The listener is added to the window last, so
  // it runs after the game's own handlers and sees whether they prevented the default.
  const taken = page.evaluate(
    () =>
      new Promise<boolean>((done) => {
        window.addEventListener('drop', (event) => done(event.defaultPrevented), { once: true });
      }),
  );
  const session = await page.context().newCDPSession(page);
  const data = { items: [], files: [file], dragOperationsMask: 1 };
  // A page gets a drop only after the drag has entered it and moved over it, so the order matters.
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await session.send('Input.dispatchDragEvent', { type, x: 300, y: 300, data });
  }
  return taken;
}

/** Another library of the same page, used before it has heard from the database. */
const changeAtOnce = (page: Page) =>
  page.evaluate(async () => {
    const { vrmLib: known } = window.__game!;
    // Builds a second library from the first one's constructor, since the page offers no import of
    // the class. Its list is read at once, newest first: the knight, then the elf.
    const early: typeof known = Reflect.construct(known!.constructor, [window.__game, {}]);
    const [knight, elf] = early!.list;
    early!.update(elf.id, { cqb: true });
    early!.remove(knight.id);
    await new Promise<void>((done) => early!.onChange(done));
    return early!.list.map(({ name, cqb, thumb }) => ({ name, cqb, drawn: thumb !== '' }));
  });

test('avatars are imported, marked, kept, worn and deleted; what is none is refused with its reason', async () => {
  const file = async (name: string, bytes: Uint8Array) => {
    await writeFile(join(folder, name), bytes);
    return join(folder, name);
  };
  const elf = await testAvatar('1');
  const { page, faults } = await play(browser, { width: 960, height: 720 });
  const panel = page.locator('.qv-av');
  const tiles = () => panel.locator('.avatar').allInnerTexts();
  const press = (text: string) => panel.locator('button', { hasText: text }).click();

  await openPanel(page);
  expect(await panel.innerText()).toContain('Nothing imported yet');
  await choose(page, await file('Elf.VRM', elf));
  // Tile text is read as styled, so Elf reads ELF. Until the picture is there the tile also says
  // VRM, so this waits for the picture too.
  await expect.poll(tiles, PATIENT).toEqual(['ELF\nMale']);
  expect(await panel.locator('.names').innerText()).toMatch(/^Elf\s+Test avatar\s+0\.\d MB$/);
  await press('Female');
  await press('Default map NPC');

  // The previous reason may still be on show after the next file is chosen, hence the polling for
  // the new one. A refusal must leave the list and its marks as they were.
  for (const [name, bytes, reason] of [
    ['empty.vrm', new Uint8Array(), /^The file is empty/],
    ['half.vrm', elf.subarray(0, elf.length / 2), /^Import failed: .*cut off/],
    [
      'crate.glb',
      await writeModel([{ name: 'Crate', shape: new BoxGeometry() }], 1),
      /^Import failed: Not a VRM file \(no humanoid\)/,
    ],
  ] as const) {
    await choose(page, await file(name, bytes));
    await expect.poll(() => panel.locator('.error').innerText(), PATIENT).toMatch(reason);
    expect(await tiles()).toEqual(['ELF\nFemale / Map']);
  }

  // The bytes are a real avatar's but the name is a picture's: the page takes the drop, yet no
  // third tile may appear. The knight's import also clears the error that the crate left.
  expect(await drop(page, await file('holiday.png', elf))).toBe(true);
  expect(await drop(page, await file('knight.glb', await testAvatar('0')))).toBe(true);
  await expect.poll(tiles, PATIENT).toEqual(['KNIGHT\nMale', 'ELF\nFemale / Map']);
  expect(await panel.locator('.error').count()).toBe(0);
  expect(await changeAtOnce(page)).toEqual([{ name: 'Elf.VRM', cqb: true, drawn: true }]);

  // After a reload only the database can supply the list, so the CQB mark and the missing knight
  // show that the second library's early changes were stored.
  await page.reload();
  await page.waitForFunction(() => '__game' in window);
  // The middle of the 960 by 720 window. The pointer must be locked first, because openPanel
  // starts by giving the lock up.
  await page.mouse.click(480, 360);
  await page.waitForFunction(() => window.__game?.input.locked);
  await openPanel(page);
  await expect.poll(tiles, PATIENT).toEqual(['ELF\nFemale / CQB / Map']);
  await panel.locator('.avatar img').waitFor();
  await press('Spawn');
  await page.waitForFunction(() => window.__game?.spawner.place.valid);
  await page.mouse.down();
  await page.waitForFunction(() => window.__game?.creatures[0]?.vrm);
  await page.mouse.up();
  expect(await page.evaluate(() => Reflect.get(window.__game!.creatures[0], 'voice'))).toBe('f');

  await page.evaluate(() => document.exitPointerLock());
  // The first click only arms the button, so the tile must still be there; the second has to
  // follow within the panel's 3 seconds.
  await press('Delete');
  expect(await tiles()).toHaveLength(1);
  await press('Click again to delete');
  expect(await tiles()).toEqual([]);
  // Every write to the database now fails as if the disk were full. The import must still succeed
  // and say that it will not outlast the page.
  await page.evaluate(() => {
    IDBObjectStore.prototype.put = () => {
      throw new DOMException('full', 'QuotaExceededError');
    };
  });
  await choose(page, join(folder, 'Elf.VRM'));
  await expect.poll(() => panel.innerText(), PATIENT).toContain('it lasts until the page is closed');
  expect(faults).toEqual([]);
});
