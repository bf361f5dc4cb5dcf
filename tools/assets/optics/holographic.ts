// holographic.ts: a sight with a wide window under a hood, and its battery across the front.

import {
  bar,
  block,
  bothSides,
  type Corner,
  cut,
  gap,
  join,
  plate,
  rod,
  row,
  type Solid,
} from '../guns/shapes';
import { crossBolt, foot, lever } from './mount';
import { aroundMiddle, FACETS, flatLens, LENS_HEIGHT, writeOptic } from './optic-file';

const BACK = -41.5;
const FRONT = 41.5;
const WINDOW = { x: -4, half: 16, high: 13, corner: 4 };
const RIM = 2.6;
const HOOD = { from: -14, to: 26 };
const DECK = LENS_HEIGHT - WINDOW.high - 1;

export function make(): Promise<Uint8Array> {
  const { x, half, high, corner } = WINDOW;
  return writeOptic({
    body: [foot({ from: BACK, to: FRONT - 8, top: 8 }), housing(), hood(), battery()],
    fittings: [lever(-26, 8, 5), ...crossBolt(-14, 5), ...buttons(), guards()],
    lens: flatLens(x, aroundMiddle(half, high, corner)),
  });
}

function housing(): Solid {
  const side: Corner[] = [
    [BACK, 6],
    [FRONT - 10, 6],
    [FRONT - 10, DECK],
    [BACK + 8, DECK, 2],
    [BACK, DECK - 5, 3],
  ];
  return plate(side, 32, { edge: 2 });
}

/** A bent sheet around the window, cut away above so that it looks light. */
function hood(): Solid {
  const { half, high, corner } = WINDOW;
  const frame = (grow: number): Corner[] =>
    aroundMiddle(half + grow, high + grow, corner + grow).map(([z, y, r]) => [z, y + LENS_HEIGHT, r]);
  const shell = bar(frame(RIM), HOOD.from, HOOD.to, 0.9, 0);
  const way = bar(frame(0), HOOD.from - 5, HOOD.to + 5, 0, 0);
  const slant = gap([0, 0, -40], [30, 40, 40])
    .rotate(0, 0, 24)
    .translate(HOOD.to - 1, LENS_HEIGHT - 2, 0);
  return cut(shell, way, slant);
}

/** A tube across the front, its cap on the left. */
function battery(): Solid {
  const tube = rod(-17, 17, 7.4, { facets: FACETS, edge: 1.2 }).rotate(0, 90, 0);
  return tube.translate(FRONT - 7.5, 9.4, 0);
}

function guards(): Solid {
  const cap = rod(0, 4, 7.9, { facets: FACETS, edge: 1 });
  const grips = row(gap([-1, -0.5, 7.2], [5, 0.5, 9]), 1, [0, 0, 0]);
  const notched = cut(cap, join(Array.from({ length: 12 }, (_, i) => grips[0].rotate(30 * i, 0, 0))));
  return notched.rotate(0, 90, 0).translate(FRONT - 8, 9.4, -16);
}

/** Up, down and off, at the rear where the thumb finds them. */
function buttons(): Solid[] {
  const key = rod(-1, 1.6, 2.8, { facets: 16, edge: 0.6 });
  const keys = row(key.rotate(0, 180, 0).translate(BACK + 1.6, 9, -7), 3, [0, 0, 7]);
  const adjusters = bothSides(
    rod(-1, 1, 2.4, { facets: 16, edge: 0.4 })
      .rotate(0, -90, 0)
      .translate(20, DECK - 5, 16),
  );
  return [...keys, adjusters, block([HOOD.from + 4, 5, 15], [HOOD.from + 18, 11, 16.8], 0.6)];
}
