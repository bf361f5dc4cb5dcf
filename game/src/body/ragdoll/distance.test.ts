/*
 * Tests the stages that hold a body's particles at their distances or damp them, each called
 * directly on a fresh limp body instead of through a whole step. That is why the step length and
 * its inverse are set by hand. Most tests switch off or displace all but the part in question, run
 * one pass, and measure how a distance, a speed or a sum over the body has changed.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { S } from '../../core/settings';
import { P } from '../skeleton/particles';
import type { Ragdoll } from './ragdoll';
import { bendAtRandom, seeded } from './random-pose';
import { H, limpBody, trialWorld } from './trial';

const world = trialWorld();
let body: Ragdoll;
beforeEach(() => {
  body = limpBody(world, { height: 1 });
  body._h = H;
  body._ih = 1 / H;
});
const gap = (a: number, b: number) =>
  Math.hypot(...[0, 1, 2].map((k) => body.x[a * 3 + k] - body.x[b * 3 + k]));
/** Leaves one distance constraint in force. */
function only(a: number, b: number): number {
  // The definition may list the pair in either order. It has to list it, though: for an unknown
  // pair the index is -1 and no constraint would be in force.
  const { C_A, C_B } = body.def;
  const c = C_A.findIndex((p, i) => (p === a && C_B[i] === b) || (p === b && C_B[i] === a));
  body.cActive.fill(0);
  body.cActive[c] = 1;
  return c;
}

describe('a distance constraint', () => {
  test('acts outside its range only, back to the nearer end, without moving the pair', () => {
    const c = only(P.SPINE, P.HIP_L);
    // Puts the hip at `length` from the spine without changing the direction, then returns the
    // distance that one pass leaves.
    const pull = (length: number) => {
      const d = length / gap(P.SPINE, P.HIP_L);
      for (let k = 0; k < 3; k++) {
        const hip = body.x[P.HIP_L * 3 + k];
        body.x[P.HIP_L * 3 + k] = body.x[P.SPINE * 3 + k] + (hip - body.x[P.SPINE * 3 + k]) * d;
      }
      const before = momentum();
      body._distance();
      momentum().forEach((v, k) => {
        expect(v).toBeCloseTo(before[k], 4);
      });
      return gap(P.SPINE, P.HIP_L);
    };
    // 7 and 4 weigh the two particles. The sum stays put only because each end moves in proportion
    // to its inverse mass.
    const momentum = () => [0, 1, 2].map((k) => 7 * body.x[P.SPINE * 3 + k] + 4 * body.x[P.HIP_L * 3 + k]);
    // 5 mm off the middle of the range, so that a pull toward the middle would show.
    const inside = (body.cMin[c] + body.cMax[c]) / 2 + 0.005;
    expect(pull(inside)).toBeCloseTo(inside, 5);
    expect(pull(body.cMax[c] * 1.3)).toBeCloseTo(body.cMax[c], 5);
    // So near the bound the solver does without the root: for 1.005 it takes 0.010025 / 2.010025 =
    // 0.0049875 instead of 0.0049751. The result is about 0.001 % short, hence one decimal less
    // here.
    expect(pull(body.cMax[c] * 1.005)).toBeCloseTo(body.cMax[c], 4);
    expect(pull(body.cMin[c] * 0.6)).toBeCloseTo(body.cMin[c], 5);
  });

  test('of handcuffs never pushes, and holds no hand that is cut off', () => {
    body.cActive.fill(0);
    // With all other constraints off, only the tether acts. It shortens the gap to 0.2, leaves it
    // alone while slack at 0.5, and after the cut ignores even 0.1.
    body.tethers.push({ a: P.WRI_L, b: P.WRI_R, max: 0.2 });
    body._distance();
    expect(gap(P.WRI_L, P.WRI_R)).toBeCloseTo(0.2, 5);
    body.tethers[0].max = 0.5;
    body._distance();
    expect(gap(P.WRI_L, P.WRI_R)).toBeCloseTo(0.2, 5);
    body.tethers[0].max = 0.1;
    body.sever(2);
    body._distance();
    expect(gap(P.WRI_L, P.WRI_R)).toBeCloseTo(0.2, 5);
  });
});

