// red-dot.ts: an open reflex sight: a hoop with a lens at the front of a low housing, small enough for a pistol's slide.

import {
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
  turned,
} from '../guns/shapes';
import { crossBolt, foot } from './mount';
import { aroundMiddle, FACETS, flatLens, LENS_HEIGHT, writeOptic } from './optic-file';

const BACK = -38;
const FRONT = 38;
const LENS = { x: 26, radius: 13 };
const RIM = 2.6;
const HALF = LENS.radius + RIM;
const HOOP = { from: 20, to: 33 };
const DECK = 12; // height of the housing before the eye

export function make(): Promise<Uint8Array> {
  const { x, radius } = LENS;
  return writeOptic({
    body: [foot({ from: BACK, to: FRONT, top: 8 }), housing(), hoop(), fences()],
    fittings: [...crossBolt(-24, 5), ...crossBolt(14, 5), ...buttons(), emitter()],
    lens: flatLens(x, aroundMiddle(radius, radius, radius * 0.999)),
  });
}

function housing(): Solid {
  const side: Corner[] = [
    [BACK, 6],
    [FRONT - 2, 6],
    [FRONT - 2, 15, 2],
    [HOOP.from, 17, 2],
    [HOOP.from - 8, DECK, 3],
    [BACK + 20, DECK, 3],
    [BACK + 14, DECK + 3, 2],
    [BACK + 2, DECK + 3, 3],
  ];
  return plate(side, 2 * HALF - 4, { edge: 1.6 });
}

/** Round above, straight where it stands on the housing. */
function hoop(): Solid {
  const { from, to } = HOOP;
  const outer = rod(from, to, HALF, { facets: FACETS, edge: 0.8 }).translate(0, LENS_HEIGHT, 0);
  const feet = block([from, 8, -HALF], [to, LENS_HEIGHT, HALF], 0.8);
  return cut(join(outer, feet), bore());
}

/** It opens to the front, so that its far edge stays behind its near one. */
function bore(): Solid {
  const { radius } = LENS;
  const profile: [number, number][] = [
    [HOOP.from - 2, 0],
    [HOOP.from - 2, radius],
    [LENS.x, radius],
    [HOOP.to + 2, radius + 1.2],
    [HOOP.to + 2, 0],
  ];
  return turned(profile, FACETS).translate(0, LENS_HEIGHT, 0);
}

/** They guard the lens and fall away to the rear. */
function fences(): Solid {
  const side: Corner[] = [
    [HOOP.from + 2, 10],
    [HOOP.from + 2, LENS_HEIGHT + 4, 1],
    [HOOP.from - 4, LENS_HEIGHT - 2, 8],
    [-8, DECK + 1, 3],
    [-12, 10],
  ];
  return bothSides(plate(side, 2.4, { edge: 0.7 }).translate(0, 0, HALF - 1.2));
}

/** Brighter and darker, on the left; the battery's lid with a coin slot on the right. */
function buttons(): Solid[] {
  const lid = cut(rod(-1, 2, 6.4, { facets: FACETS, edge: 0.7 }), gap([1.2, -4, -0.8], [3, 4, 0.8]));
  const key = rod(-1, 1.5, 2.6, { facets: 12, edge: 0.6 });
  return [
    lid.rotate(0, -90, 0).translate(0, 9, HALF - 2),
    ...row(key.rotate(0, 90, 0).translate(-6, 10, 2 - HALF), 2, [8, 0, 0]),
  ];
}

/** The lamp that throws the dot on the lens. */
function emitter(): Solid {
  return block([BACK + 6, DECK + 2, -3], [BACK + 12, DECK + 4.4, 3], 0.8);
}
