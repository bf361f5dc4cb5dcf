/*
 * Bends a trial body or its muscle targets into poses that the guards must undo, then measures the
 * result with angle functions of its own, so that an error in the guards' geometry can't hide
 * itself. Each test starts from a fresh standing body. The trunk tests replace it with a limp one
 * and switch gravity off in the shared settings, which has to be restored afterwards. Some tests
 * call one guard directly to see a single correction, others run whole steps to see where the body
 * settles.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { S } from '../../core/settings';
import { add, cross, dot, normalize, scale, sub, type Vec3 } from '../shape/vectors';
import { P } from '../skeleton/particles';
import type { Ragdoll } from './ragdoll';
import { turn } from './random-pose';
import { H, limpBody, run, standingBody, type TrialBox, trialWorld } from './trial';

const WALL: TrialBox = [0, 1, 0.6, 4, 2, 0.4]; // from z = 0.4
const world = trialWorld([WALL]);
let body: Ragdoll;
beforeEach(() => {
  body = standingBody(world);
});

// ---- angles in degrees, as a doctor would measure them

const at = (x: Float32Array, i: number): Vec3 => [x[i * 3], x[i * 3 + 1], x[i * 3 + 2]];
/**
 * The signed angle from one particle to another around the line through `left` and `right`. Both
 * offsets lose their part along that line first, so a shift sideways doesn't change the result.
 */
function about(x: Float32Array, left: number, right: number, from: number, to: number): number {
  const axis = normalize(sub(at(x, left), at(x, right)));
  const middle = scale(add(at(x, left), at(x, right)), 0.5);
  const flat = (i: number) => {
    const v = sub(at(x, i), middle);
    return sub(v, scale(axis, dot(v, axis)));
  };
  return (Math.atan2(dot(cross(flat(from), flat(to)), axis), dot(flat(from), flat(to))) * 180) / Math.PI;
}
const pelvis = (x: Float32Array) => about(x, P.HIP_L, P.HIP_R, P.PELVIS, P.SPINE);
/**
 * atan2 ends at 180, so a chest turned past half a turn would read as -175 instead of 185.
 */
const chest = (x: Float32Array) => (about(x, P.SHO_L, P.SHO_R, P.NECK, P.CHEST) + 360) % 360;
/**
 * Negative when the back bends backwards, which is why the limits of 30 and 35 degrees appear
 * below as -30 and -35.
 */
function spine(x: Float32Array): number {
  const lower = sub(at(x, P.SPINE), at(x, P.PELVIS));
  const upper = sub(at(x, P.NECK), at(x, P.SPINE));
  const axis = normalize(sub(at(x, P.SHO_L), at(x, P.SHO_R)));
  return (Math.atan2(dot(cross(lower, upper), axis), dot(lower, upper)) * 180) / Math.PI;
}
/** Turns a particle by an angle in degrees about the body's left-right axis through a pivot. */
const tilt = (x: Float32Array, i: number, pivot: number, angle: number) =>
  turn(x, i, pivot, 1, 0, 0, (angle * Math.PI) / 180);

test('a standing body measures as it should', () => {
  expect(pelvis(body.x)).toBeCloseTo(21.4, 1);
  expect(chest(body.x)).toBeCloseTo(153.9, 1);
  expect(spine(body.x)).toBeCloseTo(5.2, 1);
});

describe('muscle targets', () => {
  test('that are no numbers go back to the particle, and the body stands on', () => {
    // Either value makes the sum of all targets not finite, which is what starts the search for
    // faults. Only the faulty numbers are replaced.
    body.T[P.HEAD * 3 + 1] = Number.NaN;
    body.T[P.HAND_L * 3] = Number.POSITIVE_INFINITY;
    body.sanitizeTargets();
    expect(body.T[P.HEAD * 3 + 1]).toBeCloseTo(1.635);
    run([body], 0.5);
    expect(body.nanCount).toBe(0);
  });

  test('leave walls and the floor, unless the part is limp', () => {
    body.k[P.WRI_R] = 0;
    // 5 cm behind the wall's face at z = 0.4. The right wrist has no muscle strength, so its
    // target may stay there.
    for (const i of [P.WRI_L, P.WRI_R]) body.T.set([0.2, 1, 0.45], i * 3);
    body.T[P.TOE_L * 3 + 1] = -0.1;
    body.sanitizeTargets();
    // Targets keep nine tenths of the particle's radius away from a surface: 0.4 - 0.0288 =
    // 0.3712.
    expect(body.T[P.WRI_L * 3 + 2]).toBeCloseTo(0.4 - 0.9 * 0.032);
    expect(body.T[P.WRI_R * 3 + 2]).toBeCloseTo(0.45);
    expect(body.T[P.TOE_L * 3 + 1]).toBeCloseTo(0.9 * 0.035);
  });

  test('ask for no broken back', () => {
    // Six numbers, as the right hip follows the left one. Only the pelvis point may give way, not
    // the hips.
    const hips = body.T.slice(P.HIP_L * 3, P.HIP_L * 3 + 6);
    body.T[P.PELVIS * 3 + 2] += 0.05;
    body.sanitizeTargets();
    expect(pelvis(body.T)).toBeCloseTo(7.5, 1);
    expect(body.T.slice(P.HIP_L * 3, P.HIP_L * 3 + 6)).toEqual(hips);

    body = standingBody(world);
    for (const i of [P.CHEST, P.NECK, P.SHO_L, P.SHO_R]) tilt(body.T, i, P.SPINE, -65);
    expect(spine(body.T)).toBeCloseTo(-59.8, 0);
    body.sanitizeTargets();
    // Targets have no speed to protect, so the whole excess goes in one call, unlike in the body.
    expect(spine(body.T)).toBeCloseTo(-30, 0);
  });
});

