/*
 * Draws single lines into a blank picture of 40 by 40 px and compares the white they leave with
 * the area they should cover.
 */
import { expect, test } from 'vitest';
import { drawFineLine } from './fine-lines';

const SIZE = 40; // px

function drawn(ax: number, ay: number, bx: number, by: number, radius: number, strength = 1) {
  const data = new Uint8Array(SIZE * SIZE);
  drawFineLine({ data, width: SIZE, height: SIZE }, ax, ay, bx, by, radius, strength);
  return { at: (x: number, y: number) => data[y * SIZE + x], sum: data.reduce((a, b) => a + b, 0) / 255 };
}

test.each([
  { way: 'level', to: [30, 10] },
  { way: 'upright', to: [10, 30] },
  { way: 'aslant', to: [26, 28] },
  { way: 'back and down', to: [2, 3] },
  { way: 'nowhere', to: [10, 10] },
])('a line that goes $way covers its length and width', ({ to: [x, y] }) => {
  const length = Math.hypot(x - 10, y - 10);
  const { sum } = drawn(10, 10, x, y, 1.5);
  // Radius 1.5 makes a band 3 px wide with half a disc at each end: 60 + 7.07 px for the level
  // line, the disc alone for a dot.
  expect(sum / (3 * length + Math.PI * 1.5 ** 2)).toBeCloseTo(1, 1);
});

test('a thin line is faint, and what lies off the picture is left out', () => {
  // Coverage is capped at 2 * 0.25, so strength 0.8 leaves 0.4.
  expect(drawn(5, 10.5, 30, 10.5, 0.25, 0.8).at(15, 10)).toBeCloseTo(0.4 * 255, -1);
  const { at, sum } = drawn(-20, -20, 60, 60, 1);
  expect([at(0, 0), at(39, 39), at(0, 39)]).toEqual([255, 255, 0]);
  expect(sum / (2 * Math.SQRT2 * SIZE)).toBeCloseTo(1, 1);
});
