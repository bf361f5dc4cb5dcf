/*
 * Checks that kinds and organ names lead to the right tissue code, and that, over the real list of
 * human structures, no code of TISSUE goes unused: the last expectation names those that no
 * structure bears.
 */
import { expect, test } from 'vitest';
import { STRUCTS } from '../anatomy/human-structures';
import { KIND } from '../anatomy/structures';
import { TISSUE, tissueOf } from './organ-material';

test('every organ of a person is shown as what it is', () => {
  const shown = (organ: string) => tissueOf({ kind: KIND.ORGAN, organ });
  expect(
    ['brainstem', 'cerebellum', 'lungL', 'intestine', 'esophagus', 'eyeR', 'kidneyL'].map(shown),
  ).toEqual([TISSUE.BRAIN, TISSUE.BRAIN, TISSUE.LUNG, TISSUE.GUT, TISSUE.GUT, TISSUE.EYE, TISSUE.OTHER]);
  expect(tissueOf({ kind: KIND.SHELL })).toBe(TISSUE.BONE);
  const there = new Set(STRUCTS.map(tissueOf));
  expect(Object.values(TISSUE).filter((tissue) => !there.has(tissue))).toEqual([]);
});
