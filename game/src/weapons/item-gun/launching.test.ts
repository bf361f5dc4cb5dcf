/*
 * Launches people, animals and vehicles in small worlds without the launcher itself, and lets time
 * run to see where they end up. For a vehicle the order is that of the game: `findRoom` fills
 * `place`, and `launchVehicle` then puts the vehicle there. The low ceiling tests the height that
 * is worked out for the start, the empty road what is struck on the way out.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { live } from '../../body/mind/trial';
import { addCar, roadHub } from '../../cars/trial';
import { addSpawning } from '../../main/spawn';
import { findRoom, launchBody, launchVehicle } from './launching';

/** A room 3 m high, without walls. */
function lowRoom() {
  // The slab is 0.2 m thick round a height of 3.1 m, so its underside is at 3.0 m.
  const game = roadHub([[0, 3.1, 0, 60, 0.2, 60]]);
  addSpawning(game);
  return game;
}

/**
 * `up` is in radians; sine and cosine make `way` a unit vector that heads along +z.
 */
const aim = (up: number, speed = 22) => ({
  eye: new Vector3(0, 1.65, 0),
  way: new Vector3(0, Math.sin(up), Math.cos(up)),
  speed,
});

test.each([
  { kind: 'human', up: Math.PI / 4 },
  { kind: 'animal', up: 0.5 },
] as const)('up into a low ceiling, no $kind stays in it', ({ kind, up }) => {
  const game = lowRoom();
  for (let n = 0; n < 6; n++) {
    launchBody(game, kind, aim(up));
    // Longer than the 0.3 s in which a body near the muzzle pushes the next one's start ahead.
    live(game, 0.4);
  }
  live(game, 4);
  expect(game.creatures).toHaveLength(6);
  for (const { rag } of game.creatures) expect(rag.x[1]).toBeLessThan(1.2);
});

test.each([
  { kind: 'bus', ahead: 6 },
  { kind: 'sedan', ahead: 2.5 },
  { kind: 'moto', ahead: 1.7 },
] as const)('a $kind runs down who stands $ahead m before the player', ({ kind, ahead }) => {
  const game = roadHub([]);
  addSpawning(game);
  // These distances lie beyond the 1.6 m at which the rear is placed, so the vehicle appears round
  // the person, and `runDown` has to strike them.
  const h = game.spawn(0, ahead, Math.PI);
  const car = addCar(game, kind);
  const place = new Vector3();
  expect(findRoom(game, car, aim(0), place)).toBe(true);
  launchVehicle(car, aim(0), place, false);
  live(game, 0.5);
  expect(Math.max(...h.dmgLog.map(({ v }) => v))).toBeGreaterThan(20); // m/s
});

test('a motorbike that flies up into a ceiling comes down again', () => {
  const game = lowRoom();
  const bike = addCar(game, 'moto');
  const place = new Vector3();
  expect(findRoom(game, bike, aim(0.3), place)).toBe(true);
  launchVehicle(bike, aim(0.3), place, false);
  live(game, 2);
  expect(bike.pos.y).toBeLessThan(1);
});

test('a car leaves nose up with its roof below the ceiling, turns in the air and comes down', () => {
  const game = lowRoom();
  const car = addCar(game, 'sedan');
  const place = new Vector3();
  // From 1.65 m up, a ray at 0.5 rad meets the ceiling after 1.35 / sin 0.5 = 2.8 m, too short for
  // 1.6 m plus a car. At 0.2 rad it has 6.8 m.
  expect(findRoom(game, car, aim(0.5), place)).toBe(false);
  expect(findRoom(game, car, aim(0.2), place)).toBe(true);
  launchVehicle(car, aim(0.2), place, false);
  // The top edge of the nose, the highest point of a car that points up.
  const roof = new Vector3(0, car.spec.y1, car.spec.len / 2).applyMatrix4(car.mat);
  expect(roof.y).toBeLessThan(3.05);
  expect(roof.y).toBeGreaterThan(1.65);
  expect(car.vel(new Vector3()).length()).toBeCloseTo(22, 5);
  live(game, 4);
  expect(car.pos.y).toBeLessThan(1.6);
  expect(car.pos.z).toBeGreaterThan(15);
});
