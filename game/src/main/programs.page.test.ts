/*
 * Opens the game in a browser, waits for the end of the warm-up, then lets things happen one by
 * one and looks for shader programs that the renderer did not have before. A program that turns up
 * is one the warm-up left out, so the expected record is empty. Each map has its own table of
 * happenings, which programsNeededBy runs in their written order on a single page, so later ones
 * build on what earlier ones left behind. Functions given to page.evaluate run in the page, where
 * they see its globals and their arguments but no variable of this test.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../tools/look/browser';
import { frames, play, visit } from './trial';

const PATIENCE = 600_000; // ms: it takes half a minute, on a busy machine two

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

/** Runs in the page: frames follow each other at once, since none is drawn. The warm-up takes hundreds. */
function hurry(): void {
  // Callers keep the number that setTimeout returns, so cancelling has to go through clearTimeout
  // as well. The time is passed on because a frame callback expects it.
  window.requestAnimationFrame = (frame) => window.setTimeout(() => frame(performance.now()));
  window.cancelAnimationFrame = clearTimeout;
}

/**
 * Keys instead of the programs themselves: they are plain strings, which survive the way from the
 * page to the test and can be compared there.
 */
const programs = (page: Page) =>
  page.evaluate(() => window.__game!.renderer.info.programs!.map(({ cacheKey }) => cacheKey));

/** However long it takes, as long as it goes on. */
const warmedUp = (page: Page) =>
  page.waitForFunction(
    () => {
      // Declared in here because the function is sent to the page, where constants of the test do
      // not exist.
      const STALLED = 150_000; // ms without a step
      // The newest mark stands for the last step. If it is 100 s old the wait goes on, at 150 s it
      // throws and names that step, long before PATIENCE runs out. Without a mark the time counts
      // from the start of the page.
      const last = performance.getEntriesByType('mark').at(-1);
      if (last?.name === 'warm-up: done') return true;
      if (performance.now() - (last?.startTime ?? 0) < STALLED) return false;
      throw new Error(`The warm-up hangs after "${last?.name}".`);
    },
    undefined,
    { timeout: PATIENCE, polling: 500 },
  );

const drawn = (page: Page) => frames(page, 6);

async function turnWhite(page: Page): Promise<void> {
  await page.evaluate(() => window.__game!.funfx!.set('fullWhite', true));
  // White must be drawn while it is on, otherwise its programs would not be asked for before it is
  // switched off again.
  await drawn(page);
  await page.evaluate(() => window.__game!.funfx!.set('fullWhite', false));
}

