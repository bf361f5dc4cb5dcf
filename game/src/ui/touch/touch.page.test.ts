/*
 * Plays the game in a real browser with simulated fingers and checks what the touch layer does to
 * it. One part sets up situations inside the page, measures the laid-out buttons and panels, and
 * expects an empty list of clashes on several screen sizes. The other part presses, drags and
 * lifts fingers, then polls the game's own state until it shows the effect. The tests share one
 * browser, started before the first and closed after the last. Functions handed to the page are
 * sent as source, so they reach the game through window and can't use this module's values.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchBrowser } from '../../../../tools/look/browser';
import { frames, PATIENT, play, visit } from '../../main/trial';
import type { DroneKind } from '../../weapons/drone/kinds';
import type { ScenarioUI } from '../scenario/overlay';
import { Fingers } from './trial-fingers';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

/** Runs in the page: in each situation, which buttons and panels lie on each other, or can't hold their text. */
function collisions(): string[] {
  const game = window.__game!;
  const { player, drag, spawner, mods, freecam, touch, hud, gunMenu, drone, settingsPanel } = game;
  const slow = window.__S!.sim;
  // Stands in for a seated car. With rocket null the touch layer finds no thrusters, so the jump
  // button keeps its ordinary meaning.
  const car = { fp: true, rocket: null, tech: {}, spec: {} };
  const patient = document.createElement('style'); // somebody badly hurt is looked at
  patient.textContent = '.hud-xrp, .hud-vit { display: flex !important } .hud-vit { height: 100vh }';
  // The entries run in this order, and some lean on an earlier one: 'team' changes just the drag
  // mode and needs the tool that 'grab' has taken up. The clean-up in the loop doesn't put the
  // tool back.
  const situations: Record<string, () => unknown> = {
    rifle: () => Object.assign(game, { tool: 'ar' }),
    xray: () => document.head.append(patient),
    menu: () => Object.assign(mods, { open: true, kind: 'ar', changes: mods.changes + 1 }),
    grab: () => Object.assign(Object.assign(game, { tool: 'drag' }).drag, { mode: 'grab' }),
    team: () => Object.assign(drag, { mode: 'team' }),
    spawn() {
      spawner.activate('human');
      spawner.update(0, game.input, game.camera);
    },
    freecam: () => Object.assign(freecam, { on: true }),
    car: () => Object.assign(player, { vehicle: car }),
    // A set latch gives the button its longer label, RCS LOCKED, which is the harder one to fit.
    thrusters: () => Object.assign(player, { vehicle: { ...car, rocket: { latch: true } } }),
    tray: () => touch?.bar.openTray(4), // with the longest names
    drone: () => fly('bomber', 'dual'),
    'armed drone': () => fly('rifle', 'dual'),
    'drone on one stick': () => fly('bomber', 'one'),
    'armed drone on one stick': () => fly('rifle', 'one'),
  };
  // Declared below the table that calls it, which works because the entries run later, in the
  // loop. The number of sticks is chosen by a click in the settings panel, the way a player sets
  // it, before the drone counts as flying.
  const fly = (kind: DroneKind, sticks: 'one' | 'dual') => {
    settingsPanel.show();
    settingsPanel.el.querySelector<HTMLElement>(`[data-value=${sticks}]`)?.click();
    settingsPanel.hide();
    Object.assign(drone, { state: 'fly', kind });
    drone.display.launch(kind);
  };
  const found: string[] = [];
  // Null where no scenario with an overlay runs; the ui calls below are then skipped.
  const ui =
    game.scenario instanceof Object && 'ui' in game.scenario ? (game.scenario.ui as ScenarioUI) : null;
  slow.slowMo = !ui;
  // A scenario is measured as it stands, in a single round with nothing to set up. Elsewhere the
  // whole table is gone through.
  for (const [name, begin] of ui ? [['scenario', () => {}] as const] : Object.entries(situations)) {
    begin();
    ui?.say('Dispatch', 'License: no warrants. Registration expired in May, insurance valid.');
    ui?.progress('Running license', 0.5);
    ui?.tick(0, 100, true, false);
    // All of this happens in one synchronous call, so no frame of the game comes between. The
    // controls, the HUD and the gun menu are therefore updated by hand before measuring, or they
    // would still show the situation before.
    touch?.update(true);
    hud.update(1, game);
    gunMenu.update(game);
    // The width and the situation lead each entry, so that a failed test reads like "640 rifle:
    // fire on jump".
    found.push(...clashes().map((clash) => `${innerWidth} ${name}: ${clash}`));
    // From here on the situation is undone, so that it doesn't leak into the next. Whatever the
    // round didn't touch is simply set to its resting state again.
    patient.remove();
    Object.assign(mods, { open: false });
    Object.assign(freecam, { on: false });
    Object.assign(player, { vehicle: null });
    Object.assign(drone, { state: 'hand' });
    drone.display.hide();
    touch?.bar.close();
    spawner.deactivate();
  }
  slow.slowMo = false;
  game.tool = 'pistol';
  return found;

  function clashes(): string[] {
    const all = document.querySelectorAll<HTMLElement>(
      '.qv-fingers .qv-tb, .hud-ammo, .hud-slow, .hud-xrp, .hud-vit, .qv-mods, .qv-spawnp, ' +
        '.qv-scsub, .qv-work, .qv-goal, .qv-note, .qw-vit, .qv-osd > span',
    );
    // What is hidden with display: none has no width and can't be in the way.
    const shown = [...all].filter((el) => el.offsetWidth > 0);
    // Text that is wider than its button counts as a clash of the button with itself; panels,
    // which have no data-k, are not held to this.
    const wide = shown.filter((el) => el.dataset.k && el.scrollWidth > el.clientWidth);
    // Each element is paired with those after it, so a pair turns up once and nothing meets
    // itself. The doubled brackets survive the inner flatMap as one pair.
    const pairs = shown.flatMap((a, i) => shown.slice(i + 1).flatMap((b) => (meet(a, b) ? [[a, b]] : [])));
    // A lone name means text that doesn't fit, two names joined by "on" mean an overlap. Without a
    // key the class names the element, and without a class its text.
    return [...wide.map((el) => [el]), ...pairs].map((els) =>
      els.map((el) => el.dataset.k ?? (el.className || el.textContent)).join(' on '),
    );
  }

  // Two boxes meet when they overlap by more than 1 px both across and down. A right edge at 100
  // and a left edge at 99.5 just touch; a left edge at 98 overlaps by 2 and counts, if the heights
  // overlap too.
  function meet(a: HTMLElement, b: HTMLElement): boolean {
    const [p, q] = [a.getBoundingClientRect(), b.getBoundingClientRect()];
    const stays = (el: HTMLElement) => el.dataset.k && !el.classList.contains('qv-tile');
    const tags = !stays(a) && !stays(b); // a menu or tray covers a tag for as long as it is open
    return (
      !tags &&
      Math.min(p.right, q.right) - Math.max(p.left, q.left) > 1 &&
      Math.min(p.bottom, q.bottom) - Math.max(p.top, q.top) > 1
    );
  }
}

