/*
 * Drives the game in a real browser: one page is placed beside the button, then each round reads
 * the offered label, counts the lit lamps and presses F, so every round checks what the previous
 * press did.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { PATIENT, visit } from '../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

test('F at the button lets in three sharks, one by one, and takes them out; the lamps count them', async () => {
  const { page, faults } = await visit(browser, 'map=dock&npc=0&play=1');
  await page.mouse.click(320, 200);
  await page.waitForFunction(() => window.__game?.input.locked);
  await page.evaluate(() => {
    const { placePlayer, player, world } = window.__game!;
    const { x, z } = world.course.shark!.btn;
    placePlayer({ x: x + 1.2, y: 0, z }, Math.PI / 2);
    player.pitch = -0.5;
  });
  const offer = () => page.locator('.qv-int .qv-label').textContent();
  const lamps = () =>
    page.evaluate(() => {
      const { color } = window.__game!.shark!.lamp.geometry.attributes;
      return [0, 4, 8].filter((corner) => color.getX(corner) > 0.5).length;
    });
  const labels = [1, 2, 3].map((n) => `Release a shark (${n} / 3)`);
  for (const [lit, label] of [...labels, 'Remove all sharks', labels[0]].entries()) {
    await expect.poll(offer, PATIENT).toBe(label);
    // Before the presses the rounds expect 0, 1, 2, 3 and 0 lamps: 4 % 4 is 0, as the fourth press
    // has removed all sharks and the first label is back.
    expect(await lamps()).toBe(lit % 4);
    await page.keyboard.press('KeyF', { delay: 80 });
  }
  expect(faults).toEqual([]);
});
