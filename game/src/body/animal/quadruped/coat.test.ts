/*
 * Checks the colours that quadColors draws from a seed, first by themselves and then as they lie
 * on an animal's mesh. The first two tests compare single colours and count distinct ones; the
 * last walks the mesh's triangles and compares the two ends of their edges.
 */
import { Color } from 'three';
import { expect, test } from 'vitest';
import { trialGame } from '../../creature/trial';
import { REGION } from '../../shape/regions';
import { addAnimal } from '../trial';
import { quadColors } from './coat';

// Seed 7 starts the generator at 7 * 9301 + 49297 = 114404. Its first draw, about 0.895, picks the
// second fur colour; the next two scale coat and legs.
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

test.each(['animal_l', 'animal_s'] as const)('the fur of an %s changes colour nowhere at a line', (kind) => {
  const { mesh, def } = addAnimal(trialGame(), kind);
  const { color } = mesh.geometry.attributes;
  const { idx, regionArr } = def.BODY;
  const seen = new Set<number>();
  for (let k = 0; k < idx.length; k++) {
    // The third corner pairs with the first of its own triangle: k = 5 goes with 3, not with 6.
    const [a, b] = [idx[k], idx[k % 3 === 2 ? k - 2 : k + 1]];
    seen.add(regionArr[a]);
    const [dark, light] = [color.getY(a), color.getY(b)].sort((one, other) => one - other);
    expect(dark / light).toBeGreaterThan(0.7);
  }
  expect(seen.size).toBeGreaterThan(4);
});
