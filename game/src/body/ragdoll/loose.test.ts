/*
 * Lets a limp body settle, turns one arm up about its shoulder, then checks that the hand comes
 * down and that the body still falls asleep afterwards.
 */
import { expect, test } from 'vitest';
import { P } from '../skeleton/particles';
import { turn } from './random-pose';
import { limpBody, run, trialWorld } from './trial';

test.each([0.4, 0.8, 1.2])('an arm raised by %f rad falls before the body at rest goes to sleep', (angle) => {
  const body = limpBody(trialWorld(), { height: 0.05, tilt: -Math.PI / 2 });
  const hand = () => body.x[P.WRI_L * 3 + 1];
  run([body], 0.7);
  for (const p of [P.ELB_L, P.WRI_L, P.HAND_L]) turn(body.x, p, P.SHO_L, 1, 0, 0, -angle);
  body.px.set(body.x);
  // Without this check, an arm that was never raised would pass the one below 0.1 m.
  expect(hand()).toBeGreaterThan(0.2); // m
  run([body], 1);
  expect(hand()).toBeLessThan(0.1);
  run([body], 3, () => body.sleeping);
  expect(body.sleeping).toBe(true);
});
