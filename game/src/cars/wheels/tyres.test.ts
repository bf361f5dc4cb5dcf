/*
 * Checks what wear, bursts, spikes and blood do, by running cars in a small game and looking at
 * what comes out. Wear and bursts are called directly on a car, while sparks, cuts and prints must
 * come up as the game rolls on. Spies on sounds, flames and blades count the effects and still let
 * the real methods run. The expected numbers follow from constants in tyres.ts, spikes.ts and
 * tyre-blood.ts, so a change there may need new bounds here.
 */
import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { addMind, live } from '../../body/mind/trial';
import { watchPaint } from '../../fx/blood/trial';
import { BR } from '../../fx/paint/brushes';
import type { WheelType } from '../specs/wheel-types';
import { addCar, driven, roadHub, roll } from '../trial';
import { tyreBlood } from './tyre-blood';
import { tyreWear } from './tyres';

/** A sedan at 20 m/s. */
function fast(wheels: WheelType = 'stock') {
  const car = driven(roadHub([]), 'sedan');
  car.setWheels(wheels);
  car.setVel(0, 20);
  return { car, bang: vi.spyOn(car.game.audio, 'impact') };
}

// `turns` is the side of the car the tyre is on: even tyres are at +X, odd ones at -X.
test.each([
  { tyre: 0, turns: 1 },
  { tyre: 1, turns: -1 },
  { tyre: 2, turns: 1 },
  { tyre: 3, turns: -1 },
])('worn-out tyre $tyre bursts once, and jerks the car to its side', ({ tyre, turns }) => {
  const { car, bang } = fast();
  // Wear under 0.35 gives no chance of an early burst, so the next check doesn't hang on luck.
  tyreWear(car, tyre, 0.3);
  expect(car.dmg.w[tyre].flat).toBe(0);
  tyreWear(car, tyre, 0.7);
  tyreWear(car, tyre, 0.7);
  expect(car.dmg.w[tyre].flat).toBe(1);
  expect(bang).toHaveBeenCalledTimes(1);
  // At 20 m/s the jerk's factor is 20 / 16 = 1.25: a front tyre adds 0.35 * 1.25 = 0.44 of spin, a
  // rear one 0.81. Roll is capped at 0.6, the other way.
  expect(turns * car.spinV).toBeGreaterThan(0.3);
  expect(turns * car.rollV).toBeLessThan(-0.3);
});

test('a run-flat tyre bangs too, but bears the car on its way', () => {
  const { car, bang } = fast('runflat');
  // Only the first call makes it flatter, from 0 to 0.3; the others return before the sound. A
  // run-flat tyre also returns before the jerk, so the spin stays near 0.
  for (let n = 0; n < 3; n++) car._blowout(0);
  expect(car.dmg.w[0].flat).toBe(0.3);
  expect(bang).toHaveBeenCalledTimes(1);
  expect(car.spinV).toBeCloseTo(0);
});

test('a bare rim throws sparks back along the road while it is fast', () => {
  const { car } = fast();
  const sparks = vi.spyOn(car.game.fire.flames, 'spawn');
  roll(car.game, 0.2);
  expect(sparks).not.toHaveBeenCalled();
  // Set by hand rather than by a burst, so that no jerk turns the car.
  car.dmg.w[3].flat = 1;
  roll(car.game, 0.5);
  expect(sparks).toHaveBeenCalled();
  const [x, y, z, , , vz] = sparks.mock.calls[0];
  const at = new Vector3(x, y, z).applyMatrix4(car.inv);
  expect(at.x).toBeLessThan(-0.7);
  // Sparks get -0.35 of the car's velocity, about -7 m/s here, and the random 1.25 either way
  // can't turn that round.
  expect(vz).toBeLessThan(0);
});

test.each<{ what: string; wheels: WheelType; x: number; v: number; cuts: boolean }>([
  { what: 'who stands beside them', wheels: 'spike', x: 1.2, v: 6, cuts: true },
  { what: 'nobody half a metre off', wheels: 'spike', x: 1.7, v: 6, cuts: false },
  { what: 'nobody while they hardly turn', wheels: 'spike', x: 1.2, v: 0.5, cuts: false },
  { what: 'nobody without spikes', wheels: 'stock', x: 1.2, v: 6, cuts: false },
])('$wheels wheels slash $what', ({ wheels, x, v, cuts }) => {
  const game = roadHub([]);
  const { h } = addMind(game, { x, heading: -Math.PI / 2 });
  const blade = vi.spyOn(h, 'applyBlade');
  const car = addCar(game, 'sedan', 0, -1.7);
  car.setWheels(wheels);
  car.setVel(0, v);
  live(game, 0.4);
  expect(blade.mock.calls.length > 0).toBe(cuts);
  // The lower half of a wheel that rolls ahead moves back
  for (const [[{ o }], { dir }] of blade.mock.calls) if (o.y < 0.25) expect(dir.z).toBeLessThan(0);
});

test('a bloody tyre prints a track that fades out within 9 m, and none where it did not roll', () => {
  const game = roadHub([]);
  Object.assign(game.world, { half: 500 });
  const car = driven(game, 'sedan');
  const painted = watchPaint(game.blood);
  const prints = () => painted.filter(({ type }) => type === BR.SMEAR);
  const drive = (seconds: number) => roll(game, seconds, () => car.update(1 / 120));
  const soak = () => {
    // Each call adds 0.5 of wetness, so two soak the tyre fully, whatever was left on it.
    for (let n = 0; n < 2; n++) tyreBlood(car, 1, 0, 0, 0, 1);
  };
  soak();
  car.setVel(0, 8);
  drive(2);
  const track = prints();
  const last = track[track.length - 1];
  expect(track[0].amount).toBeGreaterThan(0.35);
  // The first print has 0.05 + 0.35 * 1 = 0.4. Printing stops below a wetness of 0.03, where the
  // amount is about 0.06, after 2.5 * ln(1 / 0.03) = 8.8 m.
  expect(last.amount).toBeLessThan(0.07);
  expect(last.p.z - track[0].p.z).toBeGreaterThan(6);
  expect(last.p.z - track[0].p.z).toBeLessThan(9);
  expect(track.every(({ p }) => Math.abs(p.x + 0.78) < 0.05)).toBe(true);
  // Each goes on where the one before ended
  for (let n = 1; n < track.length; n++) {
    expect(track[n].params[0]).toBeGreaterThan(track[n - 1].params[0]);
    // `long` is half a print's length, so centres closer than the sum of both mean that the prints
    // overlap.
    expect(track[n].p.distanceTo(track[n - 1].p)).toBeLessThan(track[n].long + track[n - 1].long);
  }

  soak();
  drive(0.1);
  const before = prints().length;
  // More than the 2 m that one print may span, so the tyre only takes up its new place. The 0.02 s
  // after it is too short for the 0.3 m that a fresh print needs.
  car.pos.z += 5;
  drive(0.02);
  expect(prints()).toHaveLength(before);
  // Off the ground the tyre prints nothing, though 0.2 s at this speed would be far enough for
  // several prints.
  car.pos.y = 1;
  drive(0.2);
  expect(prints()).toHaveLength(before);
});
