/*
 * Holds the two-bone solver to whole bones and a forward knee even where its geometry degenerates,
 * and the rolling foot to its pivot at toe or heel.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { footAnkle, ik, LIMB_LEN } from './limb-ik';

const { thigh, shin } = LIMB_LEN;
const hip = new Vector3(0.1, 0.9, 0);
const forward = new Vector3(0, 0, 1);

// Out of reach, the leg stops 0.1 mm short of straight. At its own root there is no direction to
// take, so it points down, 1 mm longer than the difference of its bones.
test.each([
  { what: 'within reach', target: [0.2, 0.2, 0.3], end: [0.2, 0.2, 0.3] },
  { what: 'out of reach', target: [0.1, -9.1, 0], end: [0.1, 0.9 - (thigh + shin - 0.0001), 0] },
  { what: 'at its own root', target: [0.1, 0.9, 0], end: [0.1, 0.9 - (thigh - shin + 0.001), 0] },
])('a leg to a target $what keeps its bones whole', ({ target, end }) => {
  const knee = new Vector3();
  const ankle = new Vector3(...target);
  // The ankle is target and result at once, which works because `ik` reads the target before it
  // writes.
  ik(hip, ankle, thigh, shin, forward, knee, ankle);
  expect(ankle.distanceTo(new Vector3(...end))).toBeCloseTo(0, 5);
  expect(knee.distanceTo(hip)).toBeCloseTo(thigh, 5);
  expect(knee.distanceTo(ankle)).toBeCloseTo(shin, 5);
  expect(knee.z).toBeGreaterThanOrEqual(ankle.z / 2); // bends forward
});

test('a pole along the limb still gives a bend', () => {
  const knee = new Vector3();
  // This pole has no part across the vertical leg, so the bulge falls back to +Z.
  ik(hip, new Vector3(0.1, 0.3, 0), thigh, shin, new Vector3(0, 1, 0), knee, new Vector3());
  expect(knee.z).toBeGreaterThan(0.1);
});

test('a foot rolls about what touches the ground', () => {
  const ankle = new Vector3();
  const pos = new Vector3(1, 0.5, 2);
  footAnkle(pos, Math.PI / 2, 0, false, ankle);
  expect(ankle.toArray()).toEqual([1, expect.closeTo(0.585), 2]);
  footAnkle(pos, Math.PI / 2, 0.7, true, ankle); // heel up: the ankle rises and goes forward, toward +X
  expect(ankle.y).toBeGreaterThan(0.66);
  expect(ankle.x).toBeGreaterThan(1.05);
  footAnkle(pos, Math.PI / 2, -0.26, false, ankle); // toes up
  expect(ankle.x).toBeLessThan(1);
});
