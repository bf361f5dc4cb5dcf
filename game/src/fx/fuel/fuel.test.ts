/*
 * Sends fuel through its whole life in a game from roadHub: laid by add, drip or trail, aged by
 * pass, then lit, struck, wiped or crowded out. Results are read from fuel.list, the fire's
 * patches and the drawn mesh. A spot leaves the list as soon as it is lit, so its absence there
 * stands for burning.
 */
import type { BufferAttribute } from 'three';
import { expect, test } from 'vitest';
import { addCar, roadHub } from '../../cars/trial';
import type { Game } from '../../game';
import type { FuelNode } from './trails';

/** Lets fuel and fire go on while everything else stands still. */
function pass(game: Game, seconds: number, fps = 60, each?: () => void): void {
  // Whole frames only: 0.02 s at 60 frames/s rounds from 1.2 to a single frame.
  for (let n = Math.round(seconds * fps); n > 0; n--) {
    // The clock moves first, because fuel burns once its igAt is no later than simTime.
    game.simTime += 1 / fps;
    game.fire.update(1 / fps, game.creatures);
    game.fuel.update(1 / fps, game.creatures);
    each?.();
  }
}

/** Along z from 0, with a drip each 0.25 m. Returns its last. */
function trail({ fuel }: Game, length: number, perMetre = 0.02): FuelNode {
  let link: FuelNode | null = null;
  // No update runs between drips, so each spot is still 0.03 m wide and 0.25 m is far enough for a
  // new one. Both ends count: 12 m make 49 spots.
  for (let z = 0; z <= length; z += 0.25) link = fuel.drip(0, 0, z, perMetre / 4, link);
  if (!link) throw new Error('No trail');
  return link;
}

// 12 m at 2.4 m/s take 5 s. Each hop varies by up to 15 %, which the limits allow for.
test.each([
  { fps: 20, perMetre: 0.02 },
  { fps: 144, perMetre: 0.02 },
  { fps: 60, perMetre: 0.8 }, // as broad as they get
])('12 m of trail burn through in 5 s at $fps frames/s, with $perMetre l/m', ({ fps, perMetre }) => {
  const game = roadHub([]);
  const last = trail(game, 12, perMetre);
  pass(game, 1.5, fps);
  const start = game.simTime;
  game.fuel.ignite(0, 0, 0);
  let through = 0;
  pass(game, 8, fps, () => {
    // ||= keeps the first moment at which the last spot was gone.
    if (!game.fuel.list.includes(last)) through ||= game.simTime - start;
  });
  expect(through).toBeGreaterThan(4.3);
  expect(through).toBeLessThan(5.7);
});

test('fuel gathers under a car that stands, trails behind one that moves, and never spans a gap', () => {
  const game = roadHub([]);
  const { fuel } = game;
  let link: FuelNode | null = null;
  // The drips stray by 0.02 m at most, under the 0.1 m that starts a new spot, so all 40 add up to
  // 2 l in one.
  for (let n = 0; n < 40; n++) link = fuel.drip(0, 0, 0.02 * Math.sin(n), 0.05, link);
  pass(game, 0.3);
  expect(fuel.list).toHaveLength(1);
  const young = fuel.list[0].r;
  pass(game, 3);
  expect(young).toBeLessThan(0.4);
  // 0.12 + 0.42 * sqrt(2) is about 0.71 m.
  expect(fuel.list[0].r).toBeCloseTo(0.7, 1); // 2 l

  const end = fuel.drip(0, 0, 1, 0.005, link);
  expect(end?.prev).toBe(link);
  // 2 m from the last drip, where 1.5 m already breaks the trail.
  expect(fuel.drip(0, 0, 3, 0.005, end)?.prev).toBeNull(); // towed on
  expect(fuel.drip(0, 2, 1.2, 0.005, end)?.prev).toBeNull(); // up on a ramp
});

