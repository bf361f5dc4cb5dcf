/*
 * Plays one flight in a real browser, with real keys and recorded sounds, from calm cruise to a
 * fall out of the aircraft. The steps build on each other: the blown-out door brings the masks
 * down, a mask is worn and torn off, and the fall ends in darkness and another map. Between them
 * it checks which recordings can be heard.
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

test('F puts on a mask, which is torn off 1.2 m away; W leads out of a blown-out door, and to another map', async () => {
  const { page, faults } = await visit(browser, 'map=airbus&npc=0&play=1&test=fall');
  const told: string[] = [];
  page.on('console', (message) => told.push(message.text()));
  await page.mouse.click(320, 200);
  await page.waitForFunction(() => window.__game?.input.locked);
  // All five must be decoded first, as until then made sounds take their place and the lists below
  // would be short.
  await page.waitForFunction(() => window.__game!.plane!.snd.recorded.size === 5);
  // The rattle is heard in calm air too: its gain never goes below 0.25 while the player lives.
  expect(await sounding()).toEqual(['inside', 'turb']);

  await page.evaluate(() => {
    const { placePlayer, plane } = window.__game!;
    placePlayer({ x: 2, y: 0, z: 0 }, 0);
    plane!.debugAct('door', new URLSearchParams());
  });
  const offer = page.locator('.qv-int .qv-label');
  await page.waitForFunction(() => window.__game!.plane!._nearMask !== null);
  expect(await sounding()).toEqual(['alarm', 'inside', 'outside', 'turb']);
  await page.evaluate(() => {
    const { player, camera, plane } = window.__game!;
    const { x, y, z } = plane!._nearMask!.p;
    // At yaw 0 the player looks along -z, hence the camera less the mask and not the reverse.
    player.yaw = Math.atan2(camera.position.x - x, camera.position.z - z);
    player.pitch = Math.atan2(
      y - camera.position.y,
      Math.hypot(x - camera.position.x, z - camera.position.z),
    );
  });
  await expect.poll(() => offer.textContent(), PATIENT).toBe('Put on oxygen mask');
  await page.keyboard.press('KeyF', { delay: 80 });
  await page.waitForFunction(() => window.__game!.plane!.pMask !== null);
  await page.evaluate(() => {
    window.__game!.player.yaw = -Math.PI / 2;
  });
  await page.keyboard.down('KeyW');
  await page.waitForFunction(() => window.__game!.plane!.pMask === null);
  await page.keyboard.up('KeyW');

  await page.evaluate(() => {
    const { placePlayer, plane } = window.__game!;
    placePlayer({ x: plane!.doorPanels.find(({ o }) => o.id === 'L1')!.o.cx, y: 0, z: -0.6 }, 0);
  });
  await page.keyboard.down('KeyW');
  await page.waitForFunction(() => window.__game!.plane!.fall !== null);
  await page.keyboard.up('KeyW');
  await page.waitForFunction(() => window.__game!.plane!.ov.el!.style.opacity === '1');
  await expect.poll(() => told.join(), PATIENT).toMatch(/\[airbus\] goto (airbus|backrooms)/);
  expect(await sounding()).toEqual([]);
  expect(faults).toEqual([]);

  /** The recordings that are to be heard. */
  function sounding(): Promise<string[]> {
    return page.evaluate(async () => {
      // Loops fade with a time constant of 0.25 s, so after 1.5 s about 0.25 % is left, well below
      // the 0.01 that counts as heard.
      await new Promise((done) => setTimeout(done, 1500)); // until they have faded
      const { running } = window.__game!.plane!.snd;
      return [...running].flatMap(([key, { g }]) => (g.gain.value > 0.01 ? [key] : [])).sort();
    });
  }
});
