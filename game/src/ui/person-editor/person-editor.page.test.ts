import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { PATIENT, play, stopDrawing } from '../../main/trial';

vi.setConfig({ testTimeout: 150_000 }); // all processors may have other work too

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

const stored = (page: Page) => page.evaluate(() => JSON.parse(localStorage.getItem('quv.yoxi') ?? 'null'));

/** How many pixels of the figure's picture are neither its ground nor the floor. */
const drawn = (page: Page) =>
  page.evaluate(() => {
    const canvas = document.querySelector<HTMLCanvasElement>('.qv-person canvas')!;
    const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
    let count = 0;
    for (let i = 0; i < data.length; i += 4) if (data[i] > 60) count++;
    return count;
  });

test('with the mouse alone somebody is designed, seen from all sides, kept, placed in the world and deleted', async () => {
  const { page, faults } = await play(browser, { width: 960, height: 720 });
  const editor = page.locator('.qv-person');
  const openEditor = async () => {
    await page.evaluate(() => document.exitPointerLock()); // as the browser does at Escape
    await page.locator('.qv-pm .tab', { hasText: 'Customize' }).click();
  };
  await openEditor();
  await page.locator('.qv-cu .thing').first().click();
  await expect.poll(() => drawn(page), PATIENT).toBeGreaterThan(20_000);

  await editor.locator('[data-tab=hair]').click();
  await editor.locator('[data-style="8"]').click();
  await editor.locator('[data-tab=brow]').click();
  const up = editor.locator('[data-key=browY] .step').last();
  for (let i = 0; i < 8; i++) await up.click();
  expect(await editor.locator('[data-key=browY] .value').innerText()).toBe('+6');
  await editor.locator('[data-tab=body]').click();
  await editor.getByText('Female').first().click();
  const slider = (await editor.locator('input[data-key=weight]').boundingBox())!;
  await page.mouse.click(slider.x + slider.width - 2, slider.y + slider.height / 2);
  expect(await editor.locator('.summary').innerText()).toMatch(/HEIGHT 175 CM +WEIGHT \+\d+%/);
  expect(await stored(page)).toMatchObject({ hair: 8, browY: 6, sex: 1, weight: expect.closeTo(1, 1) });

  const figure = (await editor.locator('canvas').boundingBox())!;
  const before = await editor.locator('canvas').screenshot();
  await page.mouse.move(figure.x + 60, figure.y + 100);
  await page.mouse.down();
  await page.mouse.move(figure.x + 160, figure.y + 100, { steps: 4 });
  await page.mouse.up();
  await expect
    .poll(async () => (await editor.locator('canvas').screenshot()).equals(before), PATIENT)
    .toBe(false);

  await page.reload();
  await page.waitForFunction(() => window.__game);
  await page.mouse.click(480, 360);
  await page.waitForFunction(() => window.__game!.input.locked);
  await stopDrawing(page);
  const tool = page.locator('.qv-spawnp');
  const people = () =>
    page.evaluate(() =>
      window.__game!.creatures.map((c) => ({
        hair: c.yoxiData?.hair,
        voice: c.yoxiData?.voice,
        worn: !!c.yoxiHair,
      })),
    );
  await page.keyboard.press('KeyE', { delay: 100 });
  await page.mouse.move(480, 480); // the floor
  await page.mouse.wheel(0, 100);
  await expect.poll(() => tool.innerText(), PATIENT).toMatch(/yoxi/i);
  await page.mouse.click(480, 480, { delay: 100 });
  await expect.poll(people, PATIENT).toEqual([{ hair: 8, voice: 0, worn: true }]);
  await page.mouse.wheel(0, 100);
  await expect.poll(() => tool.innerText(), PATIENT).toMatch(/human.*male/is);
  await page.keyboard.press('KeyV', { delay: 100 });
  await expect.poll(() => tool.innerText(), PATIENT).toMatch(/human.*female/is);
  await page.mouse.click(480, 480, { delay: 100 });
  await expect.poll(people, PATIENT).toMatchObject([{ voice: 0 }, { voice: 1, worn: true }]);
  await openEditor();
  await page.locator('.qv-cu .delete').click();
  await page.locator('.qv-cu .delete', { hasText: 'Click again' }).click();
  await expect.poll(() => stored(page), PATIENT).toBeNull();
  expect(faults).toEqual([]);
});
