/*
 * Sets a box against a parked sedan and checks how strikeCar shares out way, speed and damage. The
 * helper drives the box by hand through a second and reports how both ended up. The container test
 * makes a single call with a free box instead, so its results follow from the two masses.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import type { Car } from '../car';
import { addCar, roadHub, roll } from '../trial';
import { strikeCar } from './struck-by-box';

interface Box {
  half: [number, number, number];
  mass: number; // kg
  from: [number, number, number]; // a sedan at the origin is 4.5 m long, along z
  speed: number; // m/s, along x
  free?: boolean;
}

/** A parked sedan after a second, and the box that struck it. */
function strike({ half, mass, from, speed }: Box) {
  const game = roadHub([]);
  const car: Car = addCar(game, 'sedan');
  const box = game.world.movers.add({ half, mass });
  box.pos.set(...from);
  box.vel.set(speed, 0, 0);
  let fastest = 0; // m/s
  roll(game, 1, () => {
    box.pos.x += box.vel.x / 120;
    strikeCar(car, box);
    fastest = Math.max(fastest, car.vel(v).x);
  });
  // From the box's leading face to the car's middle: below 0 once the box has run through it.
  return { car, box, fastest, ahead: car.pos.x - box.pos.x - half[0] };
}
const v = new Vector3();

test.each<Box & { what: string }>([
  { what: 'A train', half: [7, 2.2, 1.5], mass: 60000, from: [-10, 2.3, 0.4], speed: 24 },
  { what: 'A wrecking ball', half: [0.6, 0.6, 0.6], mass: 1800, from: [-3, 1.5, 0], speed: 9 },
])('$what takes a parked car along, dents it, and does not pass through it', (box) => {
  const { car, fastest, ahead } = strike(box);
  expect(ahead).toBeGreaterThan(0.6);
  // Spin aside, the first blow gives the train's victim 1.1 * 60000 / 61350 = 1.08 of the speed,
  // the ball's only 1.1 * 1800 / 3150 = 0.63. The ball needs further blows in later steps to reach
  // 0.95.
  expect(fastest / box.speed).toBeGreaterThan(0.95);
  expect(fastest / box.speed).toBeLessThan(1.15);
  expect(car.crashV).toBeGreaterThan(0.9 * box.speed);
});

test('a container that slides into a car shares way and momentum with it', () => {
  const game = roadHub([]);
  const car = addCar(game, 'sedan');
  const box = game.world.movers.add({ half: [3, 1.3, 1.2], mass: 2300 });
  box.pos.set(-3.9, 1.3, 0); // 2 cm in the car's side
  box.vel.set(5, 0, 0);
  const blow = strikeCar(car, box, true);
  if (!blow) throw new Error('they touch');
  expect(car.pos.x + blow.way).toBeCloseTo(0.02);
  expect(car.pos.x / blow.way).toBeCloseTo(2300 / 1350);
  expect([blow.nx, blow.dents]).toEqual([-1, 5]);
  // J is 1.1 * 5 * 1350 * 2300 / 3650, about 4679 N s: the car leaves at 3.47 m/s, the box at
  // 2.97.
  expect(car.vel(v).x * 1350).toBeCloseTo(blow.J);
  expect(car.vel(v).x - (5 - blow.J / 2300)).toBeCloseTo(0.1 * 5); // they part a little
});

test.each([
  { what: 'lies on its roof', from: [0, 2.75, 0] },
  { what: 'hangs beside it', from: [4.5, 1.3, 0] },
])('a box that $what does not push it aside', ({ from }) => {
  const { car } = strike({ half: [3, 1.3, 1.2], mass: 2300, from: from as Box['from'], speed: 0 });
  expect(Math.hypot(car.pos.x, car.pos.z)).toBeLessThan(0.01);
});
