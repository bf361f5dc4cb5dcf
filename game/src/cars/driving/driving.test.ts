/*
 * Holds a sedan, an ev and a bus to the figures they should drive by: how they pull away, stop,
 * turn, lean and pull to a flat tyre. Each test sets the controls with press, lets roll run the
 * game, and compares speed, place or angles. For the lap of the hall driveTo steers from corner to
 * corner, and a wrapped _walls reports whether a wall ever moved the car.
 */
import { describe, expect, test } from 'vitest';
import { clamp, wrapPi } from '../../core/maths';
import type { Car } from '../car';
import type { CarKind } from '../specs/spec';
import { driven, press, roadHub, roll } from '../trial';

const DEG = Math.PI / 180;
const EMPTY = { half: 500 }; // m: room to reach any speed

function onRoad(kind: CarKind): Car {
  const game = roadHub([]);
  Object.assign(game.world, EMPTY);
  return driven(game, kind);
}

/** Runs until `done`, and returns how far the car got. */
function until(car: Car, done: () => boolean): number {
  const from = car.pos.clone();
  for (let t = 0; t < 30 && !done(); t += 0.1) roll(car.game, 0.1);
  return from.distanceTo(car.pos);
}

// Speeds in m/s, `stop` and `circle` in m, `nose`, `dip` and `lean` in degrees.
describe.each([
  { kind: 'sedan', after2: 10, top: 19.6, back: 6.3, stop: 20, circle: 11, nose: 1.2, dip: 1.5, lean: 2.9 },
  { kind: 'ev', after2: 13.9, top: 25.9, back: 6.4, stop: 32, circle: 12, nose: 1.4, dip: 1.3, lean: 2.5 },
  { kind: 'bus', after2: 3.6, top: 11.8, back: 5.4, stop: 9.5, circle: 26, nose: 0.2, dip: 0.4, lean: 2 },
] as const)('a $kind', ({ kind, after2, top, back, stop, circle, nose, dip, lean }) => {
  test('pulls away, reaches its speed, and stops where it stays', () => {
    const car = onRoad(kind);
    // First it settles on its springs: the pitch it then has is what nose and dip are measured
    // from.
    roll(car.game, 1);
    const level = car.pitch;
    press(car, { throttle: 1 });
    let highest = level;
    roll(car.game, 2, () => {
      highest = Math.max(highest, car.pitch);
    });
    expect(car.speed).toBeCloseTo(after2, 0);
    expect((highest - level) / DEG).toBeCloseTo(nose, 0);
    roll(car.game, 28);
    expect(car.speed).toBeCloseTo(top, 1);

    // The same key brakes and then reverses, so further down the car first stops and then backs
    // away.
    press(car, { throttle: -1 });
    roll(car.game, 0.5);
    expect((level - car.pitch) / DEG).toBeCloseTo(dip, 0);
    press(car, { throttle: 1 });
    roll(car.game, 15);
    press(car, { throttle: -1 });
    // A precision of -1 allows 5 m either way; `until` looks only every 0.1 s.
    expect(until(car, () => car.speed <= 0)).toBeCloseTo(stop, -1);
    roll(car.game, 12);
    expect(car.speed).toBeCloseTo(-back, 0);

    press(car, { brake: true });
    until(car, () => car.speed === 0);
    const { x, z } = car.pos;
    roll(car.game, 3);
    // Equal to the last digit: a car that is held by its brake may not creep.
    expect(car.pos).toMatchObject({ x, z });
    expect(Math.abs(car.pitchV)).toBeLessThan(0.001);
  });

  test('turns, and leans outwards', () => {
    const car = onRoad(kind);
    // Kept near 3 m/s, so that it turns on its wheels and doesn't slide wide.
    const creep = () => press(car, { throttle: car.speed < 3 ? 1 : 0, steer: 1 });
    roll(car.game, 10, creep);
    let [left, right] = [car.pos.x, car.pos.x];
    roll(car.game, 20, () => {
      creep();
      left = Math.max(left, car.pos.x);
      right = Math.min(right, car.pos.x);
    });
    // The path of its middle is as wide as the extremes of x, and half the car stands out on
    // either side, which adds one width.
    expect((left - right + car.spec.wid) / circle).toBeCloseTo(1, 0);
    press(car, { throttle: 1 });
    roll(car.game, 8);
    press(car, { throttle: 1, steer: 1 });
    let most = 0;
    roll(car.game, 2, () => {
      most = Math.min(most, car.roll); // its left side is up
    });
    expect(-most / DEG).toBeCloseTo(lean, 0);
  });

  test('is driven round the hall and touches nothing', () => {
    const { game } = driven(roadHub(), kind, -24, -4, Math.PI);
    const [car] = game.cars;
    const walls = car._walls;
    let touched = false;
    // The walls still do their work; if x or z differs afterwards, they have pushed the car.
    car._walls = (...heights) => {
      const { x, z } = car.pos;
      walls.apply(car, heights);
      touched ||= x !== car.pos.x || z !== car.pos.z;
    };
    for (const [x, z] of ROUND_THE_HALL) driveTo(car, x, z);
    expect(touched).toBe(false);
  });
});

