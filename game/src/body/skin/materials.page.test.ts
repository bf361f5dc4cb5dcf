/*
 * Draws creature skins in a real browser and judges them by shader programs, draw calls, pixels
 * and screenshots. One server and one browser start before the tests and are shared, while each
 * test opens its own pages through `open`, whose query sets wounds, pose and view. Helpers read
 * the canvas or the renderer inside the page and hand back plain values, which the expectations
 * then compare. Several tests set two pages side by side that differ in one part of the query, so
 * that the rest of the scene cancels out.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { type Served, serveStage } from '../../../../tools/look/build-and-serve';
import { type OpenedPage, openPage } from '../../../../tools/look/open-page';

let served: Served;
let browser: Browser;

beforeAll(async () => {
  // Both start at once, as neither needs the other; if one fails, the hook rejects and the tests
  // do not run.
  [served, browser] = await Promise.all([serveStage('skin'), launchBrowser()]);
});
afterAll(async () => {
  // The browser goes first, so that none of its pages still holds a connection when the server
  // closes.
  await browser.close();
  await served.close();
});

async function open(query: string, before?: () => void): Promise<OpenedPage> {
  // `coloursBelow` reads at 48, 36, the middle of this size: change them together.
  const size = { width: 96, height: 72 };
  const opened = await openPage(browser, `${served.url}stage.html?${query}`, 'stageAt', { ...size, before });
  // Each page is brought to the same moment, or two pictures could differ by time alone.
  await opened.page.evaluate(() => window.stageAt?.(0.2));
  return opened;
}

const drawn = (page: Page) =>
  page.evaluate(() => {
    const { programs, render } = window.skinScene!;
    // `\w+` stops at a hyphen: 'creature-skin-v20' gives 'creature-skin', so a new version number
    // breaks no test. Programs of other materials give undefined and are dropped below.
    const keys = (programs ?? []).map(({ cacheKey }) => /creature-\w+/.exec(cacheKey)?.[0]);
    // Sorted, because the order in which programs were compiled does not matter.
    return { calls: render.calls, keys: keys.filter((key) => key !== undefined).sort() };
  });

test('people share their programs, and each is one draw and one for the shadow', async () => {
  const one = await drawn((await open('wound=none&from=front')).page);
  const three = await drawn((await open('wound=entry,burn&from=front&people=3')).page);
  expect(three.keys).toEqual(['creature-depth', 'creature-skin', 'creature-skin']); // with marks and without
  // Two more people at two calls each make 4; the calls for the rest of the scene cancel out.
  expect(three.calls - one.calls).toBe(4);
});

// With everything above the 15 vectors that any device has taken up by others, the program must still link.
test('the skin makes do with 15 varying vectors', async () => {
  const { faults } = await open('wound=none', () => {
    const proto = WebGL2RenderingContext.prototype;
    const { shaderSource } = proto;
    proto.shaderSource = function (shader, source) {
      // A device with 31 vectors has 16 to spare; filling those leaves the skin 15, as on the
      // poorest device that WebGL 2 allows.
      const spare = this.getParameter(this.MAX_VARYING_VECTORS) - 15;
      const isVertex = source.includes('gl_Position');
      // The vertex shader writes every filler and the fragment shader adds them all up for a
      // possible discard. Otherwise the compiler could drop them as unused, and they would take no
      // room.
      const use = isVertex
        ? `for (int i = 0; i < ${spare}; i++) others[i] = position.xyzx * float(i);`
        : `vec4 sum = vec4(0.0); for (int i = 0; i < ${spare}; i++) sum += others[i]; if (sum.x == 0.123) discard;`;
      const filled = source.replace('void main() {', `varying vec4 others[${spare}];\nvoid main() {\n${use}`);
      // Shaders that do not mention vWounds pass unchanged, so the fillers crowd only programs
      // with that varying.
      shaderSource.call(this, shader, source.includes('vWounds') ? filled : source);
    };
  });
  expect(faults).toEqual([]);
});

/** The colours in the middle of the picture and so many pixels below it. */
const coloursBelow = (page: Page, pixels: number[]) =>
  page.evaluate((pixels) => {
    const gl = document.querySelector('canvas')!.getContext('webgl2')!;
    const pixel = new Uint8Array(4);
    return pixels.map((below) => {
      // Rows count from the bottom of the picture in WebGL, so subtracting moves down.
      gl.readPixels(48, 36 - below, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
      // A copy, as the next read overwrites the same buffer.
      return [...pixel];
    });
  }, pixels);

test.each(['stand', 'reach'])('a bullet hole stays on its spot of skin: %s', async (pose) => {
  const { page } = await open(`wound=entry&bleed=3&pose=${pose}`);
  // From the middle down: the dark hole, blood that has run 5 pixels below it, and clean skin at
  // 12. A mark that slid off its spot in either pose would upset this order.
  const [hole, blood, skin] = await coloursBelow(page, [0, 5, 12]);
  // Alpha is left out: at 255 it would be the largest value of an opaque pixel.
  expect(Math.max(...hole.slice(0, 3))).toBeLessThan(60);
  expect(blood[0]).toBeGreaterThan(2 * blood[1]);
  expect(skin[1]).toBeGreaterThan(100);
});

/** Pixels with more than twice as much red as green. */
const redPixels = (page: Page) =>
  page.evaluate(() => {
    const gl = document.querySelector('canvas')!.getContext('webgl2')!;
    const { drawingBufferWidth: width, drawingBufferHeight: height } = gl;
    const pixels = new Uint8Array(4 * width * height);
    gl.readPixels(0, 0, width, height, gl.RGBA, gl.UNSIGNED_BYTE, pixels);
    // The filter runs over single bytes: each fourth is a red one, with its green right after it.
    // Red 90 with green 40 counts, red 50 with green 30 does not. The floor of 40 keeps out
    // near-black pixels, where the ratio means little.
    return pixels.filter((red, i) => i % 4 === 0 && red > 40 && red > 2 * pixels[i + 1]).length;
  });

test.each([
  { what: 'wounds, stains and burns', query: 'wound=exit,cut,stain,burn&bleed=60&flow=2' },
  { what: 'stumps', query: 'wound=none&cut=2&height=0.5&from=side' },
])('with gore off $what are not red', async ({ query }) => {
  const [full, off] = await Promise.all(
    ['full', 'off'].map(async (gore) => redPixels((await open(`${query}&gore=${gore}`)).page)),
  );
  // Shows that the scene has red to lose; without it an empty picture would pass the check for 0.
  expect(full).toBeGreaterThan(10);
  expect(off).toBe(0);
});

test('a forearm that bleeds stains no hip, though it hung beside it', async () => {
  // The arm is raised in the picture, but marks lie in rest coordinates, where it hangs by the
  // hip. Distance alone would let its blood reach the hip's skin.
  const { page } = await open('wound=stain,exit&bleed=250&site=arm&look=hip&pose=raise');
  const [[red, green]] = await coloursBelow(page, [0]);
  expect(red).toBeLessThan(2 * green);
});

test('a forearm that burns chars no hip', async () => {
  // Shared by both pages, so that only the wound differs between them.
  const hip = 'site=arm&look=hip&pose=raise&from=side&heat=1&around=0.14';
  const pictures = ['burn', 'none'].map(async (wound) =>
    (await open(`wound=${wound}&${hip}`)).page.screenshot(),
  );
  const [burnt, whole] = await Promise.all(pictures);
  // Compares the bytes of the image files, so a single pixel of another colour fails the test.
  expect(burnt.equals(whole)).toBe(true);
});

test.each([
  { what: 'burnt through', query: 'wound=none&burnt=1&site=belly' },
  { what: 'open in front and behind', query: 'wound=defect&site=belly,loin' },
])('nobody sees the sky through a body: $what', async ({ query }) => {
  const { page } = await open(query);
  const [[red, , blue]] = await coloursBelow(page, [0]);
  // Sky would be bluer than red: red 100 with blue 180 fails, red 120 with blue 70 passes. The
  // floor of 40 lets a dark inside pass whatever its tint.
  expect(blue).toBeLessThan(Math.max(40, red));
});