/** px; a notch takes so much of both sides, and what a phone swipes on so much of the lower edge. */
type Screen = readonly [width: number, height: number, notch?: number, bar?: number];
const PHONES: readonly Screen[] = [
  [640, 360],
  [667, 375],
  [844, 390],
  [844, 390, 47, 21],
];

/**
 * Notch and bar fall back to 0 and are sent for every screen, since the override outlasts a change
 * of size: the tablet after the last phone would otherwise keep its 47 px. The frames let the page
 * settle before it is measured.
 */
async function expectRoom(page: Page, screens: readonly Screen[]): Promise<void> {
  const session = await page.context().newCDPSession(page);
  for (const [width, height, notch = 0, bar = 0] of screens) {
    await page.setViewportSize({ width, height });
    const insets = { left: notch, right: notch, bottom: bar };
    await session.send('Emulation.setSafeAreaInsetsOverride', { insets });
    await frames(page);
    expect(await page.evaluate(collisions)).toEqual([]);
  }
}

/**
 * With both ways of steering stored, neither question comes up to cover the buttons.
 */
const chosen = () =>
  localStorage.setItem('quv.prefs', '{"touch":"on","touchCar":"pedals","touchDrone":"dual"}');

test('no button lies on another or on a panel, on phones and on tablets', async () => {
  const { page } = await play(browser, { width: 844, height: 390, before: chosen });
  await expectRoom(page, [...PHONES, [1024, 768], [1280, 720]]);
});

