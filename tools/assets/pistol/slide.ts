// slide.ts: the steel slide with its serrations and its port, and the two sights on it.

import { bar, block, type Corner, lathe, Manifold, plate, type Solid, slab } from '../solids';
import {
  BARREL_RADIUS,
  BORE_Y,
  FRONT_SIGHT_X,
  PORT,
  REAR_SIGHT_X,
  ROD_Y,
  SIGHT_TOP,
  SLIDE,
} from './measures';

/** Upright sides, a broad slope that takes the light from above, a flat top. `inset` makes it smaller all round. */
export function slideSection(inset = 0): Corner[] {
  const half = SLIDE.half - inset;
  const top = SLIDE.top - inset;
  const right: Corner[] = [
    [half - 0.7, SLIDE.bottom],
    [half, SLIDE.bottom + 0.7],
    [half, 54.4],
    [half - 1.1, 56.4],
    [7.6 - inset * 0.5, top],
  ];
  return [...right, ...right.map(([z, y]): Corner => [-z, y]).reverse()];
}

export function slide(): Solid {
  const cut = blank().subtract(
    Manifold.union([
      ...inside(),
      ...port(),
      ...serrations(-83.5, 8, 3.6),
      ...serrations(51, 5, 3.6),
      ...sidePanels(),
      ...topGrooves(),
      ...backPlate(),
    ]),
  );
  return Manifold.union([cut, ...sightDots()]);
}

/** The bar with its ends shaped: broad bevels at the back, a nose that slips into a holster. */
function blank(): Solid {
  const { back, front, bottom, top, half } = SLIDE;
  const side: Corner[] = [
    [back, bottom + 1],
    [back + 1, bottom],
    [front - 5, bottom],
    [front, bottom + 5],
    [front, top - 1.6],
    [front - 1.6, top],
    [back + 3.4, top],
    [back, top - 3.8],
  ];
  const right: Corner[] = [
    [back, half - 2],
    [back + 2, half],
    [front - 11, half],
    [front - 1.2, half - 3.4],
    [front, half - 4.6],
  ];
  const above = [...right, ...right.map(([x, z]): Corner => [x, -z]).reverse()];
  return bar(slideSection(), back, front)
    .intersect(plate(side, 40))
    .intersect(slab(above, 30, 70));
}

/** Room for the barrel, the spring under it and the frame's rails. */
function inside(): Solid[] {
  const room: Corner[] = [
    [-8.4, 30],
    [8.4, 30],
    [8.4, 56],
    [5.6, 59],
    [-5.6, 59],
    [-8.4, 56],
  ];
  return [bar(room, PORT.back, 76), hole(BORE_Y, BARREL_RADIUS + 0.5, 24), hole(ROD_Y, 4.3, 14)];
}

/** Through the front wall, its rim broken. */
function hole(y: number, radius: number, facets: number): Solid {
  const { front } = SLIDE;
  return lathe(
    [
      [60, 0],
      [60, radius],
      [front - 0.8, radius],
      [front + 0.2, radius + 1],
      [front + 0.2, 0],
    ],
    facets,
  ).translate(0, y, 0);
}

/** Open to the right and over the top, with a bevelled rim. */
function port(): Solid[] {
  const { back, front, bottom } = PORT;
  const opening = block([back, bottom, -2.5], [front, 70, 20]);
  const rim = plate(
    [
      [back - 0.9, bottom - 0.9],
      [front + 0.9, bottom - 0.9],
      [front + 0.9, 70],
      [back - 0.9, 70],
    ],
    4,
    { bevel: 1.8 },
  ).translate(0, 0, SLIDE.half + 1.1);
  const extractor = block([back - 17, bottom + 0.4, SLIDE.half - 0.5], [back - 1.8, bottom + 1.1, 20]);
  return [opening, rim, extractor, extractor.translate(0, 3.4, 0)];
}

const LEAN = 0.24; // x of the height: the grooves lean toward the muzzle

