/*
 * Pins strengthOf to its two reference weapons, the 0.2 kg knife and the 0.9 kg bat, and then to
 * the limits that hold a far heavier one.
 */
import { expect, test } from 'vitest';
import type { MeleeJson } from '../../packs/format';
import { MOVES } from '../melee/melee';
import { strengthOf } from './strength';

const json: MeleeJson = {
  type: 'melee',
  id: 'a',
  name: {},
  attack: { left: 'slash', right: 'stab' },
  bladeLengthCm: 18,
  sound: {},
};

test('as light as the knife it cuts like the knife; as heavy as the bat it hits like the bat, and thrusts like it', () => {
  const { slash, stab, boneCost } = strengthOf(json, 0.2, 0.2);
  expect(slash).toMatchObject({ hit0: 0.09, hit1: 0.2, total: 0.46, depthCm: 2.5, maxHalf: 0.09 });
  expect([stab.hit, stab.total, boneCost]).toEqual([0.17, 0.58, 999]);
  const { blunt, poke, moves } = strengthOf({ ...json, bladeLengthCm: 0 }, 0.9, 0.7);
  expect(moves[2]).toBe('poke'); // it has no edge
  const { light, heavy } = MOVES.bat;
  for (const [mine, bats] of [
    [blunt, light],
    [poke, heavy],
  ]) {
    const { hit, total, v, push } = bats!;
    // Ratios are compared to one digit, so each may be off by just under 0.05: the formulas only
    // come near the bat's own numbers.
    expect([mine!.hit / hit, mine!.total / total, mine!.v / v, mine!.push / push]).toEqual(
      [1, 1, 1, 1].map((one) => expect.closeTo(one, 1)),
    );
  }
});

test('whatever its weight and length, it stays within what an arm can do', () => {
  const heavy = strengthOf({ ...json, bladeLengthCm: 120 }, 8, 3);
  expect(heavy).toMatchObject({ reach: 2, boneCost: 1, blunt: { v: 22, push: 400 }, stab: { depthCm: 100 } });
  // The factor for slowness would be 40 ** 0.3, about 3, but stops at 2.4, which makes hit1 0.2 *
  // 2.4 = 0.48.
  expect(heavy.slash).toMatchObject({ hit1: 0.48, depthCm: 12, maxHalf: 0.3 });
  // A length of 0 counts as 0.15, hence 1.05 + 0.4 * 0.15.
  expect(strengthOf(json, 0.1, 0).reach).toBeCloseTo(1.11);
});
