import type { Browser, CDPSession, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { PATIENT, play, stopDrawing } from '../../main/trial';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

/** Real fingers, by their names. */
class Fingers {
  private readonly down = new Map<string, { x: number; y: number; id: number }>();

  constructor(
    private readonly page: Page,
    private readonly session: CDPSession,
  ) {}

  async press(name: string, x: number, y: number): Promise<void> {
    this.down.set(name, { x, y, id: name.charCodeAt(0) });
    await this.send('touchStart');
  }

  async pressButton(name: string, key: string): Promise<void> {
    const box = await this.page.locator(`.qv-fingers [data-k="${key}"]`).boundingBox();
    if (!box) throw new Error(`There is no button ${key}.`);
    await this.press(name, box.x + box.width / 2, box.y + box.height / 2);
  }

  async move(name: string, x: number, y: number): Promise<void> {
    Object.assign(this.down.get(name) ?? {}, { x, y });
    await this.send('touchMove');
  }

  async lift(name: string): Promise<void> {
    this.down.delete(name);
    await this.send('touchEnd');
  }

  private async send(type: 'touchStart' | 'touchMove' | 'touchEnd'): Promise<void> {
    await this.session.send('Input.dispatchTouchEvent', { type, touchPoints: [...this.down.values()] });
  }
}

test('one plays with the fingers: walk, look, shoot, change guns, pause', async () => {
  const before = () => localStorage.setItem('quv.prefs', '{"touch":"on"}');
  const { page, faults } = await play(browser, { width: 844, height: 390, before });
  await stopDrawing(page);
  const fingers = new Fingers(page, await page.context().newCDPSession(page));
  const read = () =>
    page.evaluate(() => {
      const { player, weapon, tool, input, pauseMenu } = window.__game!;
      const { x, z } = player.position;
      return {
        x,
        z,
        yaw: player.yaw,
        ammo: weapon.ammo,
        tool,
        paused: pauseMenu.open,
        runs: input.down('ShiftLeft'),
      };
    });

  const start = await read();
  await fingers.press('left', 90, 300);
  await fingers.move('left', 90, 235);
  await expect.poll(async () => (await read()).runs, PATIENT).toBe(true);
  await expect
    .poll(async () => Math.hypot((await read()).x - start.x, (await read()).z - start.z), PATIENT)
    .toBeGreaterThan(0.5);
  await fingers.press('right', 600, 150);
  await fingers.move('right', 650, 150);
  await expect.poll(async () => Math.abs((await read()).yaw - start.yaw), PATIENT).toBeGreaterThan(0.05);
  await fingers.lift('right');
  await fingers.lift('left');

  await expect.poll(() => page.evaluate(() => window.__game!.vm.parts !== null), PATIENT).toBe(true);
  await fingers.pressButton('thumb', 'fire');
  await fingers.lift('thumb');
  await expect.poll(async () => (await read()).ammo, PATIENT).toBe(start.ammo - 1);

  await fingers.pressButton('finger', 'bar0');
  await fingers.lift('finger');
  await expect.poll(async () => (await read()).tool, PATIENT).toBe('revolver');
  await fingers.pressButton('finger', 'bar0');
  await page.locator('.qv-tray .qv-tile').first().waitFor();
  await fingers.lift('finger');
  await fingers.pressButton('finger', 'group2');
  await fingers.lift('finger');
  await expect.poll(async () => (await read()).tool, PATIENT).toBe('ak');

  await fingers.press('left', 90, 300);
  await fingers.move('left', 90, 235);
  await fingers.pressButton('finger', 'menu');
  await expect.poll(async () => (await read()).paused, PATIENT).toBe(true);
  expect((await read()).runs).toBe(false);
  expect(faults).toEqual([]);
});