/** Acts of the player, and what happens to the person before them. */
const FIRSTS: Record<string, (page: Page) => Promise<unknown>> = {
  async shot(page) {
    await page.evaluate(() => {
      const game = window.__game!;
      game.clearHumans(); // who has stood there since the beginning has walked off
      // Spawned right after the clearing, this person becomes creatures[0], to whom the next
      // happenings turn.
      game.spawn(0, -7.6, 0);
      game.player.pitch = -0.13; // at the neck
    });
    await page.mouse.down();
    // The button stays down until there is a wound, however slow the frames are. The happening
    // after this one needs wounds[0].
    await page.waitForFunction(() => window.__game!.creatures[0].wounds.length > 0);
    await page.mouse.up();
  },
  'open belly': (page) =>
    page.evaluate(() => {
      const [h] = window.__game!.creatures;
      // The place of the wound that `shot` made. The clone keeps the camera's own position from
      // being changed.
      const { x, y, z } = h.woundWorld(h.wounds[0], h.game.camera.position.clone());
      h.addCavity(h.addWound(h.def.CHEST_BONE, x, y, z, 0, 0, -1, 5, 0.01), false, 0.05);
    }),
  'hanging gut': (page) =>
    page.evaluate(() => {
      const [h] = window.__game!.creatures;
      const [x, y, z] = h.rag.x; // the pelvis
      // A refusal would leave nothing new to draw, and the test would pass without having tried
      // it. Hence the error, here and for the broken bone.
      if (!h.eviscerate(h.addWound(0, x, y + 0.03, z + 0.11, 0, 0, 1, 5, 0.01), 0.8))
        throw new Error('It stays in.');
    }),
  'broken bone that sticks out': (page) =>
    page.evaluate(() => {
      const [h] = window.__game!.creatures;
      const { random } = Math;
      // Put back right after the fall, because everything else in the page draws on the same
      // Math.random.
      Math.random = () => 0; // whatever may happen does
      h._applyFallDamage(15);
      Math.random = random;
      if (!h.shards?.length) throw new Error('It stays in.');
    }),
  // Nothing here turns it off again, so whatever follows is drawn with the censor on.
  censor: (page) =>
    page.evaluate(() => {
      window.__S!.fx.censor = true;
    }),
  'burnt flesh': (page) =>
    page.evaluate(() => {
      const [h] = window.__game!.creatures;
      h.marks.heat.fill(1);
      h.marks.cons.fill(0.1);
      h.ignite(h.def.CHEST, 5);
    }),
  fire: (page) => page.evaluate(() => window.__game!.fire.addPatch(1, 0, -6, 0, 1, 0, 8)),
  'fuel on the ground': (page) => page.evaluate(() => window.__game!.fuel.add(0, 0, -6, 1)),
  'things thrown and dropped': (page) =>
    page.evaluate(() => {
      const { grenades, player } = window.__game!;
      const kinds = ['frag', 'rock', 'flash', 'molotov', 'axe', 'c4', 'chip', 'gl40'] as const;
      for (const [n, kind] of kinds.entries()) {
        // The kinds lie in a row, from x = -1 for the first to 0.3 * 7 - 1 = 1.1 for the eighth,
        // each once live and once inert.
        const p = player.position.clone().set(0.3 * n - 1, 0.5, -7);
        for (const inert of [false, true])
          grenades.spawn(p, p.clone().setScalar(0), 60, kind, { inert, custom: {} });
      }
    }),
  async 'things to throw or to help with, in the hand'(page) {
    const thrown = ['grenade', 'rock', 'flash', 'molotov', 'axe', 'c4', 'chip'];
    for (const tool of [...thrown, 'ems', 'aed', 'bandage', 'painkiller']) {
      await page.evaluate((id) => {
        window.__game!.tool = id;
      }, tool);
      // Inside the loop, since a tool that is replaced before a frame was drawn would ask for no
      // program.
      await drawn(page);
    }
  },
  explosion: (page) =>
    page.evaluate(() => {
      const { player, explode } = window.__game!;
      explode(player.position.clone().set(1, 0.03, -5), { rubber: 50 });
    }),
  'a splash, blood, fuel and an explosion in the pool': (page) =>
    page.evaluate(() => {
      const { water, oil, player } = window.__game!;
      const { x0, z0 } = water.P;
      const [x, z] = [x0 + 2, z0 + 2];
      water.splash(x, z, 9, 3);
      water.blood(x, -1, z, 5);
      water.blast(x, -1, z, 0.2);
      oil.emit(x, -1, z, 0, 0, 0, 0.1);
      oil.add(x, z, 0.3);
      oil.ignite(x, z);
      // What lies outside the camera's view is culled and never drawn, so its program would not be
      // asked for. These three are drawn wherever the player looks.
      for (const mesh of [water.blasts.dome, water.blasts.foam, oil.list[0].film]) mesh.frustumCulled = false;
      player.pitch = -0.1;
    }),
  async 'a fight with each weapon'(page) {
    // Each turn moves the load on by one and is drawn before the next replaces it.
    for (let n = 0; n < 12; n++) {
      await page.evaluate(() => {
        const { factions, creatures } = window.__game!;
        // Looked up anew in each turn, as the first creature may be another one by then.
        if (creatures[0].team !== 'red') factions.assign(creatures[0], 'red');
        factions.cycleLoad(1);
        factions.start();
      });
      await drawn(page);
    }
    await page.evaluate(() => window.__game!.factions.calm());
  },
  'doors, panes and windows that break': (page) =>
    page.evaluate(() => {
      const { doors } = window.__game!;
      for (const door of doors!.doors) {
        const { sheet } = door;
        sheet.crack([0, 0.4 * sheet.h, sheet.w, 0.6 * sheet.h], 1e9);
        sheet.hurt(sheet.cellAt(0.5 * sheet.w, 0.7 * sheet.h), 1e9);
        sheet.drawLine([0, 0, sheet.w, sheet.h], 0.002, 1);
        doors!._restructure(door, null);
      }
      // Windows get a line drawn on them; every part of the others is kept from being culled, so
      // that it is drawn even out of view.
      for (const e of doors!.list) {
        if (e.window) e.cv.line([0, 0, e.w, e.h], 0.002, 1);
        else
          e.group.traverse((part) => {
            part.frustumCulled = false;
          });
      }
    }),
  async 'flights of drones'(page) {
    for (const kind of ['kamikaze', 'bomber', 'rifle', 'fpv']) {
      await page.evaluate((name) => {
        const { drone, input, camera } = Object.assign(window.__game!, { tool: 'drone' });
        drone.setKind(name);
        // With no cooldown left and a press set by hand, a single update over no time is enough,
        // without waiting for real input.
        drone.cool = 0;
        input.mousePressed = 1;
        drone.update(0, input, camera, true);
      }, kind);
      await drawn(page);
      await page.evaluate(() => window.__game!.drone.end());
      await drawn(page);
    }
  },
  async 'x-ray'(page) {
    await page.keyboard.press('KeyX', { delay: 50 });
    await drawn(page);
    await page.keyboard.press('KeyX', { delay: 50 });
  },
  async 'a ride on the motorbike'(page) {
    await page.evaluate(() => {
      const game = window.__game!;
      const bike = game.cars.find(({ kind }) => kind === 'moto')!;
      bike.placeAt({ x: 0, y: 0, z: -4 }, 0);
      game.enterCar(bike);
    });
    await drawn(page);
    await page.evaluate(() => window.__game!.exitCar());
  },
  async 'an electric car that reverses, is struck on its screen, and hops'(page) {
    await page.evaluate(() => {
      const game = window.__game!;
      const car = game.cars.find(({ spec }) => spec.ev)!;
      car.repair(true); // after all that has exploded
      car.placeAt({ x: -20, y: 0, z: 40 }, 0); // away from the fire
      car.setKit('rocket');
      game.enterCar(car);
      car.fp = true;
      game.player.yaw = Math.PI - 0.59; // at the switch of its emergency brake
      game.player.pitch = -0.17;
    });
    await page.keyboard.down('KeyS');
    // Waits for states rather than for a number of frames: the camera, the highlight in the cab
    // and the height of the hop each come in the game's own time. The S key stays down until the
    // struck screen has been drawn.
    await page.waitForFunction(() => window.__game!.player.vehicle!.tech!.camOn);
    await drawn(page);
    await page.waitForFunction(() => window.__game!.player.vehicle!._cabHl);
    await page.evaluate(() => window.__game!.player.vehicle!.tech!.hit(0, 0, 'bullet'));
    await drawn(page);
    await page.keyboard.up('KeyS');
    await page.keyboard.press('Space', { delay: 60 });
    await page.waitForFunction(() => window.__game!.player.vehicle!.pos.y > 1);
    await drawn(page);
    await page.evaluate(() => window.__game!.exitCar());
  },
  async 'the item launcher, and each kind of thing out of it'(page) {
    for (const il of ['human', 'animal', 'vehicle'] as const) {
      await page.evaluate((il) => {
        const game = window.__game!;
        game.tool = 'itemgun';
        game.mods.il = il;
        game.player.pitch = 0.3;
      }, il);
      await page.mouse.down();
      // Only when `last` is the wanted kind has that kind come out, so a slow page cannot skip
      // one.
      await page.waitForFunction((il) => window.__game!.itemGun.last === il, il);
      await page.mouse.up();
      await drawn(page);
    }
  },
  'a white map': turnWhite,
  nightfall: (page) =>
    page.evaluate(() => {
      const { hemi, sun } = window.__game!.world;
      hemi.intensity *= 0.05;
      sun.intensity *= 0.05;
    }),
  async 'body camera'(page) {
    await page.evaluate(() => {
      window.__S!.player.bodycam = true;
    });
    // The button is not released, so the frames that programsNeededBy draws next still have it
    // down. That suits the last entry of the table.
    await page.mouse.down({ button: 'right' });
  },
};

