/*
 * Throws a limp body from 30 m up and checks its centre-of-mass velocity, then that the tumble has
 * brought its head below its pelvis.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { P } from '../skeleton/particles';
import { throwBody } from './throw';
import { limpBody, run, trialWorld } from './trial';

test('a thrown body flies as fast as it was thrown, and turns over', () => {
  const body = limpBody(trialWorld(), { height: 30 });
  const upright = () => body.x[3 * P.HEAD + 1] - body.x[3 * P.PELVIS + 1];
  throwBody(body, { x: 20, y: 9, z: 2 }, { x: 1.5, z: 0 });
  run([body], 0.1);
  const v = body.comVel(new Vector3());
  expect(v.x).toBeCloseTo(20, 0);
  // Gravity takes 9.8 m/s2 x 0.1 s = 0.98; zero digits allow 0.5 m/s either way.
  expect(v.y).toBeCloseTo(9 - 0.98, 0);
  expect(v.z).toBeCloseTo(2, 0);
  expect(upright()).toBeGreaterThan(0);
  run([body], 1.5);
  expect(upright()).toBeLessThan(0);
});
