/*
 * Measures in a browser how long the main view and the electric car's second view take to draw.
 * Once the car has its screen, the player is seated in it, and twelve rounds time one drawing of
 * each. The medians in ms go to the console, and no figure is asserted.
 */
import { afterAll, beforeAll, test } from 'vitest';
import type { Browser } from 'playwright-core';
import { launchBrowser } from '../../../../tools/look/browser';
import { visit } from '../../main/trial';
let browser: Browser;
beforeAll(async () => { browser = await launchBrowser(); });
afterAll(() => browser.close());
test('frames', async () => {
  const { page } = await visit(browser, 'test=look&npc=0&map=lab', { width: 640, height: 400, picture: true });
  await page.waitForFunction(() => window.__game!.cars.find(({ spec }) => spec.ev)!.tech !== null);
  const rows = await page.evaluate(async () => {
    const game = window.__game!;
    const car = game.cars.find(({ spec }) => spec.ev)!;
    car.placeAt({ x: -20, y: 0, z: 40 }, Math.PI);
    game.enterCar(car);
    car.fp = true;
    const { renderer, world, camera } = game;
    const gl = renderer.getContext();
    const px = new Uint8Array(4);
    // Reading a pixel back makes the call wait until the GPU has finished. Without it, little more
    // than the issuing of commands would be timed.
    const time = (work: () => void) => { const t = performance.now(); work(); gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, px); return performance.now() - t; };
    const out: string[] = [];
    await new Promise((r) => setTimeout(r, 3000));
    const main: number[] = [], second: number[] = [];
    for (let i = 0; i < 12; i++) {
      await new Promise(requestAnimationFrame);
      main.push(time(() => renderer.render(world.scene, camera)));
      car.tech!.camOn = true;
      second.push(time(() => car.tech!.render(renderer, world.scene)));
      await new Promise(requestAnimationFrame);
      car.tech!.camOn = true;
      car.tech!.render(renderer, world.scene); // the odd one draws nothing
    }
    // Sorts the list in place and takes index 6 of 12, the upper of the two middle values.
    const med = (l: number[]) => l.sort((a, b) => a - b)[l.length >> 1].toFixed(1);
    out.push(`main ${med(main)} second ${med(second)}`);
    return out;
  });
  console.log(rows.join('\n'));
}, 400_000);