test('in the house no button lies on what is said and to be done', async () => {
  const { page } = await visit(browser, 'map=cqb&play=1', { width: 844, height: 390, before: chosen });
  await expectRoom(page, [...PHONES, [1024, 768]]);
});

test('at the first traffic stop the dispatcher waits until the player has chosen how to drive; no button lies on what is said', async () => {
  // touchCar is left out on purpose: that is what makes the game ask.
  const before = () => localStorage.setItem('quv.prefs', '{"touch":"on","touchDrone":"dual"}');
  const { page } = await visit(browser, 'map=traffic&play=1', { width: 844, height: 390, before });
  const said = page.locator('.qv-scsub');
  const pedals = page.locator('[data-k=chC2]');
  await pedals.waitFor();
  // The line could still appear a moment later, so some frames pass before its absence is checked.
  await frames(page);
  expect(await said.isVisible()).toBe(false);
  await pedals.dispatchEvent('pointerdown');
  await said.waitFor();
  expect(await said.innerText()).toMatch(/^Dispatch/);
  await expectRoom(page, [...PHONES, [1024, 768]]);
});

/** Runs in the page: behind a wheel for the first time, then once more. */
function sitDown(): { asked: boolean; asksAgain: boolean } {
  const { player, touch } = window.__game!;
  const sees = (key: string, vehicle: object | null) => {
    Object.assign(player, { vehicle });
    touch?.update(true);
    return document.querySelector<HTMLElement>(`[data-k=${key}]`);
  };
  const car = { fp: true, rocket: null, tech: null, spec: {} };
  const pedals = sees('chC2', car);
  // The listener sits on the root of the controls, so the event has to bubble up to it from the
  // button. Coming down is enough to answer; no lift is needed.
  pedals?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  sees('chC2', null);
  const asksAgain = (sees('chC2', car)?.offsetWidth ?? 0) > 0;
  sees('chC2', null);
  return { asked: pedals !== null, asksAgain };
}

/** Runs in the page: from top to bottom, and without scrolling. */
function isInSight(el: Element): boolean {
  const { left, width, top, bottom } = el.getBoundingClientRect();
  // Probes 1 px inside the upper and lower edge, at mid-width. With top 300 and bottom 340 it asks
  // at 301 and 339; in a window 330 high the second lies outside, elementFromPoint gives null, and
  // the answer is false. Something lying on top fails it too.
  return [top + 1, bottom - 1].every((y) => document.elementFromPoint(left + width / 2, y) === el);
}

test('one plays with the fingers: walk, look, shoot, change guns, pause', async () => {
  const before = () => localStorage.setItem('quv.prefs', '{"touch":"on"}');
  const { page, faults } = await play(browser, { width: 844, height: 390, before });
  const fingers = new Fingers(page);
  const read = () =>
    page.evaluate(() => {
      const { player, weapon, tool, input, pauseMenu } = window.__game!;
      const { x, z } = player.position;
      return {
        x,
        z,
        yaw: player.yaw,
        ammo: weapon.ammo,
        tool,
        paused: pauseMenu.open,
        runs: input.down('ShiftLeft'),
      };
    });

  const start = await read();
  // At 844 px of width the stick's part ends at 0.42 * 844 = 354, so x = 90 takes hold of the
  // stick and x = 600 further down looks around.
  await fingers.press('left', 90, 300);
  await fingers.move('left', 90, 235);
  await expect.poll(async () => (await read()).runs, PATIENT).toBe(true);
  await expect
    .poll(async () => Math.hypot((await read()).x - start.x, (await read()).z - start.z), PATIENT)
    .toBeGreaterThan(0.5);
  await fingers.press('right', 600, 150);
  await fingers.move('right', 650, 150);
  await expect.poll(async () => Math.abs((await read()).yaw - start.yaw), PATIENT).toBeGreaterThan(0.05);
  await fingers.lift('right');
  await fingers.lift('left');

  await expect.poll(() => page.evaluate(() => window.__game!.vm.parts !== null), PATIENT).toBe(true);
  await fingers.pressButton('thumb', 'fire');
  await fingers.lift('thumb');
  await expect.poll(async () => (await read()).ammo, PATIENT).toBe(start.ammo - 1);

  await fingers.pressButton('finger', 'bar0');
  await fingers.lift('finger');
  await expect.poll(async () => (await read()).tool, PATIENT).toBe('revolver');
  // This time the finger stays until a tile is seen, which takes the long press of 320 ms. The
  // lift after it then leaves the tray open, where a short tap would have changed the gun.
  await fingers.pressButton('finger', 'bar0');
  await page.locator('.qv-tray .qv-tile').first().waitFor();
  await fingers.lift('finger');
  await fingers.pressButton('finger', 'group2');
  await fingers.lift('finger');
  await expect.poll(async () => (await read()).tool, PATIENT).toBe('ak');

  await fingers.press('left', 90, 300);
  await fingers.move('left', 90, 235);
  await fingers.pressButton('finger', 'menu');
  await expect.poll(async () => (await read()).paused, PATIENT).toBe(true);
  // The left finger is still down: pausing has to let go of Shift without waiting for a lift.
  expect((await read()).runs).toBe(false);
  for (const [width, height] of [
    [667, 375],
    [844, 340],
  ]) {
    await page.setViewportSize({ width, height });
    expect(await page.locator('.qv-pm .load').first().evaluate(isInSight)).toBe(true);
  }
  expect(faults).toEqual([]);
});

