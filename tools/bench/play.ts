// play.ts: three scenes of heavy play in the real page, warmed up as at any start, all but the drawing of the picture.
// A frame's cost is the time that the processor spent on the page's own thread, in R: one R is a frame of a plain ragdoll
// of a rigid-body engine, timed in the same seconds. So a busy machine changes little but how long this takes.
// SCENE=calm, fight or blasts plays only that one.

import type { Browser, Page } from 'playwright-core';
import type { Game } from '../../game/src/game';
import { launchBrowser } from '../look/browser';
import { serveGame } from '../look/build-and-serve';
import { openPage } from '../look/open-page';
import { fallenRigidRagdoll } from './rigid-ragdoll';
import type { Row } from './rows';
import { watchWork } from './work';

const SECONDS = 45; // of the game's own time: garbage is collected again and again
const H = 1 / 120; // s, half a frame
const CHECK = 200; // ms between two looks at the game's clock ...
const YARDSTICKS = 60; // ... each after so many frames of the ragdoll

interface Scene {
  what: string;
  /** Runs in the page, in an empty map. */
  begin(game: Game): void;
}

const SCENES: Record<string, Scene> = {
  calm: { what: '30 calm people, 4 animals, cars, doors', begin: gather },
  fight: { what: '16 against 16 with rifles', begin: fight },
  blasts: { what: 'grenades and a burning car among 30', begin: blast },
};

export async function benchPlay(): Promise<Row[]> {
  const only = process.env.SCENE;
  const scenes = only ? [SCENES[only]] : Object.values(SCENES);
  const served = await serveGame(true);
  const browser = await launchBrowser();
  try {
    const page = await openWarm(browser, served.url);
    const stepRigid = await fallenRigidRagdoll(H);
    const rows: Row[] = [];
    for (const scene of scenes) rows.push(...(await play(page, scene, stepRigid)));
    return rows;
  } finally {
    await browser.close();
    await served.close();
  }
}

// ---- the page

/** As a player opens it, and not before all that it makes ready is there. */
async function openWarm(browser: Browser, url: string): Promise<Page> {
  const options = { picture: false, before: evenFrames };
  const { page } = await openPage(browser, `${url}?play=1`, '__game', options);
  await page.mouse.click(320, 200);
  await page.waitForFunction(() => window.__game?.input.locked);
  await page.waitForFunction(() => performance.getEntriesByName('warm-up: done').length > 0);
  await page.evaluate(drawNoWorld);
  return page;
}

/** Runs in the page: to the game no frame is ever late. */
function evenFrames(): void {
  const { requestAnimationFrame } = window;
  let real = 0; // ms
  let even = 0;
  window.requestAnimationFrame = (callback) =>
    requestAnimationFrame((now) => {
      if (now !== real) even = (even || now) + 1000 / 60;
      real = now;
      callback(even);
    });
}

/** Runs in the page. What is drawn into textures, such as blood on a floor, is part of a frame's work. */
function drawNoWorld(): void {
  const { renderer, world, vm } = window.__game!;
  const { render } = renderer;
  renderer.render = (scene, camera) => {
    if (scene !== world.scene && scene !== vm.scene) render.call(renderer, scene, camera);
  };
}

// ---- the scenes

function gather(game: Game): void {
  for (let n = 0; n < 30; n++) game.spawn();
  for (const kind of ['animal_l', 'animal_s', 'animal_l', 'animal_s'] as const) game.spawnAnimal(kind);
}

function fight({ factions, spawn }: Game): void {
  while (factions.loadout !== 'ak') factions.cycleLoad(1);
  for (let n = 0; n < 32; n++) {
    const [side, team, heading] = n % 2 ? ([1, 'red', Math.PI] as const) : ([-1, 'blue', 0] as const);
    factions.assign(spawn(1.3 * ((n >> 1) - 7.5), 5 * side, heading), team);
  }
  factions.start();
}

/** In the car park: a grenade between two cars, the page's first flame, another grenade. */
function blast(game: Game): void {
  for (let n = 0; n < 30; n++) game.spawn(-28 - 2 * (n % 5), 3 * Math.floor(n / 5) - 14);
  const sedan = game.cars.find(({ kind }) => kind === 'sedan')!;
  const at = sedan.pos.clone();
  const events = [
    { t: 3, run: () => game.explode(at.clone().setZ(at.z - 2.5)) },
    { t: 10, run: () => game.startBurn?.(sedan, 1, 60) },
    { t: 25, run: () => game.explode(at.set(-30, 0.05, 0)) },
  ];
  let t = 0; // s
  game.onSubstep = (h) => {
    t += h;
    if (events.length > 0 && t >= events[0].t) events.shift()?.run();
  };
}

async function play(page: Page, { what, begin }: Scene, stepRigid: () => void): Promise<Row[]> {
  await page.evaluate(() => {
    const { clearScene, doors } = Object.assign(window.__game!, { onSubstep: null });
    clearScene();
    doors?.reset();
  });
  const stop = await watchWork(page);
  await page.evaluate(`(${begin})(window.__game)`);
  const rigid: number[] = [];
  const end = SECONDS + (await clock(page));
  while ((await clock(page)) < end) {
    rigid.push(yardstick(stepRigid));
    await page.waitForTimeout(CHECK);
  }
  const { frames, bytes } = await stop();
  const R = middle(rigid);
  const sorted = frames.toSorted((a, b) => a - b);
  const row = (name: string, value: number, unit = 'R') => ({ what: `${what}: ${name}`, value, unit });
  return [
    row('median', middle(frames) / R),
    row('one frame in a hundred', sorted[Math.floor(0.99 * sorted.length)] / R),
    row('worst frame', sorted[sorted.length - 1] / R),
    row('allocated', bytes / frames.length / 1024, 'KB a frame'),
    row('one R', R, 'ms'),
  ];
}

const clock = (page: Page) => page.evaluate(() => window.__game!.simTime);
const middle = (values: readonly number[]) => values.toSorted((a, b) => a - b)[values.length >> 1];

/** ms of the processor for one of the ragdoll's frames. */
function yardstick(stepRigid: () => void): number {
  const before = process.cpuUsage();
  for (let n = 0; n < 2 * YARDSTICKS; n++) stepRigid();
  const { user, system } = process.cpuUsage(before);
  return (user + system) / 1000 / YARDSTICKS;
}
