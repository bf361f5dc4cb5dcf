/*
 * Checks how far a ray, a segment or a small ball gets before a solid part of a machine stops it.
 * Each test starts with a fresh world that holds a box and a ball. Answers come back in three
 * ways: the returned number, the normal written into the shared `n`, and `world.machine`, which
 * the next such call sets anew. Nothing steps the world, so parts stay where a test puts them.
 */
import { Vector3 } from 'three';
import { beforeEach, expect, test } from 'vitest';
import type { Mover } from './movers';
import { World } from './world';

const n = new Vector3();
let world: World;
let box: Mover; // its long side points along z, and ends 2 m before the eye
let ball: Mover;

beforeEach(() => {
  world = new World(null);
  box = world.movers.add({ half: [1, 0.5, 0.2], machine: true });
  box.pos.set(0, 2, -3);
  box.quat.setFromAxisAngle(new Vector3(0, 1, 0), Math.PI / 2);
  ball = world.movers.add({ half: [0.5, 0.5, 0.5], sphere: 0.6, machine: true });
  ball.pos.set(3, 2, -3);
});

// The last ray passes the ball's middle by 0.49 m both across and up, 0.69 m in all: within the
// cube's half of 0.5 m, but outside the radius of 0.6 m.
test.each([
  { what: 'a box', x: 0.1, t: 2, z: 1 },
  { what: 'nothing beside it', x: 0.3, t: null, z: 0 },
  { what: 'a ball, not its cube', x: 3, t: 2.4, z: 1 },
  { what: 'nothing at the corner of its cube', x: 3.49, y: 2.49, t: null, z: 0 },
])('what flies meets $what', ({ x, y = 2, t, z }) => {
  const ray = world.rayInFlight(x, y, 0, 0, 0, -1, 8, n);
  const share = world.segmentInFlight(x, y, 0, x, y, -8, n);
  if (t === null) {
    // A share counts from 0 to 1 along the segment, so 2 lies beyond its end and means that
    // nothing was met.
    expect([ray, share, world.machine]).toEqual([Infinity, 2, null]);
    return;
  }
  expect(ray).toBeCloseTo(t);
  expect(share).toBeCloseTo(t / 8);
  expect(n.z).toBeCloseTo(z);
  expect(world.machine).toBe(x < 1 ? box : ball);
  expect(world.raycast(x, y, 0, 0, 0, -1, 8, n)).toBe(Infinity); // who looks for a way
});

test('a parked machine stops nothing; what one overtakes is pushed out by the nearest side', () => {
  // The box is turned, so its side lies at x = 0.2: 0.05 m to get out and the radius of 0.1 m make
  // 0.15.
  expect(world.sphereInFlight(0.15, 2, -3, 0.1, n)).toBeCloseTo(0.15);
  expect(n.x).toBeCloseTo(1);
  expect(world.sphereInFlight(3, 2.65, -3, 0.1, n)).toBeCloseTo(0.05);
  box.active = ball.active = false;
  expect(world.sphereInFlight(0.15, 2, -3, 0.1, n)).toBe(0);
  expect(world.rayInFlight(0, 2, 0, 0, 0, -1, 8, n)).toBe(Infinity);
});

test.each([
  { what: 'came over it in this frame', x: 0.3, met: true },
  { what: 'holds the one who shoots', x: 6, met: false },
  { what: 'is still on its way', x: -0.3, met: false },
  { what: 'has stopped it with its side', x: 0.3, z: 1.5, met: false },
])('a train that $what', ({ x, z = 0.2, met }) => {
  const train = world.movers.add({ half: [7, 2, 1.5], machine: true });
  train.pos.set(20, 2, 0);
  // The speed alone tells where a point was to the train a frame ago, 0.8 m further ahead. What is
  // now 0.3 m behind the front was 0.5 m before it; what is 6 m behind was inside already.
  train.vel.set(24, 0, 0);
  const front = train.pos.x + train.half.x;
  expect(world.rayInFlight(front - x, 1, z, 0, 0, 1, 8, n)).toBe(met ? 0 : Infinity);
  if (!met) return;
  expect([n.x, n.y, n.z]).toEqual([1, 0, 0]);
  expect(world.sphereInFlight(front - x, 1, z, 0.1, n)).toBeCloseTo(x + 0.1);
  expect(n.x).toBe(1); // ahead of it, not the shortest way out
});