test('in the maze, which has no menu, a tap goes on after a pause', async () => {
  const before = () => localStorage.setItem('quv.prefs', '{"touch":"on"}');
  const { page } = await visit(browser, 'map=backrooms&npc=0&play=1', { width: 844, height: 390, before });
  const fingers = new Fingers(page);
  const plays = () => page.evaluate(() => window.__game!.input.locked);
  await fingers.pressButton('finger', 'menu');
  await fingers.lift('finger');
  await expect.poll(plays, PATIENT).toBe(false);
  await fingers.press('finger', 600, 150);
  await fingers.lift('finger');
  await expect.poll(plays, PATIENT).toBe(true);
});

// A single stick starts in the left part, hence 90. With two sticks the right one flies forward,
// hence 620, beyond the border at 354.
test.each([
  { answer: 'chD1', sticks: 'one stick', stored: 'one', at: 90 },
  { answer: 'chD2', sticks: 'two sticks', stored: 'dual', at: 620 },
])('the first flight of a drone asks how to fly it: $sticks', async ({ answer, stored, at }) => {
  const before = () => localStorage.setItem('quv.prefs', '{"touch":"on"}');
  const { page, faults } = await play(browser, { width: 844, height: 390, before });
  const fingers = new Fingers(page);
  await page.evaluate(() => {
    const game = window.__game!;
    game.tool = 'drone';
    game.drone.setKind('fpv');
    game.player.pitch = 0.5;
  });
  const drone = () =>
    page.evaluate(() => {
      const { state, pos, vel } = window.__game!.drone;
      return { state, y: pos.y, speed: vel.length() };
    });
  await fingers.pressButton('thumb', 'fire');
  await fingers.lift('thumb');
  await expect.poll(async () => (await drone()).state, PATIENT).toBe('fly');
  await page.locator(`[data-k="${answer}"]`).waitFor();
  await fingers.pressButton('thumb', answer);
  await fingers.lift('thumb');
  await expect
    .poll(() => page.evaluate(() => localStorage.getItem('quv.prefs')), PATIENT)
    .toContain(`"touchDrone":"${stored}"`);
  // A change of mode drops the fingers that are on a stick, so the new mode must be in place
  // before the pilot comes down.
  await frames(page);
  await fingers.press('pilot', at, 250);
  await fingers.move('pilot', at, 200);
  await expect.poll(async () => (await drone()).speed, PATIENT).toBeGreaterThan(4);
  await fingers.pressButton('menu', 'menu'); // while the finger still pushes
  await expect.poll(() => page.evaluate(() => window.__game!.pauseMenu.open), PATIENT).toBe(true);
  const pad = await page.evaluate(() => window.__game!.drone.touchPad);
  // With one stick touchPad is null, which counts as no push; with two the released stick must
  // read 0.
  expect(pad?.fwd ?? 0).toBe(0);
  expect(faults).toEqual([]);
});

