// engraving.ts: letters and numbers on a gun, cut in and filled with paint.

import { gap, join, type Solid } from './shapes';

/** Strokes of a letter over the nine keys of a telephone: 1 is its upper left corner, 9 its lower right one. */
const LETTERS: Readonly<Record<string, readonly string[]>> = {
  '0': ['13971'],
  '1': ['28'],
  '2': ['136479'],
  '3': ['1397', '56'],
  '4': ['146', '39'],
  '5': ['314697'],
  '6': ['317964'],
  '7': ['138'],
  '8': ['13971', '46'],
  '9': ['641397'],
  A: ['7139', '46'],
  C: ['3179'],
  E: ['3179', '46'],
  F: ['317', '46'],
  L: ['179'],
  I: ['28'],
  M: ['71539'],
  R: ['713649'],
  S: ['314697'],
  X: ['19', '37'],
  '-': ['46'],
  '.': ['88'],
};

/** Filled engraving on the side at Z = `face`, read from its lower corner at X and Y on. `high`: mm of a letter. */
export function engraving(text: string, x: number, y: number, face: number, high = 3): Solid {
  const wide = high * 0.55;
  const key = (name: string): [number, number] => {
    const n = Number(name) - 1;
    return [((n % 3) / 2) * wide, (1 - Math.floor(n / 3) / 2) * high];
  };
  const strokes = [...text].flatMap((letter, i) =>
    (LETTERS[letter] ?? []).flatMap((line) =>
      [...line]
        .slice(1)
        .map((to, k) => stroke(key(line[k]), key(to), high * 0.13, k > 0).translate(i * wide * 1.55, 0, 0)),
    ),
  );
  return join(strokes)
    .rotate(0, face < 0 ? 180 : 0, 0)
    .translate(x, y, face);
}

/** A thin bar that stands as little out of its face as paint does. `goesOn`: the stroke before it fills the corner. */
function stroke(
  [ax, ay]: [number, number],
  [bx, by]: [number, number],
  thick: number,
  goesOn: boolean,
): Solid {
  const length = Math.hypot(bx - ax, by - ay);
  return gap(
    [goesOn ? thick / 2 + 0.01 : -thick / 2, -thick / 2, -0.5],
    [length + thick / 2, thick / 2, 0.06],
  )
    .rotate(0, 0, (Math.atan2(by - ay, bx - ax) * 180) / Math.PI)
    .translate(ax, ay, 0);
}
