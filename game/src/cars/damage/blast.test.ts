/*
 * Sets off a charge beside a car and checks how hard it is pushed, dented and tipped. blowUp
 * builds a new road and car for each case, reads push and dent at once, then lets the car roll on
 * while it tracks the worst tilt. The blast draws random numbers, so bounds can be checked but not
 * exact values.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import type { TrialBox } from '../../body/ragdoll/trial';
import { overpressure } from '../../weapons/blast/overpressure';
import type { CarKind } from '../specs/spec';
import { addCar, roadHub, roll } from '../trial';

const WALL: TrialBox = [1.3, 1, 0, 0.1, 2, 12];
const C4 = 0.75; // kg of TNT
const GRENADE = 0.25;

/** A charge beside the car's left side, on the road. */
function blowUp(kind: CarKind, tnt: number, away: number, boxes: TrialBox[] = []) {
  const game = roadHub(boxes);
  game.explode = () => {}; // its tank may burst later
  const car = addCar(game, kind);
  car.blast(new Vector3(car.spec.wid / 2 + away, 0.1, 0), (r) => overpressure(r, Math.cbrt(tnt)));
  const push = Math.hypot(car.speed, car.slide.length());
  const { P, rest } = car.deform;
  // The largest change of a single coordinate, not the distance a point has moved.
  const dent = P.reduce((most, v, i) => Math.max(most, Math.abs(v - rest[i])), 0);
  let least = 1;
  roll(car.game, 4, () => {
    // The y of the car's up axis is 1 upright, 0 on its side and negative towards its roof; 0.9 is
    // a tilt of about 26 degrees.
    least = Math.min(least, new Vector3(0, 1, 0).transformDirection(car.mat).y);
  });
  return { push, dent, least };
}

test('C4 at its side dents a sedan and rolls it over; a bus only rocks', () => {
  const { dent, least } = blowUp('sedan', C4, 0.5);
  expect(least).toBeLessThan(0);
  expect(dent).toBeGreaterThan(0.1);
  expect(blowUp('bus', C4, 0.5).least).toBeGreaterThan(0.9);
});

test('a hand grenade hardly moves a bus, however near', () => {
  expect(blowUp('bus', GRENADE, 0.3).push).toBeLessThan(2);
});

test('a wall shields a car', () => {
  const open = blowUp('sedan', GRENADE, 1.5);
  const behind = blowUp('sedan', GRENADE, 1.5, [WALL]);
  expect(open.push).toBeGreaterThan(0.3);
  expect(behind.push).toBeLessThan(0.25 * open.push);
});
