/*
 * Plays one whole arrest in a browser page: tackle, weapon, then handcuffs. Each stage aims the
 * player with `lookAt`, lets `on` advance time and read the prompt, presses F, and checks what
 * became of the person. The stages depend on each other's outcome and share the clock `now`, so
 * their order matters.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { visit } from '../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

test('with F the player tackles somebody, takes his pistol, and cuffs him', async () => {
  const { page, faults } = await visit(browser, 'test=arrest&npc=0');
  await page.waitForFunction(() => window.__look);
  await page.mouse.click(320, 200);
  let now = 0;
  /** Plays on, and says what is offered. */
  const on = async (seconds: number) => {
    // The page gets the running total, not the step: 0.2 and then 0.1 ask for 0.2 and about 0.3.
    now += seconds;
    await page.evaluate((t) => window.__look?.at(t), now);
    return page.locator('.qv-int').textContent();
  };
  const lookAt = (what: 'chest' | 'weapon' | 'hips') =>
    page.evaluate((part) => {
      const { creatures, player } = window.__game!;
      const [{ rag, wpn, def }] = creatures;
      const at = player.eyePos.clone();
      if (part === 'weapon' && wpn) at.copy(wpn.dropped ? wpn.dropAt : wpn.mesh!.position);
      else at.fromArray(rag.x, 3 * (part === 'chest' ? def.CHEST : def.ROOT));
      player.position.set(at.x, 0, at.z - (part === 'chest' ? 1.5 : 1));
      // Faces +z, towards the target, since the player was put at a smaller z.
      player.yaw = Math.PI;
      player.pitch = Math.atan2(at.y - 1.6, part === 'chest' ? 1.5 : 1);
    }, what);

  await page.evaluate(() => window.__look?.begin('person 0,-9,0; arrest'));
  await on(0.2);
  await page.evaluate(() => {
    const { factions, creatures } = window.__game!;
    while (factions.loadout !== 'glock') factions.cycleLoad(1);
    factions.truceOn = true;
    factions.assign(creatures[0], 'red');
  });
  await lookAt('chest');
  expect(await on(0.1)).toContain('Tackle');
  await page.keyboard.press('KeyF');
  await on(1.5);
  const state = () => page.evaluate(() => window.__game!.creatures[0].state);
  expect(await state()).toBe('fallen');

  await lookAt('weapon');
  expect(await on(0.1)).toContain('Secure the weapon');
  await page.keyboard.press('KeyF');
  // Longer than the 0.6 s that securing a weapon takes.
  await on(0.8);
  expect(await page.evaluate(() => window.__game!.creatures[0].wpn)).toBeNull();
  await lookAt('hips');
  expect(await on(0.1)).toContain('Restrain (handcuffs)');
  await page.keyboard.press('KeyF');
  // Cuffing takes at least 1.4 s, so after 1 s the bar still shows; the 4 s that follow outlast
  // even the 2.2 s for somebody struggling.
  await on(1);
  expect(await page.locator('progress').isVisible()).toBe(true);
  await on(4);
  expect(await page.evaluate(() => !!window.__game!.creatures[0]._cuffs)).toBe(true);
  expect(faults).toEqual([]);
});
