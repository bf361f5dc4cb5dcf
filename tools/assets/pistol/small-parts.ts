// small-parts.ts: what is steel or black on the frame: barrel, spring, levers, pins, trigger, and the muzzle's ring.

import { bar, block, lathe, Manifold, plate, type Solid } from '../solids';
import { BARREL_RADIUS, BORE_Y, FRAME, MUZZLE_X, PORT, ROD_Y, SLIDE } from './measures';
import { slideSection } from './slide';

const RING_HALF = 1; // mm, half the length of the muzzle's ring

export function steel(): Solid {
  return Manifold.union([barrel(), spring(), ...levers(), ...pins()]);
}

/** The tube, and at its back the block that fills the slide's port. */
function barrel(): Solid {
  const tube = lathe(
    [
      [0, 0],
      [0, BARREL_RADIUS],
      [MUZZLE_X - RING_HALF, BARREL_RADIUS],
      [MUZZLE_X - RING_HALF, 0],
    ],
    24,
  ).translate(0, BORE_Y, 0);
  const chamber = bar(slideSection(0.5), PORT.back + 0.4, PORT.front - 0.4, 0.5);
  const inSlide = block([PORT.back, 44, -8], [PORT.front, 70, 20]);
  return tube.add(chamber.intersect(inSlide));
}

/** Seen only while the slide is back. */
function spring(): Solid {
  const coils = 10;
  const [from, to] = [16, 78];
  const pitch = (to - from) / coils;
  const profile = Array.from({ length: coils }, (_, i): [number, number][] => [
    [from + i * pitch, 2.4],
    [from + (i + 0.5) * pitch, 3.7],
  ]).flat();
  return lathe(
    [[from, 0], ...profile, [to, 2.4], [SLIDE.front - 0.6, 2.4], [SLIDE.front - 0.6, 0]],
    8,
  ).translate(0, ROD_Y, 0);
}

function levers(): Solid[] {
  const side = FRAME.half;
  const slideStop = plate(
    [
      [-50, 32.4, 1],
      [-30, 32.4],
      [-12, 31, 1.5],
      [-12, 35, 1.5],
      [-28, 36.8],
      [-50, 36.8, 1],
    ],
    2.6,
    { bevel: 0.6 },
  ).translate(0, 0, -side - 0.7);
  const thumb = [0, 1, 2, 3].map((i) =>
    block([-48.4 + i * 2.6, 32.8, -side - 3.4], [-47 + i * 2.6, 36.4, -side - 1.4], 0.5),
  );
  const release = plate(
    [
      [-42.5, 10.5, 2.4],
      [-34, 11.5, 2.4],
      [-34, 18, 2.4],
      [-42.5, 17, 2.4],
    ],
    2 * side + 2.2,
    { bevel: 0.7 },
  );
  const takedown = plate(
    [
      [0, 30, 1.2],
      [9, 30, 1.2],
      [9, 33, 1.2],
      [0, 33, 1.2],
    ],
    2 * side + 1.6,
    { bevel: 0.5 },
  );
  return [slideStop, ...thumb, release, takedown];
}

/** Through the frame, seen as small discs on both sides. */
function pins(): Solid[] {
  return [
    [-8, 27],
    [-56, 28],
    [-78, 26],
  ].map(([x, y]) => Manifold.cylinder(2 * FRAME.half + 0.8, 1.7, 1.7, 12, true).translate(x, y, 0));
}

export function trigger(): Solid {
  return plate(
    [
      [-20, 27],
      [-8.5, 27],
      [-9.5, 20, 8],
      [-13, 12, 12],
      [-9, 4.6, 1],
      [-12.5, 3.6, 1.2],
      [-18.5, 12, 10],
      [-19.5, 20, 8],
    ],
    7.4,
    { bevel: 1 },
  );
}

/** The tab in the middle of the trigger. */
export function triggerSafety(): Solid {
  return plate(
    [
      [-16, 24],
      [-7.8, 24],
      [-8.6, 19, 8],
      [-11.6, 12, 10],
      [-9.4, 7.4, 0.8],
      [-16, 10],
    ],
    2.6,
    { bevel: 0.5 },
  );
}

/** The muzzle's crown with the dark of the bore in it. */
export function muzzleRing(): Solid {
  const [back, front] = [MUZZLE_X - RING_HALF, MUZZLE_X + RING_HALF];
  return lathe(
    [
      [back, 0],
      [back, BARREL_RADIUS],
      [front - 0.7, BARREL_RADIUS],
      [front, BARREL_RADIUS - 0.7],
      [front, 5.4],
      [front - 0.9, 4.5],
      [back + 0.3, 4.5],
      [back + 0.3, 0],
    ],
    24,
  ).translate(0, BORE_Y, 0);
}
