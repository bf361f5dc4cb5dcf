/*
 * Poses a limp body beyond its joint limits, applies a single correction and compares the result
 * with a copy of the positions taken before. Live cases bend `body.x` and expect small, capped
 * steps that add no speed; target cases bend `body.T` and expect the whole excess back at once.
 * Each test starts from a body made for it, because the corrections write to the positions and to
 * the limits' timers.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { add, cross, dot, normalize, scale, sub, type Vec3 } from '../shape/vectors';
import { P } from '../skeleton/particles';
import { anatomy, armTwist, ballLimits, counterTwist, ligament } from './anatomy-limits';
import { D2R, HARD } from './constants';
import { pairFrame, rotPts } from './geometry';
import type { Ragdoll } from './ragdoll';
import { bendAtRandom, seeded, turn } from './random-pose';
import { STEP_MAX } from './switches';
import { H, limpBody, trialWorld } from './trial';

const world = trialWorld();
let body: Ragdoll;
beforeEach(() => {
  body = limpBody(world);
  // The limits are called here without a whole simulation step, so the step length that `strain`
  // adds to its timers is set by hand.
  body._h = H;
});

const at = (x: Float32Array, i: number): Vec3 => [x[i * 3], x[i * 3 + 1], x[i * 3 + 2]];
const length = (v: Vec3) => Math.hypot(...v);

/** By how much a correction turned b as seen from a, rad. */
function turnedBy(before: Float32Array, a: number, b: number): number {
  const was = normalize(sub(at(before, b), at(before, a)));
  const is = normalize(sub(at(body.x, b), at(body.x, a)));
  // Unsigned, 0 to pi; atan2 stays exact for the tiny angles of one step, where an arc cosine
  // would not.
  return Math.atan2(length(cross(was, is)), dot(was, is));
}

const UPPER = [
  ...[P.CHEST, P.NECK, P.HEAD, P.FACE, P.SHO_L, P.SHO_R],
  ...[P.ELB_L, P.WRI_L, P.HAND_L, P.ELB_R, P.WRI_R, P.HAND_R],
];

/** Bends the back forwards by `angle` degrees. */
function fold(angle: number): void {
  for (const p of UPPER) turn(body.x, p, P.SPINE, 1, 0, 0, angle * D2R);
  // Speed is the difference between `x` and `px`; with both equal the folded body is at rest.
  body.px.set(body.x);
}

/** A direction in the chest's frame, in the world. */
function fromChest(x: Float32Array, [a, b, c]: number[]): Vec3 {
  const F = new Float64Array(9);
  pairFrame(x, P.SHO_L * 3, P.SHO_R * 3, P.NECK * 3, P.SPINE * 3, F);
  // F holds three axes in rows of three, so this undoes the dot products with which `measureArm`
  // goes into the chest's frame.
  const along = (k: number) => a * F[k] + b * F[3 + k] + c * F[6 + k];
  return [along(0), along(1), along(2)];
}

/** Raises the left arm forwards and outwards, the elbow bent squarely, the upper arm turned outwards by `rot`. */
function raiseArm(x: Float32Array, rot: number): Vec3 {
  const { N, rN } = body.prep.armRest[0];
  const upper = fromChest(x, N);
  const fore = fromChest(x, rN);
  x.set(add(at(x, P.SHO_L), scale(upper, 0.3)), P.ELB_L * 3);
  x.set(add(at(x, P.ELB_L), scale(fore, 0.25)), P.WRI_L * 3);
  x.set(add(at(x, P.ELB_L), scale(fore, 0.4)), P.HAND_L * 3);
  // The turn about the upper arm's own axis leaves the elbow's angle alone. `measureArm` counts
  // outwards as positive, against the sense of this turn, hence the minus.
  rotPts(x, null, P.WRI_L, P.HAND_L, ...at(x, P.ELB_L), ...upper, -rot * D2R);
  return upper;
}

