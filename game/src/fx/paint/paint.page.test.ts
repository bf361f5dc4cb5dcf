import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { type Served, serveStage } from '../../../../tools/look/build-and-serve';
import { openPage } from '../../../../tools/look/open-page';

let served: Served;
let browser: Browser;
let page: Page;
let faults: string[];

beforeAll(async () => {
  [served, browser] = await Promise.all([serveStage('blood'), launchBrowser()]);
  const before = () => localStorage.setItem('quv.prefs', '{"quality":"custom","vBlood":"2048"}');
  const url = `${served.url}stage.html?show=puddles`;
  ({ page, faults } = await openPage(browser, url, 'stageAt', { width: 96, height: 72, before }));
});
afterAll(async () => {
  await browser.close();
  await served.close();
});

test('a mark on a corner where four tiles meet is the same as one in the middle of a tile', async () => {
  const seams = await page.evaluate(() => {
    const { surf, put, texels } = window.bloodScene!;
    const names = ['drop', 'mist', 'smear', 'hand', 'shoe', 'pool', 'run', 'soot', 'hole', 'powder'];
    return names.map((name, i) => {
      const z = 5 + 2 * i;
      put(name, 5.25, z + 0.25);
      put(name, 8, z);
      surf.flush(1);
      const whole = texels(5.25, z + 0.25);
      const side = Math.sqrt(whole.length / 4);
      const quarters = [-0.1, 0.1].map((dz) => [-0.1, 0.1].map((dx) => texels(8 + dx, z + dz)));
      let sum = 0;
      let off = 0;
      for (let k = 0; k < whole.length; k++) {
        const [x, y] = [Math.floor(k / 4) % side, Math.floor(k / 4 / side)];
        const [right, below] = [Number(x >= side / 2), Number(y >= side / 2)];
        const at = (y + (below ? -side : side) / 2) * side + x + (right ? -side : side) / 2;
        sum += Math.abs(whole[k]);
        off += Math.abs(whole[k] - quarters[below][right][4 * at + (k % 4)]);
      }
      return { name, painted: sum > 5, off: off / sum };
    });
  });
  for (const { name, painted, off } of seams)
    expect({ name, painted, seam: off > 0.01 }).toEqual({ name, painted: true, seam: false });
  expect(faults).toEqual([]);
});

test('blood keeps its amount and its age while its tile moves to the coarse atlas and back', async () => {
  const sums = await page.evaluate(() => {
    const { surf, put, texels } = window.bloodScene!;
    surf.time = 600;
    put('pool', 12.25, 12.25);
    surf.flush(1);
    const weigh = () => {
      const tile = texels(12.25, 12.25);
      const texel = (k: number) => tile[4 * k];
      const count = tile.length / 4;
      let blood = 0;
      let latest = 0;
      let earliest = Number.POSITIVE_INFINITY;
      for (let k = 0; k < count; k++) {
        blood += texel(k) / count;
        if (texel(k) < 0.5) continue;
        latest = Math.max(latest, tile[4 * k + 3]);
        earliest = Math.min(earliest, tile[4 * k + 3]);
      }
      return { count, blood, latest, earliest };
    };
    const slot = () => surf.pt.findLast((s) => s >= 0 && surf.slotT[s] === 600)!;
    const before = weigh();
    const main = slot();
    surf._demote(main);
    surf._release(main);
    surf.flush(1);
    const coarse = weigh();
    surf._promote(slot());
    surf.flush(1);
    return [before, coarse, weigh()];
  });
  expect(sums.map(({ count }) => count)).toEqual([122 * 122, 28 * 28, 122 * 122]);
  for (const { blood, latest, earliest } of sums) {
    expect(blood).toBeCloseTo(sums[0].blood, 1);
    expect([earliest, latest]).toEqual([600, 600]);
  }
});
