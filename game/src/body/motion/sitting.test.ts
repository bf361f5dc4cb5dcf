/*
 * Drives a seated body through its arm modes and measures the particles in `loco.out`. A test sets
 * a mode and its target, then runs enough frames for the weights to fade in, since an action does
 * not show at once. The seat faces +z, so z differences read as distances ahead.
 */
import { Vector3 } from 'three';
import { describe, expect, test } from 'vitest';
import type { Seat } from '../../world/course';
import { trialWorld } from '../ragdoll/trial';
import { P } from '../skeleton/particles';
import { REACH } from './limb-ik';
import { Locomotion } from './locomotion';
import { FRAME } from './trial';

const floor = trialWorld();
/**
 * Shared by all measurements: what `at` puts here lasts only until the next use of the same
 * vector.
 */
const a = new Vector3();
const b = new Vector3();

function seated(seat: Partial<Seat> = {}): Locomotion {
  const loco = new Locomotion();
  loco.snapSitChair({ x: 0, y: 0.45, z: 0, fx: 0, fz: 1, by: null, ...seat }, 0);
  return loco;
}

function run(loco: Locomotion, seconds: number): void {
  for (let n = 0; n < Math.round(seconds / FRAME); n++) loco.update(FRAME, floor);
}

const at = (loco: Locomotion, i: number, out: Vector3) => out.fromArray(loco.out, 3 * i);

/** rad, how far the head is ahead of the pelvis, from the vertical. */
function lean(loco: Locomotion): number {
  at(loco, P.HEAD, a).sub(at(loco, P.PELVIS, b));
  return Math.atan2(a.z, a.y);
}

test('a request that ends halfway fades back from where it stands', () => {
  const loco = seated();
  loco.armMode[1] = 'aim';
  run(loco, 0.2);
  // The weight moves evenly, so 0.2 s of a 0.25 s fade gives 0.8, and another 0.2 s brings it back
  // to 0.
  expect(loco._sitAim).toBeCloseTo(0.8);
  loco.armMode[1] = 'swing';
  run(loco, 0.2);
  expect(loco._sitAim).toBeCloseTo(0);
});

test.each([
  { mode: 'aim', side: 1 },
  { mode: 'hand', side: 0 },
  { mode: 'hand', side: 1 },
] as const)('$mode: arm $side stretches toward a point out of reach, not past it', ({ mode, side }) => {
  const loco = seated();
  loco.armMode[side] = mode;
  for (const point of [loco.aimPt, loco.handPt]) point.set(1, 1, 9);
  run(loco, 1);
  const length = at(loco, P.WRI_L + side, a).distanceTo(at(loco, P.SHO_L + side, b));
  expect(length).toBeLessThan(REACH);
  // The wrist is aimed 3 cm (pistol) or 4 cm (hand) short of REACH, which the margin of 6 cm
  // allows for.
  expect(length).toBeGreaterThan(REACH - 0.06);
});

describe('braced for a crash', () => {
  test('the head stops before the seat in front, the hands on its top edge', () => {
    const loco = seated({ brace: { d: 0.6, top: 1.1 } });
    loco.armMode.fill('brace');
    run(loco, 2);
    expect(at(loco, P.HEAD, a).z - loco.root.z).toBeLessThan(0.6 - 0.1);
    // Wrists go 5 cm before the seat back: 0.6 - 0.05 = 0.55.
    for (const i of [P.WRI_L, P.WRI_R]) expect(at(loco, i, b).z - loco.root.z).toBeCloseTo(0.55, 1);
  });

  test('in the first row the body bends far over; right behind a seat it cannot', () => {
    const first = seated();
    // Less than the 0.17 m that the head keeps from the seat back, so the lean is clamped to 0 and
    // the hips add no bend.
    const cramped = seated({ brace: { d: 0.1, top: 1.1 } });
    const upright = lean(first);
    for (const loco of [first, cramped]) {
      loco.armMode.fill('brace');
      run(loco, 2);
    }
    expect(lean(first)).toBeGreaterThan(0.9);
    expect(lean(cramped)).toBeLessThan(upright + 0.15);
  });
});

test('ducking puts the head down and the hands on it', () => {
  const loco = seated();
  const before = at(loco, P.HEAD, new Vector3()).y;
  loco.armMode.fill('duck');
  run(loco, 1);
  expect(at(loco, P.HEAD, a).y).toBeLessThan(before - 0.08);
  for (const i of [P.WRI_L, P.WRI_R]) expect(at(loco, i, b).distanceTo(a)).toBeLessThan(0.16);
});

test.each([
  { how: 'stands', rests: () => new Locomotion() },
  { how: 'sits', rests: () => seated() },
])('who $how and gets over a fright breathes ever more slowly, also after half an hour', ({ rests }) => {
  const loco = rests();
  for (let t = 0; t < 1800; t += 0.1) loco.update(0.1, floor);
  const heights = Array.from({ length: 1200 }, (_, n) => {
    // From 0.9 down to 0.1 the seated rate falls from 0.705 to 0.345 breaths a second, about 10.5
    // breaths in 20 s. The phase has to be summed frame by frame: rate times a clock of 1800 s
    // would jump by half a breath at each small change.
    loco.exertion = 0.9 - n / 1500;
    loco.update(FRAME, floor);
    // Breathing lifts the chest but not the spine particle, so the difference shows the breath
    // alone.
    return at(loco, P.CHEST, a).y - at(loco, P.SPINE, b).y;
  });
  const breaths = heights.filter((y, n) => y > heights[n - 1] && y >= heights[n + 1]).length; // in 20 s
  expect(breaths).toBeGreaterThan(8);
  expect(breaths).toBeLessThan(13);
});
