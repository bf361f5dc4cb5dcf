// number-plate.ts: a plate with raised letters, each of a few strokes.

import { BoxGeometry, Euler, Matrix4, Quaternion, Vector3 } from 'three';
import type { Kit } from '../../world/kit';
import type { SurfaceParts } from '../shell/merge';
import type { Shades } from './details';
import { SEAL } from './surface-parts';

const WHITE = 0xe6e4d0; // warmer than any white paint, which would take it along when it changes
const TEXT = 'QV 4071';
const W = 0.5; // m
const H = 0.12;
const DOT = 0.0125; // m: letters are 3 dots wide and 5 high

/** Rows of dots from the top. */
const LETTERS: Readonly<Record<string, string>> = {
  Q: '111 101 101 111 001',
  V: '101 101 101 101 010',
  0: '111 101 101 101 111',
  1: '010 110 010 010 111',
  4: '101 101 111 001 001',
  7: '111 001 001 010 010',
};

export function numberPlate(kit: Kit, { p, rx }: NonNullable<SurfaceParts['plate']>, { mid }: Shades): void {
  const frame = new Matrix4().compose(
    new Vector3(...p),
    new Quaternion().setFromEuler(new Euler(rx, Math.PI, 0, 'XYZ')),
    new Vector3(1, 1, 1),
  );
  const put = (x: number, y: number, z: number, w: number, h: number, d: number, color: Shades['mid']) =>
    kit.add(new BoxGeometry(w, h, d).translate(x, y, z).applyMatrix4(frame), color);
  put(0, 0, 0, W + 0.02, H + 0.02, 0.02, mid);
  put(0, 0, 0.011, W, H, 0.004, WHITE);
  const width = TEXT.length * 4 - 1;
  [...TEXT].forEach((letter, n) => {
    (LETTERS[letter] ?? '').split(' ').forEach((row, r) => {
      for (const run of row.matchAll(/1+/g)) {
        const from = 4 * n + run.index - width / 2;
        const long = run[0].length;
        put((from + long / 2) * DOT, (2 - r) * DOT, 0.0135, long * DOT, DOT, 0.002, SEAL);
      }
    });
  });
}