/** Grooves across both sides, with sloping flanks. */
function serrations(from: number, count: number, pitch: number): Solid[] {
  const [low, high] = [SLIDE.bottom + 2.6, SLIDE.top + 2];
  const lean = (high - low) * LEAN;
  const groove = plate(
    [
      [0, low],
      [2.3, low],
      [2.3 + lean, high],
      [lean, high],
    ],
    3,
    { bevel: 0.75 },
  );
  const side = SLIDE.half + 0.55;
  return Array.from({ length: count }, (_, i) => groove.translate(from + i * pitch, 0, 0)).flatMap((cut) => [
    cut.translate(0, 0, side),
    cut.translate(0, 0, -side),
  ]);
}

/** A long shallow field on each side, between the two sets of grooves. */
function sidePanels(): Solid[] {
  const field = plate(
    [
      [-46, 42],
      [43, 42],
      [45.6, 48],
      [-44.4, 48],
    ],
    3,
    { bevel: 0.7 },
  );
  return [field.translate(0, 0, SLIDE.half + 0.9), field.translate(0, 0, -SLIDE.half - 0.9)];
}

/** Fine lines between the sights keep the light out of the aiming eye. */
function topGrooves(): Solid[] {
  const groove = bar(
    [
      [-0.7, SLIDE.top + 0.3],
      [0, SLIDE.top - 0.6],
      [0.7, SLIDE.top + 0.3],
    ],
    -62,
    70,
  );
  return [-5, -3, -1, 1, 3, 5].map((z) => groove.translate(0, 0, z));
}

/** The plate that closes the back: its seam, and the striker's hole. */
function backPlate(): Solid[] {
  const { back } = SLIDE;
  const seam = block([back - 2, 37, -7.6], [back + 0.9, 57.4, 7.6]).subtract(
    block([back - 3, 36, -6.6], [back + 2, 56.4, 6.6]),
  );
  const striker = lathe(
    [
      [back - 1, 0],
      [back - 1, 4.2],
      [back + 1.2, 2.6],
      [back + 2.6, 2.6],
      [back + 2.6, 0],
    ],
    16,
  );
  return [seam, striker.translate(0, 50, 0)];
}

/** Bright steel pegs in the dark sights, for the aiming eye: two behind, one in front. */
function sightDots(): Solid[] {
  const peg = (x: number, y: number, z: number, radius: number) =>
    lathe(
      [
        [0, 0],
        [0, radius],
        [3, radius],
        [3, 0],
      ],
      12,
    )
      .rotate(0, 0, -30) // their faces look up a little, into the light
      .translate(x, y, z);
  const rear = REAR_SIGHT_X - REAR_SIGHT_HALF;
  return [
    peg(rear, SIGHT_TOP - 2.2, 5.4, 1.05),
    peg(rear, SIGHT_TOP - 2.2, -5.4, 1.05),
    peg(FRONT_SIGHT_X - FRONT_SIGHT_HALF, SIGHT_TOP - 2.1, 0, 1.25),
  ];
}

const REAR_SIGHT_HALF = 6.5; // mm along the slide
const FRONT_SIGHT_HALF = 3.6;
const SIGHT_FOOT = SLIDE.top - 0.6;

export function rearSight(): Solid {
  const [back, front] = [REAR_SIGHT_X - REAR_SIGHT_HALF, REAR_SIGHT_X + REAR_SIGHT_HALF];
  const body = plate(
    [
      [back, SIGHT_FOOT],
      [front, SIGHT_FOOT],
      [front, SIGHT_FOOT + 2],
      [front - 5.5, SIGHT_TOP],
      [back + 0.8, SIGHT_TOP],
      [back, SIGHT_TOP - 0.8],
    ],
    21,
    { bevel: 0.5 },
  );
  const notch = block([back - 1, SIGHT_TOP - 3.4, -2.1], [front + 1, SIGHT_TOP + 1, 2.1]);
  return body.subtract(notch);
}

export function frontSight(): Solid {
  const [back, front] = [FRONT_SIGHT_X - FRONT_SIGHT_HALF, FRONT_SIGHT_X + FRONT_SIGHT_HALF];
  return plate(
    [
      [back, SIGHT_FOOT],
      [front, SIGHT_FOOT],
      [front, SIGHT_FOOT + 1.5],
      [front - 3, SIGHT_TOP],
      [back + 0.7, SIGHT_TOP],
      [back, SIGHT_TOP - 0.7],
    ],
    3.8,
    { bevel: 0.3 },
  );
}
