/*
 * Drives at 20 m/s with the emergency brake switched on among 1100 boxes, more than the 1024 that
 * prediction.ts takes from one query.
 */
import { expect, test } from 'vitest';
import type { TrialBox } from '../../body/ragdoll/trial';
import { driven, roadHub } from '../trial';

/** Behind the car: more boxes than a single question finds. */
const posts = Array.from({ length: 1100 }, (_, i): TrialBox => {
  return [(i % 40) - 20, 0.5, -8 - Math.floor(i / 40), 0.2, 1, 0.2];
});

test.each([
  { x: 0, brakes: true },
  { x: 9, brakes: false },
])('in a maze it brakes for the wall ahead, not for one beside its way: $x m', ({ x, brakes }) => {
  const car = driven(roadHub([...posts, [x, 1, 20, 8, 2, 0.4]]), 'ev');
  car.speed = 20;
  car.tech?.toggleAeb();
  // Getting back anything but the car's own `ctl` object counts as braking.
  expect(car.tech?.control(1 / 120) !== car.ctl).toBe(brakes);
});
