/*
 * Checks the human definition where its tables could drift apart: the limits of regionOf and
 * gutAt, and the limb cut points, which HUMAN holds as typed numbers though they must agree with
 * the rest positions of the particles.
 */
import { expect, test } from 'vitest';
import { B, CUTS } from '../skeleton/bones';
import { gutAt, HUMAN, regionOf } from './human-def';

test.each([
  [B.NECK, 'head'],
  [B.PELVIS, 'torso'],
  [B.HAND_L, 'armL'],
  [B.UPARM1_R, 'armR'],
  [B.FOOT_L, 'legL'],
  [B.FOOT_R, 'legR'],
  [25, 'torso'],
])('skin bone %i belongs to the region %s', (bone, region) => {
  expect(regionOf(bone)).toBe(region);
});

test('guts spill at the front of the belly only', () => {
  expect(gutAt({ x: 0.05, y: 1.05, z: 0.1 })).toBe(true);
  expect(gutAt({ x: 0, y: 1.05, z: -0.1 })).toBe(false);
  expect(gutAt({ x: 0, y: 1.2, z: 0.1 })).toBe(false);
});

test('each limb is cut where its mid particle rests, and every cut leaves two sides', () => {
  // LONG_BONES, CUT_INFO and CUTS share one index: entry i of each is the same limb.
  HUMAN.LONG_BONES.forEach(({ mid }, i) => {
    HUMAN.CUT_INFO[i].at.forEach((value, k) => {
      expect(HUMAN.REST[3 * mid + k]).toBeCloseTo(value, 6);
    });
    expect(CUTS[i].piece).not.toContain(mid);
  });
  expect([HUMAN.CUT_INFO.length, HUMAN.CUT_BONES.length]).toEqual([CUTS.length, CUTS.length]);
  expect(new Set(CUTS[HUMAN.CUT_TORSO!].piece).size).toBe(17);
});