/** What happens on the dock alone. */
const ON_THE_DOCK: typeof FIRSTS = {
  'a container with a dent, in the water': (page) =>
    page.evaluate(() => {
      const { containers, player } = window.__game!;
      const [box] = containers!.list;
      const { x, y, z } = player.position;
      box.placeAt({ x: x + 5, y: y + 2, z });
      containers!.dent(box, box.pos, box.pos.clone().set(0, -1, 0), 0.3, 3);
      containers!.drop('c20', { x: 12, y: -1.6, z: 0 });
    }),
  'a cab whose panes crack and break': (page) =>
    page.evaluate(() => {
      const { crane, enterCrane, camera } = window.__game!;
      enterCrane(crane!);
      // The function gives the same value whatever it is asked: first 5, then the stronger 8, so
      // that the panes pass through both states before the frames are drawn.
      crane!.blast(camera.position, () => 5);
      crane!.blast(camera.position, () => 8);
    }),
};

/** Where the police stop a car. */
const IN_THE_STREET: typeof FIRSTS = {
  'a white street': turnWhite,
  async 'a gunfight, and backup out of the fog'(page) {
    await page.evaluate(() => {
      const { scenario } = window.__game!;
      scenario!.rehearse!('exit', 'check');
      Object.assign(scenario!, { checkT: 99, backupAt: 0 });
    });
    await page.waitForFunction(() => window.__game!.creatures.some(({ wpn }) => wpn));
    await page.waitForFunction(() => window.__game!.cars[2].group.visible);
    await page.evaluate(() => {
      // After both waits, so that parts which joined the scene in the meantime are reached too.
      window.__game!.world.scene.traverse((part) => {
        part.frustumCulled = false; // they come from behind
      });
    });
  },
};

