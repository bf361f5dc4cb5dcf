/*
 * Puts the battery of an electric car through harm, smouldering, runaway, fire and water, and
 * checks its state and what it throws out. Every test gets a new game and car, and then moves time
 * on by itself through run, which steps the vehicle and the game's clock together. Explosions are
 * replaced by a mock, so bursts are counted without doing damage. Smoke and burning drops are
 * counted by spies on the real systems.
 */
import { Vector3 } from 'three';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { Extinguishers } from '../../aid/fire/extinguishers';
import type { Game } from '../../game';
import type { Car } from '../car';
import { addCar, roadHub } from '../trial';
import { blastBattery, crashBattery, runaway, shootBattery } from './battery';
import { startBurn, vehExtinguish } from './ignition';
import type { Battery } from './records';
import { vehStep } from './vehicle';

const H = 1 / 60; // s

let game: Game;
let car: Car;
let batt: Battery;

beforeEach(() => {
  game = roadHub([]);
  game.ext = new Extinguishers(game);
  game.explode = vi.fn();
  car = addCar(game, 'ev');
  // Fails at once if this kind of car has no battery, and lets the tests use batt without checking
  // for null.
  if (!car.batt) throw new Error('no battery');
  batt = car.batt;
});

/**
 * The callback runs after each step, for what has to be observed on the way and not only at the
 * end.
 */
function run(seconds: number, each?: () => void): void {
  for (let t = 0; t < seconds; t += H) {
    vehStep(car, H);
    game.simTime += H;
    each?.();
  }
}

describe('is harmed', () => {
  // Shots start 1 m to the side and go inwards. With dy = -0.5 one drops 0.5 m for each metre
  // across, so from 0.9 m it is at 0.4 m in the car's middle.
  const shoot = (y: number, dy = 0, frag = false) =>
    shootBattery(car, new Vector3(1, y, 0), new Vector3(-1, dy, 0).normalize(), frag);
  const blast = (p: number, y: number) => blastBattery(car, p, new Vector3(1, y, 0));

  // Each row gives the least and greatest damage to a new battery. Equal bounds mean an exact
  // result; the bullets have a range.
  test.each<{ what: string; harm(): void; dmg: [number, number] }>([
    { what: 'a bullet through the sill', harm: () => shoot(0.33), dmg: [0.22, 0.42] },
    { what: 'one from above, through the door', harm: () => shoot(0.9, -0.5), dmg: [0.22, 0.42] },
    { what: 'one through the cabin', harm: () => shoot(0.9), dmg: [0, 0] },
    { what: 'a fragment', harm: () => shoot(0.33, 0, true), dmg: [0.05, 0.05] },
    { what: 'a pole in the side', harm: () => crashBattery(car, 0.9, 0.5, 0, 0.1, 12), dmg: [0.29, 0.29] },
    { what: 'a wall at 20 m/s', harm: () => crashBattery(car, 0, 0.6, 2.4, 0.5, 20), dmg: [0.36, 0.36] },
    { what: 'a wall at 13 m/s', harm: () => crashBattery(car, 0, 0.6, 2.4, 0.5, 13), dmg: [0, 0] },
    { what: 'a blast below', harm: () => blast(600, 0.4), dmg: [0.4, 0.4] },
    { what: 'one above', harm: () => blast(5000, 0.8), dmg: [0, 0] },
  ])('by $what: $dmg', ({ harm, dmg: [least, most] }) => {
    harm();
    expect(batt.dmg).toBeGreaterThanOrEqual(least - 1e-9);
    expect(batt.dmg).toBeLessThanOrEqual(most + 1e-9);
  });

  test('until it smoulders and runs away', () => {
    // At the 0.05 of the table, 20 fragments come to 1 in all.
    for (let n = 0; n < 20; n++) shoot(0.33, 0, true);
    expect(batt.fuse).toBeGreaterThan(0);
    const { mist } = game.ext.powder;
    const before = mist.n;
    run(5);
    expect(batt).toMatchObject({ run: true, fuse: -1 });
    expect(mist.n).toBeGreaterThan(before);
  });
});

test('it vents white smoke for 4 s, then burns from both sides, and is dead after 170 s', () => {
  runaway(car);
  const white = vi.spyOn(game.ext.powder.mist, 'spawn');
  // Stops just short of the 4 s, while there must be smoke but no fire yet.
  run(3.9);
  expect([car.burn, white.mock.calls.length > 100]).toEqual([null, true]);
  const puffs = white.mock.calls.length;

  const drops = vi.spyOn(game.fire, 'fuelDrop');
  const sides = new Set<number>();
  // Sides are gathered in every step, since the jets are drawn anew every few seconds and the list
  // is empty at the end.
  run(160, () => {
    for (const { sg } of batt.jets) sides.add(sg);
  });
  expect(white.mock.calls.length - puffs).toBeLessThan(20);
  expect([...sides].sort()).toEqual([-1, 1]);
  // The x is one of the world, so this bound holds only while the car stands unturned about x = 0.
  expect(drops.mock.calls.every(([x]) => Math.abs(x) < 0.8)).toBe(true);
  // Bursts come 1.7 s apart on average, some 85 in the time they last, so 50 leaves room for
  // chance.
  expect(vi.mocked(game.explode).mock.calls.length).toBeGreaterThan(50);
  expect(vi.mocked(game.explode).mock.calls.every(([, how]) => how?.noCar === car)).toBe(true);

  // Brings the total to 173.9 s, past the end at 170 s.
  run(10);
  expect(batt).toMatchObject({ run: false, dead: true, jets: [] });
  expect(car.dmg.engine).toBe(0);
  // A dead battery can't be started a second time.
  runaway(car);
  expect(batt.run).toBe(false);
});

test('powder does not keep it out, deep water does', () => {
  runaway(car);
  run(20);
  // Sprays until there is nothing left to put out, without any time passing in the game.
  while (vehExtinguish(car, 0.02) > 0);
  expect(car.burn).toBeNull();
  // The battery has gone on running under the powder, and sets the car alight again.
  run(15);
  expect(car.burn?.level).toBeGreaterThan(0.5);
  car.sub = 0.7;
  run(0.1);
  expect([car.burn, batt.run]).toEqual([null, false]);
  // Out of the water again, it must stay out: the runaway itself has ended, not just the flames.
  car.sub = 0;
  run(30);
  expect([car.burn, batt.run]).toEqual([null, false]);
});

test('a long fire above it cooks it, a short one does not; then the car burns for as long as it does', () => {
  startBurn(car, 1);
  run(20);
  expect(batt.run).toBe(false);
  run(25);
  expect(batt.run).toBe(true);
  // This is 200 s after the fire began. A battery that lasts 170 s still runs then only if it
  // caught after the first 30 s.
  run(155);
  expect(batt.run).toBe(true);
  expect(car.burn?.level).toBeGreaterThan(0.9);
});
