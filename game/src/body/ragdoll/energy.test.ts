/*
 * Sets x, px and xs of a limp body by hand, fresh for each test, and calls single stages of the
 * energy removal directly. No step runs here, so _h and _ih are filled in beforehand: the stages
 * turn displacements into speeds with them.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { P } from '../skeleton/particles';
import type { Ragdoll } from './ragdoll';
import { seeded } from './random-pose';
import { H, limpBody, trialWorld } from './trial';

const world = trialWorld();
let body: Ragdoll;
beforeEach(() => {
  body = limpBody(world, { height: 1 });
  body._h = H;
  body._ih = 1 / H;
});
const vy = (i: number) => (body.x[i * 3 + 1] - body.px[i * 3 + 1]) / H;

describe('a correction of 5 cm in one step', () => {
  test.each([
    { what: 'keeps 1.8 m/s', moved: 0.05, left: 0.015 },
    { what: 'stops a slower particle, never turns it round', moved: 0.02, left: 0 },
    { what: 'leaves motion against it alone', moved: -0.01, left: -0.01 },
  ])('$what', ({ moved, left }) => {
    const o = P.HEAD * 3 + 1;
    body.xs.set(body.x);
    // The cap of 1.8 * H is 0.015 m, so up to 0.035 m goes into px: 0.05 keeps 0.015, 0.02 is used
    // up and ends at 0.
    body.xs[o] = body.x[o] - 0.05;
    body.px[o] = body.x[o] - moved;
    body._capCorrection(H);
    expect(body.x[o] - body.px[o]).toBeCloseTo(left, 5);
  });
});

describe('taking energy out', () => {
  const random = seeded(4);
  beforeEach(() => {
    // The noise is inner motion; the 0.02 m taken off along x makes the common drift that must
    // survive.
    for (let o = 0; o < body.px.length; o++) body.px[o] += (random() - 0.5) * 0.02 - (o % 3 === 0 ? 0.02 : 0);
    body._syncAttached();
  });
  const mean = () => [...body._vcmP.subarray(0, 3)];

  test('takes it from inner motion first', () => {
    const inner = body._internalKE();
    const drift = mean();
    body._shed(inner / 2);
    body._syncAttached();
    expect(body._internalKE() / inner).toBeCloseTo(0.5, 1);
    mean().forEach((v, k) => {
      expect(v).toBeCloseTo(drift[k], 3);
    });
  });

  test('and then from the whole', () => {
    body._shed(1e6);
    for (let i = 0; i < 24; i++) expect(vy(i)).toBeCloseTo(0, 5);
  });
});

test('a whipping part is cut to a fraction, a fast body is not', () => {
  for (let o = 1; o < body.px.length; o += 3) body.px[o] += 13 * H;
  body._adaptiveDamp();
  expect(vy(P.HAND_L)).toBeCloseTo(-13, 1);
  // The hand now goes 15 m/s against the rest, and 5 % of that is 0.75.
  body.px[P.HAND_L * 3 + 1] -= 15 * H;
  body._adaptiveDamp();
  expect(vy(P.HAND_L)).toBeCloseTo(-13 + 0.75, 0);
});
