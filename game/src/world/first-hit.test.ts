/*
 * Checks which of several obstacles on one ray `firstHit` reports, and at what distance. `street`
 * builds a hub with a wall, a mover and people, but replaces the casts at cars and doors with
 * stubs that answer with a set distance. The obstacles stand along the +z axis, and the shared
 * record must name the nearest alone.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { addPerson, testHub } from '../body/human/test-hub';
import type { Car } from '../cars/car';
import { carSurfaceHit } from '../cars/damage/ray';
import type { Doors } from '../doors/doors';
import type { DoorHit } from '../doors/records';
import type { Game } from '../game';
import { firstHit } from './first-hit';

const EYE = new Vector3(0, 1.3, 0);
const AHEAD = new Vector3(0, 0, 1);

/** What stands before a wall at 9 m, and how many metres away. */
interface Street {
  machine?: number;
  door?: number;
  car?: number;
  body?: number;
}

function street({ machine, door, car, body }: Street): Game {
  const game = testHub([[0, 2, 9.5, 4, 4, 1]]);
  // Its half depth is 1 m, so the centre lies 1 m further on: with `machine` 2 the near face is at
  // z = 2.
  if (machine) game.world.movers.add({ half: [1, 9, 1], machine: true }).pos.set(0, 0, machine + 1);
  // The second person, 1 m behind the first, must not replace the nearer one.
  if (body) for (const behind of [0, 1]) addPerson(game, { z: body + behind });
  if (car) {
    const parked = {} as Car;
    game.cars = [parked];
    // `firstHit` passes the shortest distance found so far as `maxT`, so a car at 5 m behind a
    // door at 3 m has to answer null.
    game.rayVehicles = (_cars, _o, _d, maxT, skip) =>
      car < maxT && skip !== parked ? { ...carSurfaceHit(), car: parked, t: car } : null;
  }
  if (door) {
    const shut = { t: door, t1: door } as DoorHit;
    const raycast: Doors['raycast'] = (_o, _d, maxT) => (door < maxT ? shut : null);
    game.doors = { raycast } as Doors;
  }
  return game;
}

test.each<Street & { first: string; t: number }>([
  { door: 3, car: 5, body: 7, first: 'door', t: 3 },
  { door: 5, car: 3, body: 7, first: 'car', t: 3 },
  { door: 5, car: 4, body: 3, first: 'body', t: 2.85 },
  { door: 4, body: 3, first: 'body', t: 2.85 },
  { machine: 2, door: 3, car: 5, body: 7, first: 'machine', t: 2 },
  { machine: 4, door: 3, first: 'door', t: 3 },
  { first: 'wall', t: 9 },
])(
  '$first at $t m comes first of machine $machine, door $door, car $car, body $body',
  ({ first, t, ...there }) => {
    const { machine, door, car, body, normal, t: met } = firstHit(street(there), EYE, AHEAD, 50, true);
    expect({ machine: machine !== null, door, car: car !== null, body: body !== null }).toEqual({
      machine: first === 'machine',
      door: first === 'door',
      car: first === 'car',
      body: first === 'body',
    });
    expect(Math.abs(met - t)).toBeLessThan(0.1);
    expect(normal.z).toBe(-1);
  },
);

test('bodies count only when asked for, the own car never, and a free way has no end', () => {
  const game = street({ car: 5, body: 7 });
  const [own] = game.cars;
  expect(firstHit(game, EYE, AHEAD, 50, false, own)).toMatchObject({ t: 9, car: null, body: null });
  // The car begins at 5 m and the wall at 9 m, so a reach of 4 m meets neither.
  expect(firstHit(game, EYE, AHEAD, 4, true)).toMatchObject({ t: Number.POSITIVE_INFINITY, door: false });
});
