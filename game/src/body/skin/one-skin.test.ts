/*
 * Checks on the human body that bones of one stretch of skin share a limb code, and that a limb's
 * root has another code than the rest of it.
 */
import { expect, test } from 'vitest';
import { HUMAN } from '../shape/human-def';
import { B } from '../skeleton/bones';
import { limbCode } from './one-skin';

// A limb's place in the list of regions, counted from 1, sets its codes: the right leg is fourth,
// so its root has 2 * 4 - 1 = 7 and the part beyond the first cut has 8.
test.each([
  { limb: 'trunk and head', bones: [B.PELVIS, B.CHEST, B.NECK, B.HEAD], code: 0 },
  { limb: 'left shoulder', bones: [B.UPARM1_L], code: 1 },
  { limb: 'left arm', bones: [B.UPARM2_L, B.FORE1_L, B.HAND_L], code: 2 },
  { limb: 'right hip', bones: [B.THIGH1_R], code: 7 },
  { limb: 'right leg', bones: [B.THIGH2_R, B.SHIN2_R, B.FOOT_R], code: 8 },
])('$limb', ({ bones, code }) => {
  // Compares whole lists, so a failure shows which bone has the wrong code.
  expect(bones.map((bone) => limbCode(HUMAN, bone))).toEqual(bones.map(() => code));
});
