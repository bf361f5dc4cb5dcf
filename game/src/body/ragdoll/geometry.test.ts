/*
 * Checks the frame, turn and closest-point maths on small inputs whose results can be worked out
 * by hand, without a body or a world. The functions leave their results in shared records such as
 * `_bx` and `_ss`, so a test reads them right after the call. The turn by no angle goes the other
 * way and fills `_turn` itself before calling `turnPts`.
 */
import { describe, expect, test } from 'vitest';
import { P, REST } from '../skeleton/particles';
import {
  _bx,
  _by,
  _bz,
  _ss,
  _turn,
  addSeg,
  basis,
  clampCirc,
  frameOf,
  rotPt,
  segSeg,
  turnPts,
} from './geometry';

const near = (v: ArrayLike<number>, want: number[]) =>
  want.forEach((w, k) => {
    expect(v[k]).toBeCloseTo(w, 6);
  });

test('a basis needs two directions, of any length', () => {
  // Y runs along X here, so nothing is left of it once its X part is removed.
  expect(basis([0, 2, 0], [0, -5, 0])).toBe(false);
  expect(basis([0, 0, 0], [0, 1, 0])).toBe(false);
  for (const size of [1e-3, 1, 40]) {
    expect(basis([3, 0, 0], [7 * size, 2 * size, 0])).toBe(true);
    near([..._bx, ..._by, ..._bz], [1, 0, 0, 0, 1, 0, 0, 0, 1]);
  }
});

test("the head's frame stands upright and looks forward, with X to its left", () => {
  const F = new Float64Array(9);
  expect(frameOf({ p: [P.HEAD, P.NECK], s: [P.FACE, P.HEAD], yz: true }, REST, F)).toBe(true);
  expect(F[0]).toBeCloseTo(1, 3);
  expect(F[4]).toBeGreaterThan(0.9);
  expect(F[8]).toBeGreaterThan(0.9);
  // A copy, as comparing F with itself would prove nothing.
  const kept = F.slice();
  expect(frameOf({ p: [P.HEAD, P.HEAD], s: [P.FACE, P.HEAD] }, REST, F)).toBe(false);
  expect(F).toEqual(kept);
});

describe('an inelastic turn stops motion and never makes any', () => {
  // A quarter turn about Z takes the particle from (r, 0) to (0, r): d = (-r, r), 1 cm long.
  const r = 0.01 / Math.SQRT2;
  test.each([
    { what: 'at rest it stays at rest', before: 0, after: 0 },
    { what: 'moving along it keeps its speed', before: 0.005, after: 0.005 },
    { what: 'moving slowly against it stops', before: -0.004, after: 0 },
    { what: 'moving fast against it is slowed by the correction', before: -0.02, after: -0.01 },
  ])('$what', ({ before, after }) => {
    // The direction of d. px is set back along it, so that x - px starts as `before` times u.
    const u = [-Math.SQRT1_2, Math.SQRT1_2];
    const x = Float32Array.of(r, 0, 0);
    const px = Float32Array.of(r - before * u[0], -before * u[1], 0);
    rotPt(x, px, 0, 0, 0, 0, 0, 0, 1, 0, 1);
    near(x, [0, r, 0]);
    // With -0.004, px gains 0.006 of the 0.01 moved and no motion is left. With -0.02 it gains
    // nothing, so -0.01 remains.
    expect((x[0] - px[0]) * u[0] + (x[1] - px[1]) * u[1]).toBeCloseTo(after, 7);
  });
});

test('a turn by no angle touches nothing', () => {
  const x = Float32Array.of(0.1, 0.2, 0.3);
  const px = Float32Array.of(0.3, 0.1, 0.2);
  Object.assign(_turn, { ox: 1, wx: 1, ang: 0, ty: 1, tw: 0 });
  turnPts(x, px, [0], 1);
  near([...x, ...px], [0.1, 0.2, 0.3, 0.3, 0.1, 0.2]);
});

test.each([
  { what: 'crossing', ends: [-1, 0, 0, 1, 0, 0, 0, -1, 0, 0, 3, 0], s: 0.5, t: 0.25, d: [0, 0, 0] },
  { what: 'parallel', ends: [0, 1, 0, 4, 1, 0, -1, 0, 0, 3, 0, 0], s: 0, t: 0.25, d: [0, 1, 0] },
  { what: 'end to end', ends: [0, 0, 0, 1, 0, 0, 3, 0, 0, 5, 0, 0], s: 1, t: 0, d: [-2, 0, 0] },
  { what: 'past the far end', ends: [0, 1, 0, 2, 1, 0, 5, 5, 0, 1, 2, 0], s: 0.5, t: 1, d: [0, -1, 0] },
])('closest points of $what segments', ({ ends, s, t, d }) => {
  // Past the far end, t comes out as 32 / 25 and is cut to 1, so s must be found again: (-8 + 10)
  // / 4 = 0.5.
  expect(segSeg(ends, 0, 1, 2, 3)).toBe(true);
  near([_ss.s, _ss.t, _ss.dx, _ss.dy, _ss.dz], [s, t, ...d]);
  expect(segSeg([...ends.slice(0, 3), ...ends.slice(0, 3), ...ends.slice(6)], 0, 1, 2, 3)).toBe(false);
});

test('a point of a segment moves by exactly the push', () => {
  for (const s of [0, 0.3, 0.5, 1]) {
    const x = new Float32Array(6);
    addSeg(x, 0, 1, s, 1, -2, 3);
    near(
      [0, 1, 2].map((k) => x[k] * (1 - s) + x[3 + k] * s),
      [1, -2, 3],
    );
  }
});

test.each([
  { a: 0.5, to: 0.5 },
  { a: 1.2, to: 1 },
  { a: 3, to: 1 },
  { a: -2.9, to: -1 },
  { a: Math.PI, to: 1 }, // as far from both
])('the angle $a is clamped to $to around the circle', ({ a, to }) => {
  // 3 is 2 away from 1, but 2.28 from -1 across the half turn.
  expect(clampCirc(a, -1, 1)).toBe(to);
});