describe('a live body', () => {
  test('folded over comes back by the most a step allows, half of it on each side of the waist', () => {
    fold(100);
    // Without this flag `anatomy` skips the ball limits of a live body.
    body._violent = true;
    const before = body.x.slice();
    anatomy(body, body.x, 0.3, false);
    expect(at(body.x, P.SPINE)).toEqual(at(before, P.SPINE));
    // The excess is large enough for the cap to decide, and child and parent take opposite shares
    // of the capped turn.
    expect(turnedBy(before, P.SPINE, P.NECK)).toBeCloseTo(STEP_MAX / 2, 4);
    expect(turnedBy(before, P.SPINE, P.PELVIS)).toBeCloseTo(STEP_MAX / 2, 4);
    expect(Math.max(...body.x.map((v, o) => Math.abs(v - body.px[o])))).toBeLessThan(1e-6); // no speed
  });

  test('that sinks slowly over a wall stays folded', () => {
    fold(100);
    const before = body.x.slice();
    anatomy(body, body.x, 0.3, false);
    expect(body.x).toEqual(before);
  });

  test('turns against an arm that turns back, so that the whole gains no spin', () => {
    const axis = raiseArm(body.x, 105);
    body.px.set(body.x);
    const before = body.x.slice();
    armTwist(body, body.x, 0.3, false, 0);
    const elbow = at(before, P.ELB_L);
    const spin = (some: (p: number) => boolean) =>
      before.reduce((sum, _, o) => {
        // Visits each particle once, at its first coordinate, and leaves out attached ones, which
        // `turnRest` doesn't move.
        if (o % 3 || !some(o / 3) || body.attached[o / 3]) return sum;
        const push = scale(sub(at(body.x, o / 3), at(before, o / 3)), body.def.MASS[o / 3]);
        return sum + dot(cross(sub(at(before, o / 3), elbow), push), axis);
      }, 0);
    const forearm = (p: number) => p === P.WRI_L || p === P.HAND_L;
    // Rules out that the sign test below compares two turns of almost nothing.
    expect(Math.abs(spin(forearm))).toBeGreaterThan(1e-3);
    expect(spin(forearm) * spin((p) => !forearm(p))).toBeLessThan(0);
  });

  test('held by the hand turns its elbow instead', () => {
    raiseArm(body.x, 105);
    const before = body.x.slice();
    // A held wrist sends `turnArm` to its other branch, where the elbow swings about the line from
    // shoulder to wrist.
    body.grabI = P.WRI_L;
    for (let n = 0; n < 50; n++) armTwist(body, body.x, 0.3, false, 0);
    const moved = [...before.keys()].filter((o) => before[o] !== body.x[o]);
    expect(new Set(moved.map((o) => Math.floor(o / 3)))).toEqual(new Set([P.ELB_L]));
    const after = body.x.slice();
    // Used as a gauge: a target correction takes back all that is left beyond the range, so a tiny
    // turn means the arm had arrived.
    armTwist(body, body.x, 1, true, 0);
    expect(turnedBy(after, P.ELB_L, P.WRI_L) / D2R).toBeLessThan(0.5);
  });
});

// The poses are functions because the table is built before `beforeEach` has made a body.
test.each([
  { what: 'upper arm turned out', pose: () => raiseArm(body.T, 105), pivot: P.ELB_L, end: P.WRI_L, back: 20 },
  { what: 'upper arm turned in', pose: () => raiseArm(body.T, -105), pivot: P.ELB_L, end: P.WRI_L, back: 10 },
  {
    what: 'upper arm inside its range',
    // 105 degrees come back by 20, so the outward end lies at 85 and 84 is just inside.
    pose: () => raiseArm(body.T, 84),
    pivot: P.ELB_L,
    end: P.WRI_L,
    back: 0,
  },
  {
    what: 'neck bent back',
    pose: () => turn(body.T, P.HEAD, P.NECK, -1, 0, 0, 95 * D2R),
    pivot: P.NECK,
    end: P.HEAD,
    back: 20,
  },
])('targets: $what comes back by $back degrees at once', ({ pose, pivot, end, back }) => {
  if (end === P.HEAD) turn(body.T, P.FACE, P.NECK, -1, 0, 0, 95 * D2R);
  pose();
  const before = body.T.slice();
  anatomy(body, body.T, 1, true);
  // `turnedBy` reads `body.x`, so the corrected targets are copied there.
  body.x.set(body.T);
  expect(turnedBy(before, pivot, end) / D2R).toBeCloseTo(back, 1);
  if (back === 0) expect(body.T).toEqual(before);
});

