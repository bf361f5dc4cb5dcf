/*
 * Paints in a real browser and judges the result by the texels of single tiles or by the pixels of
 * a drawn frame. All tests share one page, opened once: marks are put through window.bloodScene,
 * flushed and then read back. Paint and the blood clock carry over from one test to the next, so a
 * test either paints in a place of its own or compares with a look taken just before.
 */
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
    const names = ['drop', 'mist', 'smear', 'hand', 'shoe', 'pool', 'run', 'soot', 'hole', 'powder', 'tread'];
    return names.map((name, i) => {
      // Rows 2 m apart keep the marks of different brushes from running into each other.
      const z = 5 + 2 * i;
      put(name, 5.25, z + 0.25);
      put(name, 8, z);
      surf.flush(1);
      const whole = texels(5.25, z + 0.25);
      const side = Math.sqrt(whole.length / 4);
      // One point on each side of the corner picks the four tiles, as quarters[below][right].
      const quarters = [-0.1, 0.1].map((dz) => [-0.1, 0.1].map((dx) => texels(8 + dx, z + dz)));
      let sum = 0;
      let off = 0;
      for (let k = 0; k < whole.length; k++) {
        const [x, y] = [Math.floor(k / 4) % side, Math.floor(k / 4 / side)];
        const [right, below] = [Number(x >= side / 2), Number(y >= side / 2)];
        // The mark's centre is the middle of the whole tile but the shared corner of the four, so
        // each half moves by half a tile. With 122 texels a side, column 60 is found in column 121
        // of the left tile and column 61 in column 0 of the right one.
        const at = (y + (below ? -side : side) / 2) * side + x + (right ? -side : side) / 2;
        sum += Math.abs(whole[k]);
        off += Math.abs(whole[k] - quarters[below][right][4 * at + (k % 4)]);
      }
      return { name, painted: sum > 5, off: off / sum };
    });
  });
  // Without the check of painted, an empty tile would pass: 0 / 0 is NaN, which is not above 0.01.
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
      // The first of a texel's four values is the amount of blood, the last the time it was
      // painted.
      const texel = (k: number) => tile[4 * k];
      const count = tile.length / 4;
      let blood = 0;
      let latest = 0;
      let earliest = Number.POSITIVE_INFINITY;
      for (let k = 0; k < count; k++) {
        // An average, not a sum, since the coarse tile has far fewer texels for the same area.
        blood += texel(k) / count;
        // Texels with little or no blood are left out, so that their times do not count.
        if (texel(k) < 0.5) continue;
        latest = Math.max(latest, tile[4 * k + 3]);
        earliest = Math.min(earliest, tile[4 * k + 3]);
      }
      return { count, blood, latest, earliest };
    };
    // Found by its time and looked up anew after each move, because the tile then lies in another
    // slot.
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
    // Within 0.05 of the amount before the moves.
    expect(blood).toBeCloseTo(sums[0].blood, 1);
    expect([earliest, latest]).toEqual([600, 600]);
  }
});

test('from afar too, paint shows soon, fades, hides with gore off, and a slot used again shows nothing of what it held', async () => {
  const redness = await page.evaluate(() => {
    const { surf, put, showBlood } = window.bloodScene!;
    const view = document.querySelector('canvas')!;
    const pen = new OffscreenCanvas(view.width, view.height).getContext('2d')!;
    // The frame is drawn and copied in one go, as a WebGL canvas may lose its picture once the
    // browser has shown it. Grey pixels add nothing to the sum: only the surplus of red over green
    // counts.
    const look = () => {
      window.stageAt?.(0);
      pen.drawImage(view, 0, 0);
      const { data } = pen.getImageData(0, 0, view.width, view.height);
      let red = 0;
      for (let k = 0; k < data.length; k += 4) red += Math.max(0, data[k] - data[k + 1]);
      return red;
    };
    surf.flush(1);
    const clean = look();
    const owners = surf.slotOwner.slice();
    put('pool', -0.25, 0.75);
    surf.flush(1);
    const painted = look();
    showBlood(false);
    const hidden = look();
    showBlood(true);
    // The first slot whose owner has changed since the copy was taken is one that the pool has
    // just got.
    const slot = surf.slotOwner.findIndex((pi, s) => pi !== owners[s]);
    // Starts the fading by hand, without an entry in surf.fading, so releaseFaded does not free
    // the slot. The mark is needed for the graphics card's copy to learn of it.
    surf.ptF[surf.slotOwner[slot]] = surf.time;
    surf._ptMark(surf.slotOwner[slot]);
    surf.time += 2.4;
    // With no time passed, fadeInTime returns at once and no other patch begins to fade.
    surf.flush(0);
    const faded = look();
    surf._giveUp(slot);
    // In another tile than the pool, so any red left over from the slot's former paint would show
    // up here.
    put('hole', 0.25, 0.75);
    surf.flush(0);
    const reused = surf.slotOwner[slot] >= 0;
    const above = (red: number) => red - clean;
    return {
      painted: above(painted),
      hidden: above(hidden),
      faded: above(faded),
      again: above(look()),
      reused,
    };
  });
  expect(redness.reused).toBe(true);
  // Also makes sure that the two ratios below divide by a real amount.
  expect(redness.painted).toBeGreaterThan(2000);
  expect(redness.hidden).toBeLessThanOrEqual(0); // with all that lay there before
  expect(redness.faded / redness.painted).toBeLessThan(0.5);
  expect(redness.again / redness.painted).toBeLessThan(0.1);
});

test('only wet blood reflects the surroundings', async () => {
  const reflected = await page.evaluate(() => {
    const { surf, put } = window.bloodScene!;
    const { material } = surf.world.mesh;
    const view = document.querySelector('canvas')!;
    const pen = new OffscreenCanvas(view.width, view.height).getContext('2d')!;
    // The difference between light(1) and light(0) is what the reflections alone add; everything
    // else in the frame cancels out, alpha included.
    const light = (reflections: number) => {
      material.envMapIntensity = reflections;
      window.stageAt?.(0);
      pen.drawImage(view, 0, 0);
      const { data } = pen.getImageData(0, 0, view.width, view.height);
      return data.reduce((sum, value) => sum + value, 0);
    };
    const old = light(1) - light(0);
    put('pool', -0.25, 0.25);
    surf.flush(1);
    const fresh = light(1) - light(0);
    // An hour on the blood clock, after which the same pool must reflect nothing.
    surf.time += 3600;
    surf.flush(1);
    return { old, fresh, dry: light(1) - light(0) };
  });
  expect(reflected).toEqual({ old: 0, fresh: expect.any(Number), dry: 0 });
  expect(reflected.fresh).toBeGreaterThan(300);
});