test('muscles of a body in the air have no net force and no net torque', () => {
  bendAtRandom(body, seeded(5), 1);
  // Targets up to 1 m away, different on every axis, so that the raw pulls have both a net force
  // and a torque to remove.
  body.T.set(body.x.map((v, o) => v + Math.sin(o)));
  body.k[P.HAND_R] = 1;
  body.k[P.KNEE_L] = 0.4;
  body._neutralMuscles(1 / H);
  const sums = new Array(6).fill(0);
  const { x, _ma: a, def } = body;
  for (let i = 0; i < def.NP; i++) {
    if (body.attached[i]) continue;
    const m = def.MASS[i];
    const [rx, ry, rz] = [0, 1, 2].map((k) => x[i * 3 + k]);
    const [ax, ay, az] = [0, 1, 2].map((k) => a[i * 3 + k]);
    // Torque is taken about the origin: once the net force is zero, it is the same about any
    // point.
    [ax, ay, az, ry * az - rz * ay, rz * ax - rx * az, rx * ay - ry * ax].forEach((v, k) => {
      sums[k] += m * v;
    });
  }
  for (const sum of sums) expect(Math.abs(sum)).toBeLessThan(0.05); // N and N m, of a pull of hundreds
  // The head was given no strength here; it moves because the counterforce is spread over the
  // whole body.
  expect(Math.abs(a[P.HEAD * 3])).toBeGreaterThan(0);
  body.k.fill(0);
  body._neutralMuscles(1 / H);
  expect(a.every((v) => v === 0)).toBe(true);
});

describe('joint damping', () => {
  /** Share of the speed between hip and ankle that one step leaves. */
  function left(k: number): number {
    body.k[P.ANK_L] = k;
    body.px.set(body.x);
    // The ankle alone has moved, 1 cm in this step. Damping changes only `px`, so the current gap
    // stays and just the speed differs.
    body.px[P.ANK_L * 3 + 1] += 0.01;
    const before = closing();
    body._muscleDamping();
    return closing() / before;
  }
  const closing = () => {
    const [h, a] = [P.HIP_L * 3, P.ANK_L * 3];
    const now = gap(P.HIP_L, P.ANK_L);
    return now - Math.hypot(...[0, 1, 2].map((i) => body.px[h + i] - body.px[a + i]));
  };
  // A pass removes min(0.9, muscleDamp * tone), where tone rises from limpTone to 1 with strength.
  // So 2 is capped and leaves 0.1, while 0.9 at tone 0.5 removes 0.45 and leaves 0.55.
  test.each([
    { muscleDamp: 0.9, limpTone: 1, k: 0, rest: 0.1 },
    { muscleDamp: 2, limpTone: 1, k: 1, rest: 0.1 },
    { muscleDamp: 0, limpTone: 1, k: 1, rest: 1 },
    { muscleDamp: 0.9, limpTone: 0, k: 0, rest: 1 },
    { muscleDamp: 0.9, limpTone: 0, k: 0.5, rest: 0.55 },
  ])('$muscleDamp with tone $limpTone at strength $k leaves $rest', ({ muscleDamp, limpTone, k, rest }) => {
    const { muscleDamp: wasDamp, limpTone: wasTone } = S.body;
    Object.assign(S.body, { muscleDamp, limpTone });
    expect(Math.abs(left(k) - rest)).toBeLessThan(0.1); // the hip's other pairs have a say too
    Object.assign(S.body, { muscleDamp: wasDamp, limpTone: wasTone });
  });
});

test('a broken thigh straightens a little, a cut one hangs', () => {
  // Pushes the middle of the thigh 10 cm aside and returns how far one pass brings it back.
  const sag = () => {
    body.x[P.FEM_L * 3] += 0.1;
    const x = body.x[P.FEM_L * 3];
    body._splint();
    return x - body.x[P.FEM_L * 3];
  };
  body.fracture(4, 0.5);
  // The middle takes 0.7 of the correction: 0.7 * 0.1 m * 0.01 = 0.0007 m, with a splint strength
  // of 0.01.
  expect(sag()).toBeCloseTo(0.0007, 5);
  body.sever(4);
  expect(sag()).toBe(0);
});
