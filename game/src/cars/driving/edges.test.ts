/*
 * Takes cars over kerbs, ramps and the edges of pools, and against walls, and checks that they get
 * on, slip off or stop without a jerk. ride keeps a car near a given speed and returns the worst
 * it met in one substep, while other tests set a car down in an awkward pose and see whether it
 * frees itself. Pools are drained where floating would hide what the ground does.
 */
import { expect, test } from 'vitest';
import type { Game } from '../../game';
import type { Car } from '../car';
import type { CarKind } from '../specs/spec';
import { addCar, driven, press, roadHub, roll } from '../trial';

/** The lab without water in its pools, where a car would float. */
function drained(): Game {
  const game = roadHub();
  for (const pool of game.world.pools) pool.water = pool.floor;
  return game;
}

/** Drives on at v m/s, and returns the hardest push and the steepest nose that somebody in it would feel. */
function ride(car: Car, v: number, seconds: number) {
  const most = { up: 0, along: 0, pitch: 0 }; // m in a substep, rad
  const before = car.pos.clone();
  roll(car.game, seconds, () => {
    // Full throttle below the speed and none above it; the sign lets -4 mean backwards.
    press(car, { throttle: Math.abs(car.speed) < Math.abs(v) ? Math.sign(v) : 0 });
    const { x, y, z } = car.pos;
    most.up = Math.max(most.up, Math.abs(y - before.y));
    // Only what goes beyond its own speed counts: at 2 m/s the first 2.5 / 120 = 0.021 m of a
    // substep are free.
    const step = Math.hypot(x - before.x, z - before.z) - (Math.abs(v) + 0.5) / 120;
    most.along = Math.max(most.along, step);
    most.pitch = Math.max(most.pitch, Math.abs(car.pitch));
    before.copy(car.pos);
  });
  return most;
}

test.each([
  { high: 0.1, v: 10 },
  { high: 0.2, v: 5 },
  { high: 0.3, v: 10 },
])('a car climbs a kerb of $high m at $v m/s without a blow', ({ high, v }) => {
  const car = driven(roadHub([[0, high / 2, 0, 10, high, 6]]), 'sedan', 0, -12);
  car.setVel(0, v);
  // Time for 30 m at full speed: from z = -12 well past the far side of the kerb at z = 3.
  const { up } = ride(car, v, 30 / v);
  expect(up).toBeLessThan(0.045);
  expect(car.pos.z).toBeGreaterThan(8);
  expect(car.speed).toBeCloseTo(v, 0);
});

test.each(['sedan', 'ev'] as const)('a %s drives down the ramp of the wading pool and up again', (kind) => {
  const car = driven(drained(), kind, 12, -39, Math.PI / 2);
  expect(ride(car, 4, 6.5).up).toBeLessThan(0.02);
  expect(car.pos.y).toBeCloseTo(-2.35, 1);
  press(car, { brake: true });
  roll(car.game, 1.5);
  // 8 s back against 6.5 s down, so that it leaves the ramp altogether.
  expect(ride(car, -4, 8).up).toBeLessThan(0.02);
  expect(car.pos.y).toBeCloseTo(0, 1);
  expect(car.pos.x).toBeLessThan(17);
});

test('over the edge of a pool the nose drops, and the car hangs there or slides in, but is never thrown', () => {
  const hangs = driven(roadHub(), 'sedan', 2.2, 9.5, -Math.PI / 2);
  // Up to about 3.8 m, from x = 2.2 to -1.6: its nose is then over the water, and the brake has to
  // hold it there.
  ride(hangs, 2, 1.9);
  press(hangs, { brake: true });
  roll(hangs.game, 3);
  expect(hangs.speed).toBe(0);
  expect(hangs.pitch).toBeLessThan(0);
  const { along, pitch } = ride(hangs, 2, 6);
  expect(pitch).toBeGreaterThan(0.15);
  expect(along).toBeLessThan(0.03);
  expect(hangs.afloat).toBe(true);
  expect(hangs.pitch).toBeLessThan(-0.1);
});

// With two opposite corners on the edge the pushes of leaveCorners cancel out, and only the turn
// is left: 2 * 0.2 = 0.4 rad/s.
test.each<Hanging>([
  { by: 'its tail, having jumped across', x: -8.6, y: -0.15, z: 10.3, heading: 4.58, pitch: 0.2, roll: 0 },
  { by: 'its nose', x: -4.5, y: -0.6, z: 9.95, heading: 0.16, pitch: 0.2, roll: 0 },
  { by: 'a wheel', x: -2.9, y: -0.26, z: 9.7, heading: 0.17, pitch: 0.02, roll: -0.2 },
  { by: 'its side', x: -3, y: -0.31, z: 9.7, heading: 0.13, pitch: 0, roll: 0 },
  { by: 'two opposite corners', kind: 'ev', x: -5, y: -0.4, z: 9.6, heading: -0.47, pitch: 0.15, roll: 0 },
])('no car hangs at a pool by $by', ({ kind = 'sedan', x, y, z, ...pose }) => {
  // Dry, slipOff asks for ground 0.4 m lower; afloat, for any that is lower. So each pose has to
  // come free both ways.
  for (const game of [drained(), roadHub()]) {
    const car = driven(game, kind);
    Object.assign(car, pose);
    car.pos.set(x, y, z);
    roll(game, 4);
    // Two wheels on the ground will do, or it floats with its nose down.
    const stands = car.sp.filter(({ ground }) => ground).length > 1;
    expect(stands || (car.afloat && car.pitch < 0)).toBe(true);
  }
});

/**
 * In m and rad; without a kind it is a sedan.
 */
interface Hanging {
  by: string;
  kind?: CarKind;
  x: number;
  y: number;
  z: number;
  heading: number;
  pitch: number;
  roll: number;
}

test('a bus whose rear wheels hang over a pool drives on with its front wheels', () => {
  const bus = driven(roadHub(), 'bus', -4.8, 9.3, Math.PI / 2);
  roll(bus.game, 1);
  press(bus, { throttle: 1 });
  roll(bus.game, 4);
  // 6.8 m on from where it stood, which its front wheels have to begin alone.
  expect(bus.pos.x).toBeGreaterThan(2);
});

test('a wall stops a car that runs into it, and one that grazes it slides on', () => {
  const ahead = driven(roadHub([[0, 1, 10, 20, 2, 1]]), 'sedan');
  ahead.setVel(0, 10);
  roll(ahead.game, 1.5);
  // The face of the wall is at z = 10 - 0.5, and the nose may be 0.5 m off it.
  expect(ahead.pos.z + ahead.spec.len / 2).toBeCloseTo(9.5, 0);
  // This wall has its face at x = 1, so a push of 1 m/s to the left soon brings the car's side
  // against it.
  const grazes = driven(roadHub([[1.5, 1, 10, 1, 2, 20]]), 'sedan', 0, -8);
  grazes.setVel(1, 10);
  roll(grazes.game, 1.5);
  expect(grazes.speed).toBeGreaterThan(8);
  expect(grazes.pos.x).toBeLessThan(0.1);
});

test('a parked car lets those who lie beside it sleep', () => {
  const game = roadHub([]);
  const car = addCar(game, 'bus');
  roll(game, 1);
  expect(car.mover.still).toBe(true);
  // A shove of 1 m/s must clear the flag at once, and it has to come back when the car is at rest
  // again.
  car.push(1, 0);
  roll(game, 0.1);
  expect(car.mover.still).toBe(false);
  roll(game, 3);
  expect(car.mover.still).toBe(true);
});
