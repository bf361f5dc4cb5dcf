/*
 * Plays the title menu, the consent sheet, the settings and the pause menu in a real browser,
 * reading the game's state through `window.__game`. One browser serves all tests, and each test
 * gets its page from visit or play. The two tests of a first visit share the signing of the sheet,
 * then part: one starts a game while the sheet still burns, the other waits until it has gone.
 * Each test ends by expecting that its page reported no faults.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { PATIENT, play, visit } from './trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

/**
 * The clicks at fixed points in the first two tests are meant for this size; 240, 150 is its
 * centre. Change them together.
 */
const SMALL = { width: 480, height: 300 };
/**
 * Throws, rather than answering false, while the page has no game, so after a reload wait for
 * `__game` first.
 */
const inMenu = (page: Page) => page.evaluate(() => window.__game!.mainMenu.active);

/** Signs the sheet. */
async function firstVisit() {
  const opened = await visit(browser, 'npc=0', SMALL);
  const { page } = opened;
  const sheet = page.locator('.qv-gate');
  await sheet.waitFor();
  await page.keyboard.press('ArrowDown'); // not for the menu below
  // The menu is already open beneath the sheet. Still -1 means that the arrow key didn't reach it.
  expect(await page.evaluate(() => window.__game!.mainMenu.keySel)).toBe(-1);
  await page.keyboard.press('Enter');
  return { ...opened, sheet, notes: page.locator('.qv-notes') };
}

/** Runs in the page: chooses Start when the sheet has all but burnt away. */
async function startInAHurry(): Promise<void> {
  const sheet = document.querySelector<HTMLElement>('.qv-gate');
  // The sheet must be on the page when this starts: for a missing one the condition stays true and
  // the loop never ends.
  while (sheet?.style.pointerEvents !== 'none') await new Promise(requestAnimationFrame);
  await new Promise((ends) => setTimeout(ends, 2700)); // of at least 2.9 s
  // Both keys are sent from within the page, back to back, because round trips from the test could
  // use up the roughly 200 ms that are left.
  for (const code of ['ArrowDown', 'Enter']) window.dispatchEvent(new KeyboardEvent('keydown', { code }));
}

test('a first visit in a hurry: a shot begins the game while the sheet burns, the notes wait in the menu', async () => {
  const { page, faults, sheet, notes } = await firstVisit();
  await page.evaluate(startInAHurry);
  await expect.poll(() => inMenu(page), PATIENT).toBe(false);
  await expect.poll(() => sheet.count(), PATIENT).toBe(0);
  // readNotes opens the notes only in a menu that is active and idle, and this one has been left.
  expect(await notes.isVisible()).toBe(false);
  await page.mouse.click(240, 150); // a browser that has waited long for a real press gives no pointer without one
  await page.waitForFunction(() => window.__game!.input.locked);
  const lab = await page.evaluate(() => {
    const { creatures, player } = window.__game!;
    return { people: creatures.length, z: player.position.z };
  });
  // One digit means within 0.05 of -9.
  expect(lab).toEqual({ people: 0, z: expect.closeTo(-9, 1) }); // who was shot is gone
  await page.waitForFunction(() => window.__game!.camera.fov > 60); // from the next frame on
  await page.evaluate(() => window.__game!.pauseMenu.maps.mainMenu?.());
  await notes.waitFor();
  expect(faults).toEqual([]);
});

test('settings count at once, the panel burns when it is shot, and the next visit begins with the menu', async () => {
  const { page, faults, sheet, notes } = await firstVisit();
  await notes.waitFor(); // once it has burnt
  expect(await sheet.count()).toBe(0);
  await page.keyboard.press('Escape');
  expect(await notes.isVisible()).toBe(false);
  expect(await page.locator('.qv-mm .chat').getAttribute('href')).toBe('https://chat.test/quilvane');
  const panel = page.locator('.qv-set');
  await page.locator('.qv-mm .row', { hasText: 'Settings' }).click();
  await panel.waitFor();
  const preset = panel.locator('.wide .lit');
  expect(await preset.getAttribute('data-value')).toBe('medium');
  const slider = panel.locator('.bar').first(); // render resolution
  await slider.hover(); // once the panel has slid in
  const { x, y } = (await slider.boundingBox())!;
  await page.mouse.down();
  // Two pixels from the left end is close to the slider's lowest value, which the pixel ratio
  // below must show without any further confirmation.
  await page.mouse.move(x + 2, y + 10, { steps: 4 });
  await page.mouse.up();
  expect(await preset.getAttribute('data-value')).toBe('custom');
  const ratio = () => page.evaluate(() => window.__game!.renderer.getPixelRatio());
  expect(await ratio()).toBeLessThan(0.5);

  await page.waitForFunction(() => !window.__game!.mainMenu.guns.busy(1)); // its pump has worked
  await page.mouse.click(20, 211);
  await panel.waitFor({ state: 'hidden' });
  await page.reload();
  await page.waitForFunction(() => '__game' in window);
  // A reload keeps the tab's sessionStorage, where signing left its mark, so begin opens the menu
  // without the sheet.
  expect([await inMenu(page), await sheet.isVisible(), await notes.isVisible()]).toEqual([
    true,
    false,
    false,
  ]);
  expect(await ratio()).toBeLessThan(0.5);
  expect(faults).toEqual([]);
});

test('the pause menu: tabs, switches, places to go to, and the same map with people', async () => {
  const { page, faults } = await play(browser, SMALL);
  const menu = page.locator('.qv-pm');
  await page.evaluate(() => document.exitPointerLock()); // as the browser does at Escape
  await menu.waitFor();
  expect(await menu.locator('.tab.shown').innerText()).toMatch(/map/i);
  const shines = page.locator('.hud, .hud .dot').filter({ visible: true }); // through the cards
  expect(await shines.count()).toBe(0);
  await page.setViewportSize({ width: 1280, height: 720 });
  await page.keyboard.press('Digit1'); // drawn anew: here there is room for every word
  // Collects the texts that run out of their cards, so a failure names them: a paragraph ending at
  // 210 in a card ending at 200 is listed, one ending at 200 is not.
  const cut = await menu.locator('.face').evaluateAll((faces) =>
    faces.flatMap((face) => {
      const text = face.querySelector('p')!;
      return text.getBoundingClientRect().bottom > face.getBoundingClientRect().bottom
        ? text.textContent
        : [];
    }),
  );
  expect(cut).toEqual([]);
  await page.keyboard.press('ArrowRight'); // past the scenarios
  await page.keyboard.press('ArrowRight');
  const slow = menu.locator('.tile', { hasText: 'Slow motion' });
  await slow.click();
  expect(await slow.locator('.state').innerText()).toBe('ON');
  await slow.click();
  await menu.locator('.tile', { hasText: 'stairs' }).click();
  expect(await menu.isVisible()).toBe(false);
  expect(await page.evaluate(() => window.__game!.player.position.x)).toBeCloseTo(33, 0);

  // The lock must be held before it is given up, or there is nothing to release and the menu
  // doesn't come back.
  await page.waitForFunction(() => window.__game!.input.locked);
  await page.evaluate(() => document.exitPointerLock());
  await menu.waitFor();
  await page.keyboard.press('Digit1');
  await menu.getByText('WITH NPC').first().click(); // the lab's
  await menu.getByText('Reload').click();
  await page.waitForURL(/npc=1/);
  // The new address says only that the page has changed; the game is built later.
  await page.waitForFunction(() => '__game' in window);
  expect(await page.evaluate(() => window.__game!.creatures.length)).toBeGreaterThan(10);
  expect(faults).toEqual([]);
});
