/*
 * Places particles of a ragdoll by hand, runs single contact or friction passes and reads back
 * positions, contact states and impacts. A fresh limp body high above the floor serves each test,
 * while the world is shared. Expected numbers follow from the depth, speed or load that a test
 * sets. Only the test of the standing body runs whole steps.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { S } from '../../core/settings';
import { P } from '../skeleton/particles';
import type { Ragdoll } from './ragdoll';
import { setSwitches } from './switches';
import { H, limpBody, run, standingBody, trialWorld } from './trial';

/** A body far above a floor with one wall from z = 0 to 0.25, one particle of which a test moves. */
const world = trialWorld([
  [0, 5, 0.125, 4, 10, 0.25],
  [0, 20, 0, 0.3, 1, 0.3],
]);
const { HEAD } = P;
let body: Ragdoll;
beforeEach(() => {
  body = limpBody(world, { height: 30 });
});
afterEach(() => {
  // The switches outlive a test: left on, softened contacts would change the depths expected
  // later.
  S.body.newOpt = false;
  setSwitches();
});

/** Puts the head at a point, coming from another, and lets it meet the world. */
function meet(to: number[], from = to): void {
  body.x.set(to, HEAD * 3);
  body.px.set(from, HEAD * 3);
  // A centre inside a box leaves by the side it came from, read from `_safe` or `px` depending on
  // the solver, so both are set.
  body._safe.set(from, HEAD * 3);
  // Must follow the move: it gathers the boxes and low particles that the collision pass relies
  // on.
  body._broadphase();
  body._collide(true);
}
const z = () => body.x[HEAD * 3 + 2];
const RADIUS = 0.095;

describe('a sphere', () => {
  test('near a surface touches it, in it is pushed out', () => {
    meet([0, 1, -RADIUS - 0.015]);
    expect([body.contact[HEAD], body.sphereHit[HEAD]]).toEqual([1, 0]);
    meet([0, 1, -RADIUS + 0.03]);
    expect([body.contact[HEAD], body.sphereHit[HEAD]]).toEqual([2, 1]);
    expect(z()).toBeCloseTo(-RADIUS, 5);
    expect(body.wPush[HEAD]).toBeCloseTo(0.03, 5);
  });

  test('that crossed most of a wall in one step goes back to where it came from', () => {
    // The far face is only 0.05 m away and the near one 0.2 m, so the nearest face would let the
    // head through.
    meet([0, 1, 0.2], [0, 1, -0.2]);
    expect(z()).toBeCloseTo(-RADIUS, 5);
    meet([0, 1, 0.2], [0, 1, 0.1]); // was inside already: nearest face
    expect(z()).toBeCloseTo(0.25 + RADIUS, 5);
  });

  test('deep in a wall is let out in several steps with the refinements on', () => {
    S.body.newOpt = true;
    setSwitches();
    // Depth beyond 0.01 m counts 0.35: 0.01 + 0.35 * 0.02 = 0.017 m of the 0.03 m is undone.
    meet([0, 1, -RADIUS + 0.03]);
    expect(z()).toBeCloseTo(-RADIUS + 0.03 - 0.017, 5);
  });
});

describe('an impact', () => {
  /** The head flies at `speed` into the wall, the body at `along`. */
  const strike = (speed: number, along: number) => {
    for (let o = 2; o < body.x.length; o += 3) body.px[o] = body.x[o] - along * H;
    meet([0, 1, -RADIUS + 0.01], [0, 1, -RADIUS + 0.01 - speed * H]);
    return body.wallImpact;
  };

  test('of a flailing limb counts by what its body brings', () => {
    // A head of 5 kg, 8 m/s faster than a body of 86.8 kg, raises the mean speed to 2.46 m/s; the
    // cap is then about 5.94, not 10.
    expect(strike(10, 2)).toBeCloseTo(1.6 * (2 + (8 * 5) / 86.8) + 2, 1);
    expect([body.wallPart, body.wallFloor]).toEqual([HEAD, false]);
    expect(strike(4, 4)).toBeGreaterThan(5); // weaker than the last: not taken over
  });

  test('on a floor counts only for a body that is held or flung', () => {
    const drop = () => meet([3, 0.05, 3], [3, 0.05 + 6 * H, 3]);
    drop();
    expect(body.wallImpact).toBeCloseTo(0);
    body.tumbleHit = true;
    // The whole body must fall too, or the cap by mean speed would cut the head's 6 m/s.
    for (let o = 1; o < body.x.length; o += 3) body.px[o] = body.x[o] + 6 * H;
    drop();
    expect(body.wallImpact).toBeCloseTo(6, 1);
    expect(body.wallFloor).toBe(true);
  });
});

test('a bone over an edge is held by its middle, though its ends are clear', () => {
  const [a, b] = [P.KNEE_L * 3, P.ANK_L * 3];
  body.x.set([-0.21, 20.52, 0], a);
  body.x.set([0.21, 20.52, 0], b);
  body.px.set(body.x);
  body._broadphase();
  body._collideSegs();
  expect(body.x[a + 1]).toBeGreaterThan(20.53);
  // Touched at its middle, the bone has t = 0.5 and a share of 2, so each end takes the full push
  // and it stays level.
  expect(body.x[a + 1]).toBeCloseTo(body.x[b + 1], 4);
  expect([body.contact[P.KNEE_L], body.sphereHit[P.KNEE_L]]).toEqual([2, 0]);
});

test('who stands still feels a box that comes back beside him', () => {
  const beside = trialWorld([
    [0.74, 0.7, 0, 1, 0.3, 1], // 1.5 cm into the left hand
    [0, 0.7, 0.9, 1, 0.3, 1],
  ]);
  const box = beside.boxes.slice(0, 6);
  const person = standingBody(beside);
  const touches = () => {
    run([person], 1);
    return person.contact[P.HAND_L] > 0;
  };
  beside.hideBox(0);
  expect(touches()).toBe(false);
  // Only the coordinates are written back; the body must notice within the next step.
  beside.boxes.set(box);
  expect(touches()).toBe(true);
});

describe('friction', () => {
  /** Speed left of `speed` along the floor, for a head pressed in by `load` m. */
  function slide(speed: number, load: number, k: number, piece = 0): number {
    const o = HEAD * 3;
    body.k[HEAD] = k;
    body.detached[HEAD] = piece;
    body.contact[HEAD] = 2;
    body.contactN.set([0, 1, 0], o);
    body.wPush[HEAD] = load;
    body.px[o] = body.x[o] - speed * H;
    body._friction(H, false, true);
    return (body.x[o] - body.px[o]) / H;
  }
  // One step lasts 1/120 s, so a load of 0.00068 m is about what gravity adds in a step.
  test.each([
    { what: 'a limp part creeping under its weight stops', speed: 0.05, load: 0.00068, k: 0, left: 0 },
    {
      what: 'a limp part pushed hard slides on',
      speed: 1,
      load: 0.00068,
      k: 0,
      left: 1 - 0.55 * 0.00068 * 120,
    },
    { what: 'a foot with muscles loses its share', speed: 1, load: 0.01, k: 1, left: 0.28 },
    { what: 'and sticks when it is slow', speed: 0.03, load: 0, k: 1, left: 0 },
    {
      what: 'a cut-off part slides by its weight',
      speed: 1,
      load: 0.5,
      k: 0,
      piece: 9,
      left: 1 - 0.85 * 9.81 * H,
    },
  ])('$what', ({ speed, load, k, piece, left }) => {
    expect(slide(speed, load, k, piece)).toBeCloseTo(left, 2);
  });
});
