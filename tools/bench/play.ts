// play.ts: three scenes of heavy play in the real page, warmed up as at any start, all but the drawing of the picture.
// A frame's cost is the time that the processor spent on the page's own thread, in R: one R is a frame of a plain ragdoll
// of a rigid-body engine, timed beside the game. So a busy machine changes little but how long this takes.
// SCENE=calm, fight or blasts plays only that one.

import type { Browser, Page } from 'playwright-core';
import { build } from 'vite';
import type { Game } from '../../game/src/game';
import { launchBrowser } from '../look/browser';
import { serveGame } from '../look/build-and-serve';
import { openPage } from '../look/open-page';
import type { Row } from './rows';
import { type Watched, watchWork } from './work';

const SETTLE = 2; // s of the game's own time until those who were put up know their way about
const COMPILED = 10; // s more until the browser has compiled what the scene needs often: of these only the worst frame counts
const SECONDS = [25, 20] as const; // from then on: garbage is collected again and again; code that is rare is compiled last
const CHECK = 500; // ms between two looks at the game's clock
const RIGID = { name: 'stepRigidRagdoll', every: 250, frames: 30 }; // ms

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
    await addYardstick(browser);
    const rows: Row[] = [];
    for (const scene of scenes) rows.push(...(await play(page, scene)));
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

/** Runs in the page. What is drawn into textures, such as blood on a floor, is part of a frame's work; air that shimmers isn't. */
function drawNoWorld(): void {
  const { renderer, world, vm } = window.__game!;
  const { render, clear } = renderer;
  renderer.copyFramebufferToTexture = () => {};
  renderer.clear = (...what) => {
    if (renderer.getRenderTarget()) clear.apply(renderer, what);
  };
  renderer.render = (scene, camera) => {
    if (renderer.getRenderTarget() && scene !== world.scene && scene !== vm.scene) {
      render.call(renderer, scene, camera);
    }
  };
}

/**
 * From now on a page of its own, so in another process, moves the plain ragdoll. Beside the game its engine, whose memory
 * grows once, made the browser throw away five hundred translated functions of the game; in a worker of the page, while it
 * was still being translated, the game stood still for up to 0.1 s.
 */
async function addYardstick(browser: Browser): Promise<void> {
  const built = await build({
    configFile: false,
    publicDir: false,
    logLevel: 'error',
    build: {
      write: false,
      lib: { entry: 'tools/bench/rigid-ragdoll.ts', formats: ['iife'], name: 'rigid' },
    },
  });
  const [{ output }] = [built].flat().filter((each) => 'output' in each);
  const page = await browser.newPage();
  await page.addScriptTag({
    content: `${output[0].code}
      rigid.fallenRigidRagdoll(1 / 120).then((step) => {
        setInterval(function ${RIGID.name}() {
          for (let n = 0; n < ${2 * RIGID.frames}; n++) step();
        }, ${RIGID.every});
      });`,
  });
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
  // Bound: the loader of these files wraps functions that get a name in a helper, which the page lacks
  const events = [
    { t: 5, run: game.explode.bind(game, at.clone().setZ(at.z - 2.5)) },
    { t: 12, run: game.startBurn!.bind(null, sedan, 1, 60) },
    { t: 27, run: game.explode.bind(game, at.clone().set(-30, 0.05, 0)) },
  ];
  let t = 0; // s
  game.onSubstep = (h) => {
    t += h;
    if (events.length > 0 && t >= events[0].t) events.shift()?.run();
  };
}

async function play(page: Page, { what, begin }: Scene): Promise<Row[]> {
  await page.evaluate(() => {
    const { clearScene, doors } = Object.assign(window.__game!, { onSubstep: null });
    clearScene();
    doors?.reset();
  });
  await page.evaluate(`(${begin})(window.__game)`);
  await playOn(page, SETTLE);
  const first = await watch(page, COMPILED);
  const rest: Watched[] = [];
  for (const seconds of SECONDS) rest.push(await watch(page, seconds));
  return summary(what, first, rest);
}

function summary(what: string, first: Watched, rest: readonly Watched[]): Row[] {
  const frames = rest.flatMap((part) => part.frames);
  const R = middle(rest.flatMap(({ yardsticks }) => yardsticks)) / RIGID.frames;
  const sorted = frames.toSorted((a, b) => a - b);
  const all = [...first.frames, ...frames];
  const worst = Math.max(...all);
  const allocated = (parts: readonly Watched[]) =>
    parts.reduce((sum, { bytes }) => sum + bytes, 0) / 1024 / parts.flatMap((part) => part.frames).length;
  const row = (name: string, value: number, unit = 'R') => ({ what: `${what}: ${name}`, value, unit });
  return [
    row('median', middle(frames) / R),
    row(`median of the ${COMPILED} s before`, middle(first.frames) / R),
    row('one frame in a hundred', sorted[Math.floor(0.99 * sorted.length)] / R),
    row('worst frame', worst / R, `R, after ${(all.indexOf(worst) / 60).toFixed(1)} s`),
    row('allocated', allocated(rest), 'KB a frame'),
    row(`allocated in the last ${SECONDS[1]} s`, allocated(rest.slice(-1)), 'KB a frame'),
    row('one R', R, 'ms'),
  ];
}

async function watch(page: Page, seconds: number): Promise<Watched> {
  const stop = await watchWork(page, RIGID.name);
  await playOn(page, seconds);
  return stop();
}

/** For some seconds of the game's own time. */
async function playOn(page: Page, seconds: number): Promise<void> {
  const clock = () => page.evaluate(() => window.__game!.simTime);
  const end = seconds + (await clock());
  while ((await clock()) < end) await page.waitForTimeout(CHECK);
}

const middle = (values: readonly number[]) => values.toSorted((a, b) => a - b)[values.length >> 1];