test('targets of any pose lie inside the ranges of spine and neck after a few passes, sound ones stay', () => {
  const random = seeded(3);
  let sound = 0;
  for (let n = 0; n < 500; n++) {
    bendAtRandom(body, random, n % 2 ? 0.6 : 2);
    const before = body.x.slice();
    // Each pass corrects spine and neck once, one after the other; a fourth that moves next to
    // nothing shows that three were enough.
    for (let pass = 0; pass < 3; pass++) ballLimits(body, body.x, 1, true, HARD);
    const after = body.x.slice();
    ballLimits(body, body.x, 1, true, HARD);
    expect(Math.max(...after.map((v, o) => Math.abs(v - body.x[o])))).toBeLessThan(1e-4);
    if (before.every((v, o) => v === after[o])) sound++;
  }
  // Guards the test itself: among the 500 poses both untouched and corrected ones must be common.
  expect(sound).toBeGreaterThan(100);
  expect(sound).toBeLessThan(400);
});

test('the counter-turn of a limb cancels its spin', () => {
  const mask = body.prep.twistMask[0];
  const hip = at(body.x, P.HIP_L);
  const before = body.x.slice();
  const e = 0.01;
  // Moves only the rest of the body; the limb's own turn by e is merely reckoned below. The axis
  // is vertical, so x and z alone give the distance from it.
  counterTwist(body, mask, ...hip, 0, -1, 0, e);
  let spin = 0;
  for (let p = 0; p < body.def.NP; p++) {
    const [x, , z] = sub(at(before, p), hip);
    if (mask[p]) spin += body.def.MASS[p] * (x * x + z * z) * e;
  }
  const angle = turnedBy(before, P.HIP_L, P.HIP_R);
  let rest = 0;
  for (let p = 0; p < body.def.NP; p++) {
    const [x, , z] = sub(at(before, p), hip);
    // The rest turns by e * limb / rest: with inertias of 0.2 and 2, 0.01 rad for the limb makes
    // 0.001 for the rest, and both products are 0.002.
    if (!mask[p]) rest += body.def.MASS[p] * (x * x + z * z) * angle;
  }
  expect(rest).toBeCloseTo(spin, 6);
});

describe('a ligament', () => {
  const stepsToYield = (excess: number, particle: number) => {
    body._prevC[P.WRI_L] = 2;
    for (let step = 1; step < 100; step++) {
      if (ligament(body, 0, excess * D2R, false, P.ELB_L, particle, -1, -1)) return step;
    }
    return 0;
  };

  test.each([
    { what: '10 degrees beyond, pressed', excess: 10, particle: P.WRI_L, steps: 31 },
    { what: '4 degrees beyond, pressed', excess: 4, particle: P.WRI_L, steps: 0 },
    { what: '10 degrees beyond, in the air', excess: 10, particle: P.HAND_L, steps: 0 },
  ])('$what, yields after $steps steps (0: never)', ({ excess, particle, steps }) => {
    // Thirty steps make a quarter second, which doesn't exceed patience plus `ROUNDING`, so the
    // 31st yields. 4 degrees are 0.07 rad, below the 0.105 from which time counts. The hand case
    // touches no pressed particle, which resets the timer.
    expect(stepsToYield(excess, particle)).toBe(steps);
  });

  test('yields on until the limb is nearly back or free; targets never yield', () => {
    stepsToYield(10, P.WRI_L);
    const yields = (excess: number, tgt = false) =>
      ligament(body, 0, excess * D2R, tgt, P.WRI_L, P.ELB_L, -1, -1);
    // Once yielding, 4 degrees keep it so, and the call for targets returns before it touches that
    // state. 1.9 degrees are 0.033 rad, under the 0.035 that resets it, after which 4 degrees are
    // too few to start again.
    expect([yields(4), yields(10, true), yields(4), yields(1.9), yields(4)]).toEqual([
      true,
      false,
      true,
      false,
      false,
    ]);
  });
});
