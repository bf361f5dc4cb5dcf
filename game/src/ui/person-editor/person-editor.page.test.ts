/*
 * Drives the running game in a browser to check that a person designed with the mouse is drawn,
 * saved and later placed in the world. Both tests share one browser, and each calls play for a
 * page and ends by expecting no faults. The helpers read the saved design from localStorage, count
 * the bright pixels of the figure and keep the world from being drawn. The last takes two steps in
 * order: beginUnseen wraps the draw calls as the page begins, and drawOnlyFigure, once the game
 * exists, sets the flag that lets them through again.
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

/**
 * With nothing saved getItem gives null, and the text 'null' then parses to null, so a missing
 * design comes back as a value instead of throwing.
 */
const stored = (page: Page) => page.evaluate(() => JSON.parse(localStorage.getItem('quv.yoxi') ?? 'null'));

/** How many pixels of the figure's picture, or of its topmost rows, are neither its ground nor the floor. */
const drawn = (page: Page, rows?: number) =>
  page.evaluate((rows) => {
    const canvas = document.querySelector<HTMLCanvasElement>('.qv-person canvas')!;
    // Rows are counted from the top, so a limit of 300 takes in the head of a standing figure and
    // leaves out what is lower.
    const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, rows ?? canvas.height);
    let count = 0;
    // Four bytes make a pixel and only its red is looked at. The floor's colour has a red of 28,
    // under the limit of 60.
    for (let i = 0; i < data.length; i += 4) if (data[i] > 60) count++;
    return count;
  }, rows);

/** Runs in the page: by software a picture of the world takes a second, and only the figure is to be seen. */
const beginUnseen = () => {
  // The prototype is changed, not a context, so the wrappers hold for whatever context the game
  // makes later.
  const { prototype } = WebGL2RenderingContext;
  for (const name of [
    'drawArrays',
    'drawElements',
    'drawArraysInstanced',
    'drawElementsInstanced',
  ] as const) {
    const draw = prototype[name];
    Object.assign(prototype, {
      [name](...args: unknown[]) {
        // Until drawOnlyFigure sets the flag the call is dropped. The flag is looked up at each
        // call, so nothing has to be unwrapped; `this` is the context and must be handed on.
        if ('onlyFigure' in window) Reflect.apply(draw, this, args);
      },
    });
  }
};

const drawOnlyFigure = (page: Page) =>
  page.evaluate(() => {
    const { renderer, world, vm } = window.__game!;
    // Bound and kept before the method is replaced, or the new render would call itself.
    const render = renderer.render.bind(renderer);
    renderer.render = (scene, camera) => {
      if (scene !== world.scene && scene !== vm.scene) render(scene, camera);
    };
    // compileAsync of three waits for the materials that compile returns, so an empty set lets it
    // finish at once.
    renderer.compile = () => new Set(); // nor is anything of the world made ready
    // Set last: from here on draw calls pass, and by then the scenes of the world and of the view
    // model are already filtered out.
    Object.assign(window, { onlyFigure: true });
  });

const openEditor = async (page: Page) => {
  await drawOnlyFigure(page);
  await page.evaluate(() => document.exitPointerLock()); // as the browser does at Escape
  await page.locator('.qv-pm .tab', { hasText: 'Customize' }).click();
  await page.locator('.qv-cu .thing').first().click();
};

