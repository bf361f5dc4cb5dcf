// sound.ts: ten seconds of a fight, rendered without a sound card: what the browser's audio thread has to do. Below real
// time sound drops out; a weak device has a tenth of this machine's speed.

import type { Page } from 'playwright-core';
import { launchBrowser } from '../look/browser';
import { serveStage } from '../look/build-and-serve';
import { openPage } from '../look/open-page';
import type { Row } from './rows';

const FIGHT = 10; // s
const ROUNDS = 3; // other work on the machine only ever slows one down

export async function benchSound(): Promise<Row[]> {
  const [served, browser] = await Promise.all([serveStage('sound'), launchBrowser()]);
  try {
    const { page } = await openPage(browser, `${served.url}stage.html?silent=1`, 'stageAt');
    return [
      { what: `a fight of ${FIGHT} s, full audio`, value: await speed(page, false), unit: 'x real time' },
      { what: 'the same, light audio', value: await speed(page, true), unit: 'x real time' },
    ];
  } finally {
    await browser.close();
    await served.close();
  }
}

async function speed(page: Page, lite: boolean): Promise<number> {
  let best = 0;
  for (let round = 0; round < ROUNDS; round++)
    best = Math.max(best, (1000 * FIGHT) / (await fight(page, lite)));
  return best;
}

/** Thirty people around the listener are shot at, run, fall and bleed. The ms that rendering takes. */
function fight(page: Page, lite: boolean): Promise<number> {
  const moments = Array.from({ length: 10 * FIGHT }, (_, n) => n / 10);
  const people = Array.from({ length: 30 }, (_, n) => {
    const away = 2 + (n % 9); // m
    return { x: away * Math.sin(2.4 * n), y: 1, z: away * Math.cos(2.4 * n) };
  });
  return page.evaluate(
    async (given) => {
      const { ms } = await window.soundScene!.hear(
        given.moments.length / 10,
        (a, t) => {
          const n = Math.round(10 * t);
          const one = given.people[n % 30];
          const other = given.people[(n + 7) % 30];
          a.gunshot(1, { kind: 'rifle', pos: one });
          a.tink(1, one, '762');
          a.bodyHit(other, { E: 1200, bone: n % 2 === 0 });
          a.impact('hard', other);
          for (let k = 0; k < 6; k++) a.footstep(given.people[(n + k) % 30], true);
          if (n % 10 === 0) a.bodyFall(other, 3);
          if (n % 50 === 0) a.boom(0, other);
        },
        { lite: given.lite, ready: true },
        given.moments,
      );
      return ms;
    },
    { moments, people, lite },
  );
}
