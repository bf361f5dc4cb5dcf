import { expect, test } from 'vitest';
import { addPerson, testHub } from './test-hub';

test('people made in a row do not look alike', () => {
  const game = testHub();
  const looks = Array.from({ length: 30 }, () => addPerson(game).lookData);
  const kinds = (part: 'skin' | 'shirt' | 'pants' | 'hair', from: readonly (typeof looks)[number][]) =>
    new Set(from.map((look) => look[part])).size;
  for (let n = 2; n < looks.length; n++) {
    const three = looks.slice(n - 2, n + 1);
    for (const part of ['skin', 'shirt', 'pants', 'hair'] as const) expect(kinds(part, three)).toBe(3);
  }
  expect(new Set(looks.map(({ skin, shirt }) => `${skin} ${shirt}`)).size).toBeGreaterThan(25);
});
