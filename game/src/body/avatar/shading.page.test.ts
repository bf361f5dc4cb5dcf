/*
 * Draws avatars in a real browser that has few varying vectors to spare, and judges the shaders by
 * counting coloured pixels and compiled programs. open() makes a page whose shaders are padded by
 * takeVectors() and which gets a test avatar in place of the file it asks for. play() then runs a
 * script up to a moment and reads the picture back. Calls of play() on one page build on one
 * another: people and wounds stay, and the seconds count on from the first script.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { testAvatar } from '../../../../tools/avatars/test-avatar';
import { launchBrowser } from '../../../../tools/look/browser';
import { visit } from '../../main/trial';

const SIZE = { width: 120, height: 90 };

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

/** On a device with so many varying vectors: others take up the rest in every program of an avatar. */
async function open(vectors: number): Promise<Page> {
  const query = `test=look&npc=0&vectors=${vectors}`;
  const { page } = await visit(browser, query, { ...SIZE, picture: true, before: takeVectors });
  const file = Buffer.from(await testAvatar('1'));
  // Must stand before a script calls for an avatar, which happens only in play(), after open() has
  // returned.
  await page.route('**/avatar-1.vrm', (route) => route.fulfill({ body: file }));
  return page;
}

/** Runs in the page. */
function takeVectors(): void {
  const left = Number(new URL(location.href).searchParams.get('vectors'));
  const proto = WebGL2RenderingContext.prototype;
  const { shaderSource } = proto;
  proto.shaderSource = function (shader, source) {
    // Where the device has 31 and 15 are to be left, 16 are taken up. Both shaders have to use
    // them, since a linker may drop varyings that have no effect; hence the odd sum and discard.
    const n = this.getParameter(this.MAX_VARYING_VECTORS) - left;
    const use = source.includes('gl_Position')
      ? `for (int i = 0; i < ${n}; i++) others[i] = position.xyzx * float(i);`
      : `vec4 sum = vec4(0.0); for (int i = 0; i < ${n}; i++) sum += others[i]; if (sum.x == 0.123) discard;`;
    const filled = source.replace('void main() {', `varying vec4 others[${n}];\nvoid main() {\n${use}`);
    shaderSource.call(this, shader, source.includes('vQuvA') ? filled : source);
  };
}

/** Plays so many seconds of a script, and tells what is drawn then. */
const play = (page: Page, words: string, until: number) =>
  page.evaluate(
    async ({ words, until, width, height }) => {
      window.__look?.begin(words);
      await window.__look?.reach(until);
      const { renderer } = window.__game!;
      const gl = renderer.getContext();
      const pixels = new Uint8Array(4 * width * height);
      gl.readPixels(0, 0, width, height, gl.RGBA, gl.UNSIGNED_BYTE, pixels);
      let blood = 0;
      let lines = 0; // round the clothes: they are mauve
      for (let o = 0; o < pixels.length; o += 4) {
        const [red, green, blue] = pixels.subarray(o, o + 3);
        // Red has to stand out from both others: 120, 40, 30 counts as blood, while a grey of 100,
        // 100, 100 counts as neither blood nor line.
        if (red > 50 && red > 2.5 * green && red > 2 * blue) blood++;
        if (red > 1.1 * green && blue > 1.05 * green) lines++;
      }
      // inject() puts this mark into the key of every material that it changes.
      const programs = renderer.info.programs?.filter(({ cacheKey }) => cacheKey.includes('quv-vrm'));
      return { blood, lines, programs: programs?.length };
    },
    { words, until, ...SIZE },
  );

test('15 varying vectors are enough; a second wearer needs no program of its own; clothes bleed and burn away', async () => {
  const page = await open(15);
  const one = await play(page, 'person 0,3 avatar; cam 0,1.15,2.2 look 0,1.1,3; wait 0.2', 0.2);
  expect(one.programs).toBeGreaterThan(2);
  expect(one.blood).toBe(0);
  await page.evaluate(() => window.__game!.creatures[0].vrm?.precompileVariants()); // they come while play goes on
  // Counted after the variants are compiled, so that a higher number later can only come from the
  // second wearer.
  const all = await play(page, '', 0.2);
  const two = await play(page, 'person 0.5,3 avatar; wait 0.1', 0.3);
  expect(two.programs).toBe(all.programs);
  const hurt = await play(page, 'shoot belly; shoot chest; shoot belly; shoot chest; wait 0.2', 0.5);
  expect(hurt.blood).toBeGreaterThan(10);

  await page.evaluate(() => {
    for (const c of window.__game!.creatures) {
      c.marks.heat.fill(1);
      c.marks.cons.fill(0.99); // nearly to the bone
      c.ignite(0, 1);
    }
  });
  const burnt = await play(page, 'wait 0.3', 0.8);
  // Two people are in view by now, yet less than a fifth of the first one's mauve may be left: of
  // 500 pixels, fewer than 100.
  expect(burnt.lines).toBeLessThan(0.2 * one.lines); // else they stand behind the bones
});

test('a device that can not draw the avatar says so, and the person keeps the game’s body', async () => {
  // The avatar's shaders need more than 8, so linking them fails.
  const page = await open(8);
  await expect(play(page, 'person 0,3 avatar; wait 0.2', 0.2)).rejects.toThrow('shader link failed');
  const worn = await page.evaluate(() => {
    const [{ vrm, mats }] = window.__game!.creatures;
    return [Boolean(vrm), mats.normal.visible];
  });
  expect(worn).toEqual([false, true]);
});