test('with the mouse alone somebody is designed, seen from all sides, and kept', async () => {
  const { page, faults } = await play(browser, {
    width: 960,
    height: 720,
    picture: true,
    before: beginUnseen,
  });
  const editor = page.locator('.qv-person');
  await openEditor(page);
  await expect.poll(() => drawn(page), PATIENT).toBeGreaterThan(20_000);

  await editor.locator('[data-tab=hair]').click();
  await editor.locator('[data-style="8"]').click();
  await editor.locator('[data-tab=brow]').click();
  const up = editor.locator('[data-key=browY] .step').last();
  // Eight clicks for a value that ends at +6: the clicks beyond the end must change nothing.
  for (let i = 0; i < 8; i++) await up.click();
  expect(await editor.locator('[data-key=browY] .value').innerText()).toBe('+6');
  await editor.locator('[data-tab=body]').click();
  await editor.getByText('Female').first().click();
  const slider = (await editor.locator('input[data-key=weight]').boundingBox())!;
  const heavy = (await editor.locator('.gauge svg').last().boundingBox())!;
  expect(heavy.x).toBeGreaterThan(slider.x + slider.width); // beside the slider
  // Two pixels inside the right end, which sets a weight of nearly 1.
  await page.mouse.click(slider.x + slider.width - 2, slider.y + slider.height / 2);
  expect(await editor.locator('.summary').innerText()).toMatch(/HEIGHT 175 CM +WEIGHT \+\d+%/);
  const weight = await editor.locator('.summary').innerText();
  // Eight pixels left of the last click is still on the thumb, so taking hold of it must not make
  // the value jump.
  await page.mouse.click(slider.x + slider.width - 10, slider.y + slider.height / 2); // on its thumb
  expect(await editor.locator('.summary').innerText()).toBe(weight);
  await page.keyboard.press('ArrowLeft'); // one step back, in the same tab
  expect(await editor.locator('.summary').innerText()).not.toBe(weight);

  const figure = (await editor.locator('canvas').boundingBox())!;
  // Taken before the drag; the poll below waits until the canvas no longer has the same bytes,
  // which shows that the figure was turned.
  const before = await editor.locator('canvas').screenshot();
  await page.mouse.move(figure.x + 60, figure.y + 100);
  await page.mouse.down();
  await page.mouse.move(figure.x + 160, figure.y + 100, { steps: 4 });
  await page.mouse.up();
  await expect
    .poll(async () => (await editor.locator('canvas').screenshot()).equals(before), PATIENT)
    .toBe(false);

  await editor.locator('[data-tab=face]').click();
  const photo = await editor.locator('[data-tab=face]').screenshot(); // red
  await editor
    .locator('input[type=file]')
    .setInputFiles({ name: 'me.png', mimeType: 'image/png', buffer: photo });
  // The picture is read and fitted after the file is chosen, so the saved design is compared only
  // once the photo is marked as worn.
  await editor.locator('.photo img.worn').waitFor();
  // closeTo with one digit accepts a difference below 0.05, as the click on the slider doesn't hit
  // 1 exactly.
  const design = { hair: 8, browY: 6, sex: 1, mask: 1, weight: expect.closeTo(1, 1) };
  expect(await stored(page)).toMatchObject(design);

  // A reload makes a new window: the flag and the changed renderer are gone, so openEditor has to
  // set them again, while the design must come back from storage.
  await page.reload();
  await page.waitForFunction(() => '__game' in window);
  await page.mouse.click(480, 360);
  await page.waitForFunction(() => window.__game?.input.locked);
  await openEditor(page);
  await expect.poll(() => drawn(page, 300), PATIENT).toBeGreaterThan(20_000); // the photo, over the face
  expect(await stored(page)).toMatchObject(design);
  expect(faults).toEqual([]);
});

test('the spawn tool places whom the player designed, and with V a woman', async () => {
  // Only the hair is given, so all other fields have to be filled in by the game.
  const before = () => localStorage.setItem('quv.yoxi', '{"hair":8}');
  const { page, faults } = await play(browser, { before });
  const tool = page.locator('.qv-spawnp');
  const people = () =>
    page.evaluate(() =>
      window.__game!.creatures.map((c) => ({ voice: c.yoxiData?.voice, hair: c.yoxiHair?.visible })),
    );
  await page.keyboard.press('KeyE', { delay: 100 });
  await page.mouse.move(320, 276); // the floor
  await page.mouse.wheel(0, -100); // the last of all kinds
  await expect.poll(() => tool.innerText(), PATIENT).toMatch(/yoxi/i);
  await page.mouse.click(320, 276, { delay: 100 });
  await expect.poll(people, PATIENT).toEqual([{ voice: 0, hair: true }]);
  await page.mouse.wheel(0, 100);
  await expect.poll(() => tool.innerText(), PATIENT).toMatch(/human\s*male/i);
  await page.keyboard.press('KeyV', { delay: 100 });
  await expect.poll(() => tool.innerText(), PATIENT).toMatch(/human\s*female/i);
  await page.mouse.click(320, 276, { delay: 100 });
  // The first person must stay as placed: V changes only who is placed next.
  await expect.poll(people, PATIENT).toEqual([
    { voice: 0, hair: true },
    { voice: 1, hair: true },
  ]);
  expect(faults).toEqual([]);
});