test('bullets strike sparks out of fuel, and the second to fourth lights it', () => {
  const game = roadHub([]);
  const { fuel, fire } = game;
  fuel.add(0, 0, 0, 1);
  pass(game, 2);
  // One litre spreads to 0.54 m, so 1 m is beside it; the next shot is too high.
  expect(fuel.shot(1, 0, 0)).toBe(false);
  expect(fuel.shot(0, 1, 0)).toBe(false);
  expect(fire.flames.n).toBe(0);
  let shots = 0;
  // The shot that lights the pool still returns true, but removes it, so the next one ends the
  // loop.
  while (fuel.shot(0.3, 0, 0)) shots++;
  expect(shots).toBeGreaterThanOrEqual(2);
  expect(shots).toBeLessThanOrEqual(4);
  expect(fire.flames.n).toBe(6 * shots);
  expect(fire.patches.length).toBeGreaterThan(0);
});

test.each<[string, boolean, (game: Game) => void]>([
  ['burning fuel beside it', true, ({ fire }) => fire.addPatch(0.6, 0, 0, 0, 1, 0, 4)],
  ['fire on the floor above', false, ({ fire }) => fire.addPatch(0, 3, 0, 0, 1, 0, 4)],
  [
    'a car that burns over it',
    true,
    (game) => {
      game.startBurn?.(addCar(game, 'sedan', 0, 2), 1);
      // Below a level of 0.25 a burning car lights nothing.
      Object.assign(game.cars[0].burn ?? {}, { level: 0.5 });
    },
  ],
  [
    'a burning car on the crane',
    false,
    (game) => {
      game.startBurn?.(addCar(game, 'sedan', 0, 0), 1);
      Object.assign(game.cars[0].burn ?? {}, { level: 0.5 });
      game.cars[0].pos.y = 6;
    },
  ],
])('%s lights a pool: %s', (_, lit, begin) => {
  const game = roadHub([]);
  game.fuel.add(0, 0, 0, 1);
  pass(game, 2);
  begin(game);
  // Long enough for several searches, 0.1 s apart, and the 0.12 s that fuel takes to light fuel.
  pass(game, 0.5);
  expect(game.fuel.list.length).toBe(lit ? 0 : 1);
});

test('a trail that has dried for a while still burns as a line, not as a row of pools', () => {
  const game = roadHub([]);
  trail(game, 6);
  // 70 s leave about 0.66 of each drip, 0.0033 l, well above the 0.0008 l at which a spot
  // vanishes.
  pass(game, 70, 20);
  game.fuel.ignite(0, 3, 9);
  expect(game.fire.patches).toHaveLength(25);
  expect(game.fire.patches.every(({ solo, r }) => solo && r < 0.2)).toBe(true);
});

test('what is wiped away or burnt is seen no more, and what lies still is not drawn anew', () => {
  const game = roadHub([]);
  const { fuel } = game;
  const corners = fuel.mesh.geometry.getAttribute('position') as BufferAttribute;
  fuel.add(0, 0, 0, 0.6); // where the car stood
  trail(game, 6);
  pass(game, 5);
  expect(fuel.mesh.visible).toBe(true);
  // three.js raises the version whenever needsUpdate is set, so it counts redraws.
  const before = corners.version;
  expect(before).toBeGreaterThan(20); // it has spread softly
  pass(game, 5);
  expect(corners.version - before).toBeLessThan(30); // of 300 frames

  // Each pass leaves 0.964 of the fuel; the 0.6 l pool needs about 140 to fall below 0.004 l.
  for (let n = 0; n < 200; n++) fuel.wipe(0, 0, 3, 4, 0.06);
  expect(fuel.mesh.visible).toBe(true);
  fuel.update(0, []); // time stands still
  expect(fuel.mesh.visible).toBe(true);
  // The list is empty by now, yet the changed flag still brings about one last draw.
  pass(game, 0.02);
  expect(fuel.mesh.visible).toBe(false);
});

test('a 321st spot takes the place of the driest, where its trail parts', () => {
  const game = roadHub([]);
  const { fuel } = game;
  // 79.75 m make exactly 320 spots, a full list.
  const last = trail(game, 79.75);
  const driest = fuel.list[100];
  driest.L /= 2;
  last.L /= 4; // drier still, but the new one hangs on it
  const { prev, next } = driest;
  expect(fuel.drip(0, 0, 80, 0.005, last)?.prev).toBe(last);
  expect(fuel.list).toHaveLength(320);
  expect(fuel.list).not.toContain(driest);
  expect(fuel.list).toContain(last);
  expect([prev?.next, next?.prev]).toEqual([null, null]);
});