/** Runs in the page: a drone leaves while a finger walks, and the finger goes on. */
function launchWalking() {
  const { drone, touch } = window.__game!;
  const finger = (type: string, clientY: number) =>
    document
      .querySelector('.qv-fingers')
      ?.dispatchEvent(new PointerEvent(type, { pointerId: 7, clientX: 90, clientY }));
  finger('pointerdown', 300);
  finger('pointermove', 260);
  // Read before the launch, to prove that the finger really was on the stick.
  const walks = touch?.stick.y;
  Object.assign(drone, { state: 'fly' });
  touch?.update(true);
  finger('pointermove', 230);
  // Spreading null would give an empty object and fail the comparison with four zeros, so this
  // also shows that the two-stick pad is in use.
  const pad = { ...drone.touchPad };
  Object.assign(drone, { state: 'hand' });
  finger('pointerup', 230);
  return { walks, pad };
}

test('a finger that walked does not fly the drone: it has to come down anew', async () => {
  const before = () => localStorage.setItem('quv.prefs', '{"touch":"on","touchDrone":"dual"}');
  const { page } = await play(browser, { width: 844, height: 390, before });
  const { walks, pad } = await page.evaluate(launchWalking);
  expect(walks).toBeLessThan(-0.5);
  expect(pad).toEqual({ yaw: 0, thr: 0, side: 0, fwd: 0 });
});

test('a long jump leads to the free camera and back; the first drive asks once how to steer', async () => {
  const before = () => localStorage.setItem('quv.prefs', '{"touch":"on"}');
  const { page } = await play(browser, { width: 844, height: 390, before });
  const fingers = new Fingers(page);
  const flies = () => page.evaluate(() => window.__game!.freecam.on);
  await fingers.pressButton('thumb', 'jump');
  // The finger must stay down past 700 ms, so the lift waits for the camera. By then the controls
  // have forgotten this finger, and its lift does nothing.
  await expect.poll(flies, PATIENT).toBe(true);
  await fingers.lift('thumb');
  await fingers.pressButton('thumb', 'fcx');
  await fingers.lift('thumb');
  await expect.poll(flies, PATIENT).toBe(false);

  expect(await page.evaluate(sitDown)).toEqual({ asked: true, asksAgain: false });
  expect(await page.evaluate(() => localStorage.getItem('quv.prefs'))).toContain('"touchCar":"pedals"');
});

test('the thrusters of a car: a long press keeps it in the air, and a drag steers it', async () => {
  const before = () => {
    localStorage.setItem('quv.prefs', '{"touch":"on","touchCar":"pedals"}');
    localStorage.setItem('quv.carmods', '{"ev":{"kit":"rocket"}}');
  };
  const { page, faults } = await play(browser, { width: 844, height: 390, before });
  const fingers = new Fingers(page);
  await page.evaluate(() => {
    const game = window.__game!;
    const car = game.cars.find(({ spec }) => spec.ev)!;
    car.placeAt({ x: -20, y: 0, z: 40 }, Math.PI);
    game.enterCar(car);
  });
  const kit = () =>
    page.evaluate(() => {
      const { pos, rocket } = window.__game!.player.vehicle!;
      return { y: pos.y, mode: rocket!.mode, latch: rocket!.latch, ahead: rocket!.pad?.y ?? 0 };
    });
  const button = page.locator('[data-k="jump"]');
  await expect.poll(() => button.innerText(), PATIENT).toBe('RCS');
  await fingers.pressButton('thumb', 'jump');
  await expect.poll(async () => (await kit()).latch, PATIENT).toBe(true);
  const box = await button.boundingBox();
  // The drag is measured from the button's middle, where the finger came down. A point 60 px above
  // its upper edge is a push upwards, which the pad reports as a positive y.
  await fingers.move('thumb', (box?.x ?? 0) + 20, (box?.y ?? 0) - 60);
  await expect.poll(async () => (await kit()).ahead, PATIENT).toBeGreaterThan(0.5);
  await fingers.lift('thumb');
  await expect.poll(async () => (await kit()).y, PATIENT).toBeGreaterThan(3);
  // The lift ends the steering, but after a long press the latch stays, so the car keeps hovering.
  expect(await kit()).toMatchObject({ mode: 'hover', ahead: 0 });
  expect(await button.innerText()).toBe('RCS LOCKED');
  expect(faults).toEqual([]);
});
