/*
 * Checks the tables that particles.ts fills at load: the left and right twins, the total mass, the
 * mid-shaft points and the lean of the trunk. Points are read from the flat REST array into
 * tuples, and nothing here writes to the tables.
 */
import { expect, test } from 'vitest';
import { LONG_BONES, MASS, NP, P, RADIUS, REST } from './particles';

type V = readonly [number, number, number];
const at = (i: number): V => [REST[3 * i], REST[3 * i + 1], REST[3 * i + 2]];
const minus = (a: V, b: V): V => [a[0] - b[0], a[1] - b[1], a[2] - b[2]];
const middle = (a: V, b: V): V => [(a[0] + b[0]) / 2, (a[1] + b[1]) / 2, (a[2] + b[2]) / 2];

/** From u to v about the body's left axis, degrees: the rest pose is symmetric, so x plays no part. */
const angle = (u: V, v: V) =>
  (Math.atan2(u[1] * v[2] - u[2] * v[1], u[1] * v[1] + u[2] * v[2]) * 180) / Math.PI;

test('the right side mirrors the left, and the body weighs 86.8 kg', () => {
  // Left particles have x above 0: nine main ones and four mid-shafts. With their twins and the
  // six on the midline that makes 32.
  const twins = Array.from({ length: NP }, (_, i) => i).filter((i) => REST[3 * i] > 0);
  expect(twins).toHaveLength(13);
  for (const i of twins) {
    const [x, y, z] = at(i);
    expect([...at(i + 1), RADIUS[i + 1], MASS[i + 1]]).toEqual([-x, y, z, RADIUS[i], MASS[i]]);
  }
  expect(MASS.reduce((sum, m) => sum + m, 0)).toBeCloseTo(86.8, 4);
});

test('mid particles lie in the middle of their bones', () => {
  for (const { prox, mid, dist } of LONG_BONES) {
    middle(at(prox), at(dist)).forEach((value, k) => {
      expect(at(mid)[k]).toBeCloseTo(value, 6);
    });
  }
});

test('the trunk stands at the angles that its guards expect', () => {
  const hips = middle(at(P.HIP_L), at(P.HIP_R));
  const shoulders = middle(at(P.SHO_L), at(P.SHO_R));
  // From the hips, the pelvis lies at -36.3 degrees from y towards z and the spine at -14.9: a
  // turn of 21.4.
  expect(angle(minus(at(P.PELVIS), hips), minus(at(P.SPINE), hips))).toBeCloseTo(21.4, 1);
  expect(angle(minus(at(P.NECK), shoulders), minus(at(P.CHEST), shoulders))).toBeCloseTo(153.9, 1);
  expect(angle(minus(at(P.SPINE), at(P.PELVIS)), minus(at(P.NECK), at(P.SPINE)))).toBeCloseTo(5.2, 1);
});