/** In the endless rooms. */
const IN_THE_MAZE: typeof FIRSTS = {
  'a wall that breaks, and the view into every hole': (page) =>
    page.evaluate(() => {
      const { backrooms, world, player } = window.__game!;
      const { x, z } = player.position;
      backrooms!.blast(player.position.clone().set(x, 1, z + 5), () => 200);
      // Parts that are hidden or out of view would not be drawn, and their programs would go
      // unnoticed.
      world.deco.traverse((part) => {
        part.visible = true;
        part.frustumCulled = false;
      });
    }),
};

/** Those that none had needed before, by what happened. */
async function programsNeededBy(happenings: typeof FIRSTS, page: Page): Promise<Record<string, string[]>> {
  // What the warm-up and the first frames need is thus already there and is not put down to the
  // first happening.
  await warmedUp(page);
  await drawn(page);
  const added: Record<string, string[]> = {};
  for (const [what, happens] of Object.entries(happenings)) {
    // Taken anew each time, so a program is listed only under the first happening that needed it.
    const before = new Set(await programs(page));
    await happens(page);
    // A program is made when something is drawn with it, so the list can grow only after some
    // frames.
    await drawn(page);
    const more = (await programs(page)).filter((program) => !before.has(program));
    if (more.length > 0) added[what] = more;
  }
  return added;
}

test(
  'on the dock neither a dent nor broken glass needs another one',
  async () => {
    // With npc=0 flags.people is false, so the test places somebody itself.
    const { page, faults } = await visit(browser, 'map=dock&npc=0&play=1', { before: hurry });
    await page.evaluate(() => window.__game!.spawn(2, -16)); // somebody must be there for it
    expect(await programsNeededBy(ON_THE_DOCK, page)).toEqual({});
    expect(faults).toEqual([]);
  },
  PATIENCE,
);

test(
  'in the maze neither a broken wall nor the way down needs another one',
  async () => {
    const { page, faults } = await visit(browser, 'map=backrooms&npc=0&play=1', { before: hurry });
    await page.evaluate(() => window.__game!.spawn(9, 6)); // somebody must be there for it
    expect(await programsNeededBy(IN_THE_MAZE, page)).toEqual({});
    expect(faults).toEqual([]);
  },
  PATIENCE,
);

test(
  'in the street neither a gunfight, nor the officers who come, nor white walls need another one',
  async () => {
    // Without npc=0, unlike the dock and the maze: flags.people stays true here.
    const { page, faults } = await visit(browser, 'map=traffic&play=1', { before: hurry });
    expect(await programsNeededBy(IN_THE_STREET, page)).toEqual({});
    expect(faults).toEqual([]);
  },
  PATIENCE,
);

test(
  'after the warm-up nothing that happens for the first time needs another shader program',
  async () => {
    const { page, faults } = await play(browser, {
      width: 120,
      height: 80,
      picture: 'linked',
      before: hurry,
    });
    await page.evaluate(() => {
      const { renderer, spawn } = window.__game!;
      // createRenderer sets this by the page's `test` flag alone. Turned on here, it makes three
      // check the programs that it links from now on.
      renderer.debug.checkShaderErrors = true;
      spawn(3, 0); // somebody must be there for it
    });
    expect(await programsNeededBy(FIRSTS, page)).toEqual({});
    expect(faults).toEqual([]);
    // WebGL answers 0 when it has recorded no error.
    expect(await page.evaluate(() => window.__game!.renderer.getContext().getError())).toBe(0);
  },
  PATIENCE,
);
