import { expect, test } from 'vitest';
import { STAMP } from './brushes';
import { makeStamps } from './stamps';

const { data, width, height } = makeStamps().image;

/** Share 0..1 of blood at a pixel of a print, from its top left corner. */
const at = (print: number, x: number, y: number) =>
  (data?.[(height - 1 - y) * width + 256 * print + x] ?? 0) / 255;

/** How many separate printed stretches a column of a print crosses. */
function stretches(print: number, x: number): number {
  let count = 0;
  for (let y = 1; y < 256; y++) if (at(print, x, y) > 0.1 && at(print, x, y - 1) <= 0.1) count++;
  return count;
}

test('every print points to the right, with its own number of toes or fingers', () => {
  expect(stretches(STAMP.HAND, 176)).toBe(4); // finger tips
  expect(at(STAMP.HAND, 132, 204)).toBeGreaterThan(0.3); // thumb
  expect(stretches(STAMP.PAW, 157)).toBe(4);
  expect(at(STAMP.PAW, 100, 128)).toBeGreaterThan(0.6);
  expect(at(STAMP.SHOE, 114, 128)).toBeLessThan(0.1); // the arch leaves nothing
  expect(at(STAMP.SHOE, 221, 128)).toBeGreaterThan(0.3); // toe
  expect([40, 120, 200].map((x) => stretches(STAMP.WIPE, x))).toEqual([4, 4, 4]);
  expect(at(STAMP.WIPE, 200, 80)).toBeLessThan(at(STAMP.WIPE, 60, 80));
});

test('no print reaches into its neighbour', () => {
  for (let print = 0; print < 4; print++)
    for (let i = 0; i < 256; i++)
      for (const edge of [0, 255]) expect(at(print, edge, i) + at(print, i, edge)).toBe(0);
});
