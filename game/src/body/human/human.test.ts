/*
 * Checks that people made one after another differ in looks, and that moving a person also moves
 * the bones of somebody unseen.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { displace } from '../creature/carried';
import { B } from '../skeleton/bones';
import { addPerson, play, testHub } from './test-hub';

test('people made in a row do not look alike', () => {
  const game = testHub();
  const looks = Array.from({ length: 30 }, () => addPerson(game).lookData);
  const kinds = (part: 'skin' | 'shirt' | 'pants' | 'hair', from: readonly (typeof looks)[number][]) =>
    new Set(from.map((look) => look[part])).size;
  // Slides a window of three over the row: no colour may repeat within it, though it may come back
  // later.
  for (let n = 2; n < looks.length; n++) {
    const three = looks.slice(n - 2, n + 1);
    for (const part of ['skin', 'shirt', 'pants', 'hair'] as const) expect(kinds(part, three)).toBe(3);
  }
  expect(new Set(looks.map(({ skin, shirt }) => `${skin} ${shirt}`)).size).toBeGreaterThan(25);
});

test('who is put elsewhere has all bones there at once, also out of sight', () => {
  const game = testHub();
  const h = addPerson(game);
  h.unseen = true;
  for (let n = 1; n <= 4; n++) {
    play(game, 1 / 60);
    // No frame runs between this and the check, so displace itself has to bring the bone matrices
    // along.
    displace(h, new Vector3(20, 0, 0));
    expect(h.rag.frames[16 * B.CHEST + 12]).toBeCloseTo(20 * n, 0);
  }
});
