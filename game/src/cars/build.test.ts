/*
 * Checks that a car made while the page opens, without a body, ends up the same as one that is
 * dressed as it is made. `opening` gives a game whose `bareCars` is a list, so new cars start
 * bare, and `dressNow` then gives them their bodies. The first test compares such a car with a
 * whole one; the second follows a callback that waits in `whenDressed`.
 */
import { Color } from 'three';
import { expect, test } from 'vitest';
import { Doors } from '../doors/doors';
import { Shards } from '../fx/splinters';
import { dressNow, whenDressed } from './build';
import type { Car } from './car';
import { writePlate } from './details/number-plate';
import { dressPolice } from './police/dress';
import { addCar, roadHub, roll } from './trial';

/** While the page opens: cars that come have no bodies yet. */
function opening() {
  const game = roadHub([]);
  game.shards = new Shards(game);
  // Without doors in the game `glaze` would leave every car with no panes.
  game.doors = new Doors(game, [], []);
  game.bareCars = [];
  return game;
}

const colours = ({ deform }: Car) => [...deform.geo.attributes.color.array];
const rims = ({ wheels }: Car) => wheels.map(({ spin }) => spin.geometry);

function fitOut(car: Car): Car {
  car.paint(0x7a1010, true);
  car.setGear('plow');
  car.setWheels('heavy');
  return car;
}

test('a car without a body remembers its paint, gear and wheels, and wears them with it', () => {
  const game = opening();
  const car = fitOut(addCar(game, 'sedan'));
  // Counts the plow already, through `gearEq`, though no mesh of it exists yet.
  const longer = car._ef();
  roll(game, 0.5);
  car.update(0.016);
  car.respawn(false, true);
  expect([car.bare, car.gear, car.glass.length]).toEqual([true, null, 0]);
  dressNow(car);

  // From here on the constructor dresses a car itself, since `bare` defaults to `bareCars !==
  // null`.
  game.bareCars = null;
  const whole = fitOut(addCar(game, 'sedan', 9));
  whole.update(1); // its paint has run
  for (const { deform } of [car, whole]) writePlate(deform.geo, ''); // each has its own
  expect(colours(car)).toEqual(colours(whole));
  expect(rims(car)).toEqual(rims(whole));
  expect(car.gear?.geometry.attributes.color.array).toEqual(whole.gear?.geometry.attributes.color.array);
  expect(car.glass).toHaveLength(whole.glass.length);
  expect(longer).toBe(whole._ef());
});

test('a livery waits for the body and is on it before anybody sees the car', () => {
  const game = opening();
  const car = addCar(game, 'sedan');
  whenDressed(car, () => {
    expect(car.glass.length).toBeGreaterThan(0);
    dressPolice(car);
  });
  expect(car.police).toBeNull();
  dressNow(car);
  expect(car.police).not.toBeNull();
  expect(car.wheelType).toBe('runflat');
  const { color, aDoor } = car.deform.geo.attributes;
  const white = new Color(0xf1f1ef);
  const onDoors = Array.from({ length: color.count }, (_, i) => i).filter((i) => aDoor.getX(i) > 0);
  expect(onDoors.some((i) => Math.abs(color.getX(i) - white.r) < 1e-3)).toBe(true);
  // On a dressed car the callback has to run within the call, as nothing would empty the list for
  // it later.
  let told = false;
  whenDressed(car, () => {
    told = true;
  });
  expect(told).toBe(true);
});
