import { Color } from 'three';
import { expect, test } from 'vitest';
import { REGION } from '../../shape/regions';
import { quadColors } from './coat';

test.each([
  { kind: 'animal_l', seed: 7, coat: [0x5b4331, 0.98473], legs: [0x2e2119, 0.95426] },
  { kind: 'animal_s', seed: 7, coat: [0xb89c7a, 0.98473], legs: [0x6a5038, 0.95426] },
  {
    kind: 'animal_s',
    seed: 20,
    coat: [0xb89c7a, 0.85 + 0.3 * 0.077692],
    legs: [0x6a5038, 0.9 + 0.2 * 0.777603],
  },
] as const)('seed $seed always gives a $kind this coat', ({ kind, seed, coat, legs }) => {
  const colors = quadColors(kind, seed);
  for (const [region, [colour, k]] of [
    [REGION.HAIR, coat],
    [REGION.PANTS, legs],
  ] as const) {
    const wanted = new Color(colour).multiplyScalar(k).toArray();
    for (const [i, value] of colors[region].toArray().entries()) expect(value).toBeCloseTo(wanted[i], 5);
  }
});

test('twenty animals wear twenty coats, on the same belly', () => {
  const coats = Array.from({ length: 20 }, (_, id) => quadColors('animal_l', id * 13 + 7));
  expect(new Set(coats.map((colors) => colors[REGION.HAIR].toArray().join())).size).toBe(20);
  expect(new Set(coats.map((colors) => colors[REGION.SHIRT].getHex())).size).toBe(1);
});
