/*
 * Checks finished key poses by geometry: each particle's radius is taken off its coordinate, so
 * the body's surface is measured against floor or wall, not its centres.
 */
import { expect, test } from 'vitest';
import { P, RADIUS } from '../skeleton/particles';
import { FIRE_ROLL, ROLL } from './lying-poses';
import { MAIN, type Pose } from './pose-builder';
import { POSES, SIT_WALL_D } from './poses';

const lowest = (a: Pose) => Math.min(...Array.from({ length: MAIN }, (_, i) => a[3 * i + 1] - RADIUS[i]));

test('a rolling body lies on the floor in every key', () => {
  // restOnFloor lifts any particle below its own radius up to it, then adds the 0.004 m gap to
  // all.
  for (const pose of [...ROLL[1], ...ROLL[-1], ...FIRE_ROLL]) expect(lowest(pose)).toBeCloseTo(0.004);
});

test('rolls over the right side have the left hip up, rolls over the left side the right one', () => {
  const leftOver = (a: Pose) => a[3 * P.HIP_L + 1] - a[3 * P.HIP_R + 1];
  for (const pose of ROLL[1]) expect(leftOver(pose)).toBeGreaterThan(0.1);
  for (const pose of ROLL[-1]) expect(leftOver(pose)).toBeLessThan(-0.1);
});

test('who kneels on the other knee is a mirror image', () => {
  const right = [...POSES.halfKneelM.subarray(3 * P.KNEE_R, 3 * P.KNEE_R + 3)];
  for (const [c, x] of [-0.1, 0.07, -0.12].entries()) expect(right[c]).toBeCloseTo(x);
  // Mirroring negates x alone, so the height is copied unchanged and can be compared exactly.
  expect(POSES.halfKneelM[3 * P.HEAD + 1]).toBe(POSES.halfKneel[3 * P.HEAD + 1]);
});

test('squatting and sitting against a wall, the back touches it at the same place', () => {
  // +Z is forward, so the smallest z less radius is the rearmost surface of the trunk.
  const back = (a: Pose) =>
    Math.min(...[P.SPINE, P.NECK, P.SHO_L, P.PELVIS].map((i) => a[3 * i + 2] - RADIUS[i]));
  expect(back(POSES.squatWall)).toBeCloseTo(-SIT_WALL_D);
  expect(back(POSES.sitWall)).toBeCloseTo(-SIT_WALL_D - 0.01);
});
