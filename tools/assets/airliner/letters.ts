// letters.ts: short words in strokes that stand before a surface, for rows and exits.

import { PlaneGeometry } from 'three';
import type { Kit, KitColor } from '../../../game/src/world/kit';

// Five lines of three dots each
const FONT: Readonly<Record<string, string>> = {
  0: '111 101 101 101 111',
  A: '010 101 111 101 101',
  B: '110 101 110 101 110',
  C: '011 100 100 100 011',
  D: '110 101 101 101 110',
  E: '111 100 110 100 111',
  F: '111 100 110 100 100',
  I: '111 010 010 010 111',
  T: '111 010 010 010 010',
  X: '101 101 010 101 101',
  1: '010 110 010 010 111',
  2: '110 001 010 100 111',
  3: '110 001 010 001 110',
  4: '101 101 111 001 001',
  5: '111 100 110 001 110',
  6: '011 100 111 101 111',
  7: '111 001 010 010 010',
  8: '111 101 111 101 111',
  9: '111 101 111 001 110',
};

/** Upright in the plane of X and Y around a middle, read along `way` (1 or -1 of X) from the side of +Z or -Z. */
export function word(
  k: Kit,
  text: string,
  height: number,
  color: KitColor,
  [x, y, z]: readonly [number, number, number],
  way: 1 | -1 = 1,
): void {
  const dot = height / 5;
  const width = (4 * text.length - 1) * dot;
  [...text].forEach((letter, n) => {
    const lines = (FONT[letter] ?? '').split(' ');
    lines.forEach((line, row) => {
      for (const { index, 0: run } of line.matchAll(/1+/g)) {
        const along = (4 * n + index + run.length / 2) * dot - width / 2;
        const stroke = new PlaneGeometry(run.length * dot, dot);
        k.add(stroke, color, x + way * along, y + (2 - row) * dot, z, 0, way > 0 ? 0 : Math.PI);
      }
    });
  });
}
