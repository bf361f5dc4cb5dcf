/*
 * Pushes, breaks and cuts one limp body, made afresh for each test, and reads the outcome from its
 * particles. Speeds come from x - px over a step, so an impulse shows at once, while forces gather
 * in ext until a step uses them up.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { S } from '../../core/settings';
import { P } from '../skeleton/particles';
import type { Ragdoll } from './ragdoll';
import { H, limpBody, run, trialWorld } from './trial';

/**
 * A cut through bone n marks the particles it takes off with n + 1 in detached; 0 stays with the
 * body.
 */
const [HUMERUS, FOREARM, FEMUR] = [0, 2, 4]; // left; long bones, and the cuts through them
const TORSO = 9;

const world = trialWorld();
let body: Ragdoll;
beforeEach(() => {
  body = limpBody(world, { height: 1 });
});
const velocity = (i: number, axis: number) => (body.x[i * 3 + axis] - body.px[i * 3 + axis]) / H;
const distance = (a: number, b: number) =>
  Math.hypot(...[0, 1, 2].map((k) => body.x[a * 3 + k] - body.x[b * 3 + k]));

describe('pushes', () => {
  test('an impulse gives its speed at once, times the lightness', () => {
    body.impulse(P.CHEST, 0, 9, 0, H);
    expect(velocity(P.CHEST, 1)).toBeCloseTo(1, 2);
    S.body.lightness = 2;
    body.impulse(P.PELVIS, 0, 6, 0, H);
    // Put back before the check, since S is shared and a failing expect would leave it at 2 for
    // later tests.
    S.body.lightness = 1;
    expect(velocity(P.PELVIS, 1)).toBeCloseTo(2, 2);
  });

  test('on the middle of a bone they go to its ends', () => {
    body.impulse(P.FEM_L, 4, 0, 0, H);
    expect(velocity(P.HIP_L, 0) * body.def.MASS[P.HIP_L]).toBeCloseTo(2, 2);
    expect(velocity(P.KNEE_L, 0) * body.def.MASS[P.KNEE_L]).toBeCloseTo(2, 2);
    body.force(P.FEM_L, 8, 0, 0);
    body.force(P.KNEE_L, 1, 0, 0);
    // Half of the 8 goes to each end, and the knee adds its own 1: 4 and 5.
    expect([body.ext[P.HIP_L * 3], body.ext[P.KNEE_L * 3]]).toEqual([4, 5]);
    body.step(H);
    expect(body.ext.some((f) => f !== 0)).toBe(false);
    body.setGrab(P.FEM_L, 0, 1, 0);
    expect(body.grabI).toBe(P.KNEE_L);
  });
});

describe('a broken bone', () => {
  // The break is drawn towards the middle: a blow at 0.1 of the length breaks at 0.28, one at 0.9
  // at 0.72.
  test.each([
    { t: 0.1, breaks: 0.28 },
    { t: 0.5, breaks: 0.5 },
    { t: 0.9, breaks: 0.72 },
  ])('struck at $t it breaks at $breaks, and its halves keep their lengths', ({ t, breaks }) => {
    const length = body.def.LONG_LEN[FEMUR];
    expect(body.fracture(FEMUR, t)).toBe(true);
    expect(body.fracture(FEMUR, t)).toBe(false);
    run([body], 3);
    expect(distance(P.HIP_L, P.FEM_L)).toBeCloseTo(length * breaks, 2);
    expect(distance(P.FEM_L, P.KNEE_L)).toBeCloseTo(length * (1 - breaks), 2);
  });
});

describe('a cut', () => {
  test('takes off the smallest piece around each particle', () => {
    expect(body.sever(HUMERUS)).toBe(true);
    expect(body.sever(HUMERUS)).toBe(false);
    expect(body.detached[P.HAND_L]).toBe(HUMERUS + 1);
    body.sever(FOREARM);
    // The later cut relabels just the hand; the elbow keeps the mark of the first one, and HUM_L,
    // on the body's side of it, stays 0.
    expect([P.HAND_L, P.ELB_L, P.HUM_L].map((i) => body.detached[i])).toEqual([FOREARM + 1, HUMERUS + 1, 0]);
    body.sever(TORSO);
    expect([P.HAND_L, P.ELB_L, P.HEAD, P.PELVIS].map((i) => body.detached[i])).toEqual([
      FOREARM + 1,
      HUMERUS + 1,
      TORSO + 1,
      0,
    ]);
  });

  test('stays open when another bone breaks, and the stump keeps the range of its joint', () => {
    body.sever(FEMUR);
    expect(body.coneC[0]).toBe(P.FEM_L);
    expect(body.coneOn[0]).toBe(1);
    body.fracture(HUMERUS, 0.5);
    run([body], 0.5);
    // Pushes the cut-off knee away; a joint closed again by the second break would hold it near
    // the hip.
    body.impulse(P.KNEE_L, 30, 0, 0, H);
    run([body], 1);
    expect(distance(P.KNEE_L, P.HIP_L)).toBeGreaterThan(0.6);
    expect(body.nanCount).toBe(0);
  });
});
