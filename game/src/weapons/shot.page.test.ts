/*
 * Fires a real shot in the running page and checks what it does to two people. The test first
 * slows the world and aims, then places a target and a bystander, and sets a watcher going before
 * the trigger is pulled. The watcher runs inside the page, once a frame, while the test waits on
 * its result from outside. Each later check takes a new snapshot of both people, so numbers from
 * different calls belong to different moments.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { PATIENT, play } from '../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

test('the player aims and fires: the bullet is seen on its way, wounds and pushes, and the others hear it', async () => {
  const { page, faults } = await play(browser);
  await slowDown(page);
  await page.mouse.move(320, 235); // from the height of the heads down to the chests
  await page.mouse.down({ button: 'right' });
  await page.waitForFunction(() => window.__game!.player.adsBlend > 0.95);
  await page.evaluate(() => {
    window.__game!.spawn(0, -4, 0); // before the muzzle, looking away
    window.__game!.spawn(4, -7, Math.PI / 2); // beside the shot, looking away
  });
  expect(await people(page)).toMatchObject([{ state: 'calm' }, { state: 'calm' }]);

  // Must run before the button goes down, or the bullet could pass unwatched.
  const flight = await watchBullet(page);
  await page.mouse.down();
  await page.waitForFunction(({ seen }) => seen, flight);
  await page.mouse.up();

  await expect.poll(async () => (await people(page))[0].speed, PATIENT).toBeGreaterThan(0.05);
  const [struck, witness] = await people(page);
  expect(struck.wounds).toBeGreaterThan(0);
  expect(struck.sinceHit).toBeLessThan(0.2); // too soon to walk off
  expect(struck.pain).toBeGreaterThan(1);
  expect(struck.state).not.toBe('calm');
  expect(witness).toMatchObject({ wounds: 0, pain: 0 });
  expect(witness.state).not.toBe('calm');

  await page.keyboard.press('KeyM'); // Shift is still down
  await expect.poll(async () => (await people(page))[0].blood, PATIENT).toBeLessThan(struck.blood - 5);
  expect(faults).toEqual([]);
});

/** To a twentieth of the world's speed. */
async function slowDown(page: Page): Promise<void> {
  await page.keyboard.down('ShiftLeft');
  await page.keyboard.press('KeyM');
  await page.waitForFunction(() => window.__S?.sim.slowMo);
  while (await page.evaluate(() => window.__S!.sim.slowScale > 0.05)) await page.keyboard.press('Comma');
}

/** `seen` once a bullet is between the muzzle and the first person, who feels nothing yet. */
const watchBullet = (page: Page) =>
  page.evaluateHandle(() => {
    const flight = { seen: false };
    const { bullets, creatures } = window.__game!;
    const look = () => {
      // Looks at the first bullet of the list only. `||=` keeps `seen` true once set, and the loop
      // then stops asking for frames.
      const st = bullets.list[0]?.st;
      flight.seen ||= Boolean(st?.alive && st.o.z > -8.5 && st.o.z < -4 && creatures[0].wounds.length === 0);
      if (!flight.seen) requestAnimationFrame(look);
    };
    look();
    // The handle refers to this very object, so the waiting test sees what `look` writes later.
    return flight;
  });

const people = (page: Page) =>
  page.evaluate(() => {
    const step = 1 / window.__S!.sim.physicsHz;
    return window.__game!.creatures.map(({ state, wounds, phys, rag, time, lastHitT }) => {
      // Sums each particle's way along Z in the last step. With 60 coordinates (20 particles),
      // 0.02 m in all and 120 steps a second, the mean is 0.001 m, or 0.12 m/s.
      const moved = rag.x.reduce((sum, x, i) => (i % 3 === 2 ? sum + x - rag.px[i] : sum), 0);
      const speed = (3 * moved) / rag.x.length / step; // m/s along the shot
      const { pain, blood } = phys;
      return { state, wounds: wounds.length, pain, blood, speed, sinceHit: time - lastHitT };
    });
  });
