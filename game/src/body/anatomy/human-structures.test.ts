/*
 * Pins the finished list of structures, whose indices the damage texture shares, against
 * hand-written numbers. The first test holds its length and order, the second takes points from
 * bone space back to the rest pose, and the third checks bleeding, bones and sides. STRUCTS is
 * built once on import and the tests only read it, so they may run in any order.
 */
import { expect, test } from 'vitest';
import { B } from '../skeleton/bones';
import { REST_FRAMES } from '../skeleton/frames';
import { xformPoint } from '../skeleton/transform';
import { NSTRUCT, STRUCTS } from './human-structures';
import { KIND } from './structures';

const find = (id: string) => STRUCTS.filter((s) => s.id === id);

test('the list is complete and in its order', () => {
  const count = (kind: number) => STRUCTS.filter((s) => s.kind === kind).length;
  expect(NSTRUCT).toBe(502);
  expect(Object.values(KIND).map(count)).toEqual([285, 48, 55, 76, 31, 6, 1]);
  expect(new Set(STRUCTS.map((s) => s.id)).size).toBe(176);
  // Where each block starts: HEAD gives ten records, hence spine_c at 10. A record added earlier
  // shifts all later starts.
  const blocks = [0, 10, 18, 53, 217, 241, 256, 296, 336, 366, 396, 426, 428, 444, 463, 482, 492];
  expect(blocks.map((i) => STRUCTS[i].id).join(' ')).toBe(
    'skull spine_c sternum rib1_l diaphragm intestine femur_l femur_r humerus_l humerus_r esophagus zygoma_l ' +
      'teeth finger_l finger_r toe_l toe_r',
  );
});

test('every structure is where it was written, seen through its bone', () => {
  const out = new Float32Array(3);
  for (const { a, bone, la } of STRUCTS) {
    // A frame takes 16 numbers, so bone 2 would start at 32.
    xformPoint(REST_FRAMES, 16 * bone, la[0], la[1], la[2], out, 0);
    a.forEach((value, k) => {
      expect(out[k]).toBeCloseTo(value, 5);
    });
  }
});

test('what a wound needs to know about a structure', () => {
  for (const s of STRUCTS) {
    if (s.kind === KIND.ARTERY || s.kind === KIND.VEIN) expect(s.bleed, s.id).toBeGreaterThan(0);
    if (s.internal) expect(s.bone, `${s.id} bleeds into the trunk`).toBeLessThanOrEqual(B.NECK);
  }
  expect(find('vena_cava').map((s) => [s.bone, s.bleed])).toEqual([
    [B.CHEST, 30],
    [B.SPINE, 25],
  ]);
  expect(find('femur_r').map((s) => [s.bone, s.longBone, s.half])).toEqual([
    [B.THIGH1_R, 5, 0],
    [B.THIGH2_R, 5, 1],
  ]);
  expect(find('lung_r')[0]).toMatchObject({ organ: 'lung_r', side: -1, r: 0.061 });
  expect(find('eye_l')[0]).toMatchObject({ lb: null, len: 0 });
  expect(find('thyroid').map((s) => s.internal ?? false)).toEqual([false, false]);
});
