/*
 * Pins the exact colours drawn for two seeds, so a change to palettes, draw order or seeding shows
 * up.
 */
import { expect, test } from 'vitest';
import { randomLook } from './looks';

test.each([
  { seed: 11, skin: 0xcc9d77, shirt: 0x8a2f2f, pants: 0x1f2a3a, shoes: 0x1d1d1d, hair: 0x6b6b6b },
  { seed: 18, skin: 0xf1cfae, shirt: 0x8a2f2f, pants: 0x2f3a4f, shoes: 0x4a3526, hair: 0x8a6a40 },
])('seed $seed always dresses the same person', ({ seed, ...look }) => {
  expect(randomLook(seed)).toEqual(look);
});
