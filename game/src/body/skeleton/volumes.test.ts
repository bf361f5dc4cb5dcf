/*
 * Holds the collision lists of volumes.ts against the constraints and the capsules' end particles,
 * after unpacking the flat arrays into pairs.
 */
import { expect, test } from 'vitest';
import { C_A, C_B, C_GROUP } from './constraints';
import { CAP_PAIRS, CAPS, NSEG, SEG_GROUP, SELF_PAIRS } from './volumes';

const pairsOf = (flat: Int16Array) =>
  Array.from({ length: flat.length / 2 }, (_, i) => [flat[2 * i], flat[2 * i + 1]] as const);
/**
 * The order does not matter: (5, 3) and (3, 5) both give 3-5, so a pair listed again the other way
 * round counts as a repeat.
 */
const key = ([a, b]: readonly [number, number]) => `${Math.min(a, b)}-${Math.max(a, b)}`;

test('particles that a constraint joins never push apart, and no pair comes twice', () => {
  const pairs = pairsOf(SELF_PAIRS).map(key);
  const joined = new Set([...C_A].map((a, i) => key([a, C_B[i]])));
  expect(pairs).toHaveLength(164);
  expect(new Set(pairs).size).toBe(164);
  expect(pairs.filter((pair) => joined.has(pair))).toEqual([]);
});

test('limb capsules that meet in a joint never push apart', () => {
  const pairs = pairsOf(CAP_PAIRS);
  expect(new Set(pairs.map(key)).size).toBe(35);
  for (const [i, j] of pairs) {
    const [a, b] = CAPS[i];
    expect(CAPS[j].slice(0, 2)).not.toContain(a);
    expect(CAPS[j].slice(0, 2)).not.toContain(b);
  }
});

test('segments follow fractures by the same groups as constraints', () => {
  // Eight long bones with 3 segments each, 3 more for each side and 6 central ones.
  expect(NSEG).toBe(36);
  const groups = (all: Int8Array) => new Set(all);
  expect(groups(SEG_GROUP)).toEqual(groups(C_GROUP));
});
