/*
 * Renders a stage in a real browser and compares single pixels with the sky, to show that the
 * fog's extra varying still links and hides what is far off. The shader hook goes in through
 * openPage, stageAt then sets the scene, and only after that are pixels read.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { serveStage } from '../../../../tools/look/build-and-serve';
import { openPage } from '../../../../tools/look/open-page';

/** Takes up all varying vectors above the 15 that any device has: what needs more no longer links. */
function leaveFifteen(): void {
  const proto = WebGL2RenderingContext.prototype;
  const { shaderSource } = proto;
  proto.shaderSource = function (shader, source) {
    // A device that offers 31 vectors has 16 taken away; the shaders under test must do with the
    // other 15.
    const spare = this.getParameter(this.MAX_VARYING_VECTORS) - 15;
    // Only a vertex shader writes gl_Position. The fragment side has to read the array in a way
    // that can change the picture, or the linker could drop it as unused and no vectors would be
    // taken up.
    const use = source.includes('gl_Position')
      ? `for (int i = 0; i < ${spare}; i++) others[i] = vec4(float(i));`
      : `vec4 sum = vec4(0.0); for (int i = 0; i < ${spare}; i++) sum += others[i]; if (sum.x == 0.123) discard;`;
    const filled = source.replace('void main() {', `varying vec4 others[${spare}];\nvoid main() {\n${use}`);
    shaderSource.call(this, shader, source.includes('vFogW') ? filled : source);
  };
}

/** Colours px right of the middle and below it. */
const coloursAt = (page: Page, places: [number, number][]) =>
  page.evaluate((places) => {
    const gl = document.querySelector('canvas')!.getContext('webgl2')!;
    const pixel = new Uint8Array(4);
    return places.map(([right, below]) => {
      // readPixels counts rows from the bottom, so a place below the middle is subtracted: 14
      // below is row 86.
      gl.readPixels(150 + right, 100 - below, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
      return [...pixel];
    });
  }, places);

test('people, cars and fires fade into the sky, also where a device passes on 15 vectors', async () => {
  const [served, browser] = await Promise.all([serveStage('zone-fog'), launchBrowser()]);
  const size = { width: 300, height: 200, before: leaveFifteen };
  const { page, faults } = await openPage(browser, `${served.url}stage.html`, 'stageAt', size);
  await page.evaluate(() => window.stageAt?.(1));
  const [sky, near, gone, burning] = await coloursAt(page, [
    [0, -90],
    [-24, 14],
    [45, 12],
    [58, 12],
  ]);
  expect(faults).toEqual([]);
  expect(gone).toEqual(sky);
  expect(burning).toEqual(sky);
  expect(near).not.toEqual(sky);
  await browser.close();
  await served.close();
});
