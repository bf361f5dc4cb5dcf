/*
 * Plays the game in a browser to check that chosen parts and the custom bullet work through keys,
 * mouse and menus. One browser serves both tests; play gives each a page and a list of faults that
 * must be empty at the end. Results are read from window.__game, polled where a later frame has to
 * bring them about.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { PATIENT, play } from '../../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

const chosen = (page: Page) => page.evaluate(() => window.__game!.mods.sel.get(window.__game!.tool));
const take = (page: Page, tool: string) =>
  page.evaluate((id) => {
    window.__game!.tool = id;
  }, tool);

test('with keys and mouse the rifle is rebuilt on the spot: the next shot is quieter, and a reload of the page keeps it', async () => {
  const { page, faults } = await play(browser);
  await page.waitForFunction(() => window.__game!.longGuns.models.get('ak')?.userData.glb);
  await take(page, 'ak');
  const panel = page.locator('.qv-mods:not(.qv-kinds, .qv-cars)'); // not those of drones and cars
  await page.keyboard.press('KeyL');
  await panel.waitFor();
  await page.mouse.wheel(0, 100);
  await expect.poll(() => chosen(page), PATIENT).toMatchObject({ muzzle: 'suppressor' });
  expect(await panel.locator('.shown').innerText()).toMatch(/Muzzle\s*Suppressor\s*2\/3/);
  await page.mouse.click(320, 200, { button: 'right', delay: 100 });
  await expect.poll(() => panel.locator('.shown').innerText(), PATIENT).toMatch(/Optic/);
  await page.mouse.wheel(0, 100);
  await expect.poll(() => chosen(page), PATIENT).toMatchObject({ optic: 'reddot' });
  // The selection changes at once, but the optic is mounted only after its files have loaded; its
  // lens on the model shows that this is done.
  await page.waitForFunction(() => window.__game!.longGuns.models.get('ak')?.userData.optLens);

  // The handle leaves the array in the page, so a later evaluate sees the shots pushed since.
  // Returned by value it would be an empty copy.
  const heard = await page.evaluateHandle(() => {
    const shots: number[] = [];
    const { onGunshot } = window.__game!;
    window.__game!.onGunshot = (pos, loud = 1) => {
      shots.push(loud);
      onGunshot(pos, loud);
    };
    return shots;
  });
  await page.mouse.click(320, 200, { delay: 100 }); // closes the menu, and is the trigger
  await expect.poll(() => heard.evaluate((shots) => shots[0]), PATIENT).toBeCloseTo(1.5 * 0.65);
  expect(await panel.isVisible()).toBe(false);

  // The reload discards the selections in memory, so what is found afterwards must have been
  // stored.
  await page.reload();
  await page.waitForFunction(() => window.__game?.started);
  await take(page, 'ak');
  expect(await chosen(page)).toMatchObject({ muzzle: 'suppressor', optic: 'reddot' });
  expect(faults).toEqual([]);
});

test('a bullet made in the pause menu is offered by every gun until it is deleted', async () => {
  const { page, faults } = await play(browser, { width: 960, height: 640 });
  const gear = page.locator('.qv-cu');
  await page.evaluate(() => document.exitPointerLock()); // as the browser does at Escape
  await page.locator('.qv-pm .tab', { hasText: 'Customize' }).click();
  await gear.getByText('Bullet').click();
  await gear.getByText('Tungsten').click();
  expect(await gear.innerText()).toMatch(/19\.3 g\/cm3[\s\S]*PENETRATION x1\.30/i);
  const slider = gear.locator('input[data-key=dens]');
  await slider.focus();
  await page.keyboard.press('ArrowLeft'); // moves the slider, not to another tab
  expect(await gear.innerText()).toMatch(/CUSTOM ALLOY/i);
  expect(await slider.evaluate((el) => el === document.activeElement)).toBe(true);

  const rounds = () => page.evaluate(() => [...window.__game!.guns.values()].map(({ W }) => W.round ?? null));
  // Writing to the selection changes no numbers by itself; apply works out W anew, from which
  // rounds reads.
  await page.evaluate(() => {
    const { mods } = window.__game!;
    for (const [kind, sel] of mods.sel) {
      sel.ammo = 'custom';
      mods.apply(kind);
    }
  });
  expect(await rounds()).toEqual(Array(8).fill('custom'));
  // Both clicks run in one call inside the page, so no time passes between them. The text is read
  // after the first, while the button still asks for confirmation.
  const asked = await gear.locator('.delete').evaluate((button: HTMLElement) => {
    button.click();
    const { textContent } = button;
    button.click(); // at once: three seconds later it would ask anew
    return textContent;
  });
  expect(asked).toMatch(/click again/i);
  // Deletion moves each selection from custom to the first ammunition still offered and rates the
  // gun again, without a further apply.
  expect(await rounds()).toEqual(Array(8).fill(null));
  expect(await gear.innerText()).not.toMatch(/^created/im);
  expect(faults).toEqual([]);
});