describe('the physical trunk', () => {
  beforeEach(() => {
    body = limpBody(world, { height: 2 });
    S.body.gravityK = 0;
    // Vitest runs a function returned from beforeEach after the test. Without it, later tests
    // would have no gravity.
    return () => {
      S.body.gravityK = 1;
    };
  });

  test('walks a folded pelvis back, a little each step', () => {
    body.x[P.PELVIS * 3 + 2] += 0.09;
    // Without this the 9 cm would count as speed, since velocity is the difference between x and
    // px.
    body.px.set(body.x);
    expect(pelvis(body.x)).toBeLessThan(-30);
    const before = at(body.x, P.PELVIS);
    body._pelvisFlip();
    // The guard limits the angle to 0.012 / arm, so the point travels about 1.2 cm however far it
    // is folded.
    expect(Math.hypot(...sub(at(body.x, P.PELVIS), before))).toBeCloseTo(0.012, 3);
    run([body], 0.3);
    expect(pelvis(body.x)).toBeGreaterThan(3);
  });

  // Up to 190 degrees the chest is left alone. Beyond that it is mirrored through the plane of
  // shoulders and neck: 360 - 200 = 160.
  test.each([
    { angle: 185, after: 185 },
    { angle: 200, after: 160 },
  ])('a chest at $angle degrees goes to $after, and keeps its speed', ({ angle, after }) => {
    tilt(body.x, P.CHEST, P.NECK, 0);
    const middle = scale(add(at(body.x, P.SHO_L), at(body.x, P.SHO_R)), 0.5);
    const turnBy = ((angle - chest(body.x)) * Math.PI) / 180;
    const v = sub(at(body.x, P.CHEST), middle);
    const [c, s] = [Math.cos(turnBy), Math.sin(turnBy)];
    body.x.set(add(middle, [v[0], v[1] * c - v[2] * s, v[1] * s + v[2] * c]), P.CHEST * 3);
    body.px.set(body.x);
    // A speed along the shoulder axis, which lies in the mirror plane. The flip shifts x and px
    // alike, so the difference survives.
    body.px[P.CHEST * 3] -= 0.01;
    body._chestFlip();
    expect(chest(body.x)).toBeCloseTo(after, 0);
    expect(body.x[P.CHEST * 3] - body.px[P.CHEST * 3]).toBeCloseTo(0.01, 5);
  });

  test('a landing on the chest does not press it through to the back', () => {
    S.body.gravityK = 1;
    const floor = trialWorld();
    for (let n = 0; n < 6; n++) {
      const falling = limpBody(floor, { height: 4, tilt: Math.PI / 2, roll: (n - 3) * 0.1 });
      run([falling], 3);
      expect(chest(falling.x)).toBeLessThan(181);
      // The flip is a last resort: a landing that needed it again and again would flicker between
      // both poses.
      expect(falling.chestFixN).toBeLessThan(3);
    }
  });

  test('a spine pressed through chest and shoulders comes back', () => {
    const side = () => {
      const [spineAt, chestAt, l, r] = [P.SPINE, P.CHEST, P.SHO_L, P.SHO_R].map((i) => at(body.x, i));
      const normal = normalize(cross(sub(l, r), sub(chestAt, r)));
      return { normal, height: dot(sub(spineAt, r), normal) };
    };
    const { normal, height } = side();
    // Twice the height along the normal puts the spine just as far on the other side of the plane.
    for (let k = 0; k < 3; k++) body.x[3 * P.SPINE + k] -= 2 * height * normal[k];
    body.px.set(body.x);
    expect(side().height).toBeCloseTo(-height);
    run([body], 0.5);
    expect(side().height).toBeCloseTo(height, 1);
  });

  test('a back bent to the side as well is not straightened at a jump when it reaches its limit', () => {
    body.x[P.SPINE * 3] += 0.06; // m, to the left
    const before = at(body.x, P.SPINE);
    // Half a degree at a time, to end barely beyond the limit, where the correction should be
    // tiny.
    while (spine(body.x) > -35.5) {
      for (const i of [P.CHEST, P.NECK, P.SHO_L, P.SHO_R]) tilt(body.x, i, P.SPINE, -0.5);
    }
    body.px.set(body.x);
    body._spineHinge(body.x, (35 * Math.PI) / 180, false);
    expect(spine(body.x)).toBeCloseTo(-35, 1);
    // Taking out the 6 cm bend to the side as well would move the spine by centimetres.
    expect(Math.hypot(...sub(at(body.x, P.SPINE), before))).toBeLessThan(0.003);
  });

  test('an overbent back is pulled straight by at most a centimetre a step', () => {
    // Head and face turn along, or the neck would be wrenched too and disturb the steps that
    // follow.
    for (const i of [P.CHEST, P.NECK, P.SHO_L, P.SHO_R, P.HEAD, P.FACE]) tilt(body.x, i, P.SPINE, -70);
    body.px.set(body.x);
    const before = at(body.x, P.SPINE);
    body._spineHinge(body.x, (35 * Math.PI) / 180, false);
    expect(Math.hypot(...sub(at(body.x, P.SPINE), before))).toBeCloseTo(0.01, 4);
    expect(spine(body.x)).toBeGreaterThan(-65);
    run([body], 20 * H);
    // The limit is 35 degrees. The guard works in small moves, so a few degrees may remain after
    // 20 steps.
    expect(spine(body.x)).toBeGreaterThan(-40);
  });
});