test('at 54 km/h a tap of 0.1 s on the key turns a sedan by some ten degrees; held, the wheels turn half as far as at rest', () => {
  const car = onRoad('sedan');
  car.speed = 15;
  press(car, { throttle: 1, steer: 1 });
  roll(car.game, 0.1);
  press(car, { throttle: 1 });
  // Time for the wheels to straighten, so that the heading holds the whole turn.
  roll(car.game, 1.5);
  expect(car.heading / DEG).toBeGreaterThan(5);
  expect(car.heading / DEG).toBeLessThan(13);
  press(car, { throttle: 1, steer: 1 });
  roll(car.game, 1);
  expect(car.steer / DEG).toBeLessThan(18);
});

// Even numbers are on the left, where a pull makes the heading grow; `side` makes both ways
// positive.
test.each([
  { tyre: 0, side: 1 },
  { tyre: 1, side: -1 },
  { tyre: 2, side: 1 },
  { tyre: 3, side: -1 },
])('tyre $tyre with a hole is flat after 3 s, and pulls to its side', ({ tyre, side }) => {
  const car = onRoad('sedan');
  const wheel = car.dmg.w[tyre];
  wheel.leak = 1;
  press(car, { throttle: 1 });
  roll(car.game, 2.8);
  expect(wheel.flat).toBeLessThan(1);
  roll(car.game, 0.3);
  expect(wheel.flat).toBe(1);
  roll(car.game, 2);
  expect(side * car.heading).toBeGreaterThan(0.1);
});

/**
 * Read only when the tests run, by which time the whole module is loaded, so it may stand below
 * them.
 */
const ROUND_THE_HALL = [
  [-24, -25],
  [0, -25],
  [20.5, -20],
  [20.5, 20],
  [0, 25],
  [-28, 24],
  [-28, -4],
];

/** Steers for a corner, until it is time to look at the next one. */
function driveTo(car: Car, x: number, z: number): void {
  const near = 2.5 + 1.3 * car.spec.wb;
  const away = () => Math.hypot(x - car.pos.x, z - car.pos.z);
  for (let t = 0; away() > near && t < 20; t += 0.1) {
    // Heading 0 looks along +z, hence x before z; wrapPi takes the shorter way round.
    const turn = wrapPi(Math.atan2(x - car.pos.x, z - car.pos.z) - car.heading);
    // Full lock from a third of a radian, some 19 degrees, and less as it comes round.
    press(car, { throttle: car.speed < 5 ? 1 : 0, steer: clamp(3 * turn, -1, 1) });
    roll(car.game, 0.1);
  }
  // The loop also gives up after 20 s; this tells that from getting there.
  expect(away()).toBeLessThan(near + 0.5);
}
