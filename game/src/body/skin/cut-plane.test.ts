/*
 * Checks where an amputation lies and how it leans, on the human body and on a scaled one, in rest
 * coordinates. Places pin t and p, hints pin the normal n; where no hint is given the lean is
 * random, so those tests leave n alone.
 */
import { Vector3 } from 'three';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { HUMAN } from '../shape/human-def';
import { humanScaled } from '../shape/scaled-def';
import { CUT_NECK, CUT_TORSO } from '../skeleton/bones';
import { LONG } from '../skeleton/particles';
import { cutPlane } from './cut-plane';

afterEach(() => vi.restoreAllMocks());

test.each([
  { what: 'the hand of a forearm', ci: LONG.FOREARM_L, at: [0.2, 0.5, 0], t: 0.9 },
  { what: 'above the elbow', ci: LONG.FOREARM_L, at: [0.2, 1.6, 0], t: 0.1 },
  { what: 'the crown', ci: CUT_NECK, at: [0, 1.8, 0], t: 0.6 },
  { what: 'the feet', ci: CUT_TORSO, at: [0, 0, 0], t: 0.06 },
  { what: 'the throat', ci: CUT_TORSO, at: [0, 1.5, 0], t: 0.64 },
])('a blow at $what cuts at the end of the range', ({ ci, at, t }) => {
  // The blow is projected onto the bone's axis and clamped to the range of that cut: 0.1 to 0.9 on
  // a limb, 0.06 to 0.64 on the trunk.
  expect(cutPlane(HUMAN, ci, new Vector3().fromArray(at), null).t).toBeCloseTo(t);
});

test('a trunk is cut at the height of the blow', () => {
  expect(cutPlane(HUMAN, CUT_TORSO, new Vector3(0.1, 1.2, 0.1), null).p.y).toBeCloseTo(1.2);
});

describe('the tilt', () => {
  const tilt = (ci: number, hint: Vector3 | null) => {
    const { n } = cutPlane(HUMAN, ci, null, hint);
    expect(n.length()).toBeCloseTo(1);
    const up = ci === LONG.FOREARM_L ? -1 : 1; // toward the piece
    expect(Math.sign(n.y)).toBe(up);
    return n;
  };

  test('goes the way of the blow, less on the wide trunk', () => {
    vi.spyOn(Math, 'random').mockReturnValue(0.5);
    // With random at 0.5 the tilt is 0.27 + 0.5 * 0.45 = 0.495, and the trunk takes 0.35 of it:
    // sin(atan(0.173)) is about 0.17.
    expect(tilt(CUT_TORSO, new Vector3(3, 0, 0)).x).toBeCloseTo(Math.sin(Math.atan(0.35 * 0.495)), 1);
    expect(tilt(LONG.FOREARM_L, new Vector3(3, 0, 0)).x).toBeGreaterThan(0.35);
  });

  test('is none for a blow along the bone', () => {
    const { n } = cutPlane(HUMAN, CUT_TORSO, null, new Vector3(0, 2, 0));
    expect(n.toArray()).toEqual([0, 1, 0]);
  });
});

test('people of any size are cut at the same place of the rest pose', () => {
  const at = new Vector3(0, 1.2, 0);
  expect(cutPlane(humanScaled(1.4), CUT_TORSO, at, null).p.y).toBeCloseTo(1.2);
});
