// item-launcher.ts: a white box with a mouth wide enough for anything, carried by a handle under its rear end. The
// screen above the hand looks up to the eye; bands of light run along both flanks.

import { ridges } from './checkering';
import { screw, trigger } from './fittings';
import { type GunPart, type GunParts, writeGun } from './gun-file';
import {
  block,
  bothSides,
  type Corner,
  carved,
  carvedUp,
  cut,
  gap,
  join,
  plate,
  rod,
  row,
  type Solid,
  turned,
} from './shapes';

const BACK = -60; // mm from the grip
const MUZZLE = 660;
const NECK = { from: 452, to: 486 }; // between the body and the head
const HALF = 42;
const AXIS = 41; // height of the bore
const BORE = 33;
const BAND = { from: 70, to: 424, bottom: 57, top: 62.5 }; // of light
const SCREEN = { half: 25, y: 40, tilt: 17 }; // degrees up to the eye

export function make(): Promise<Uint8Array> {
  return writeGun('itemgun', parts(), { keychain: [196, 6, -HALF] });
}

export function parts(): GunParts<'itemgun'> {
  return {
    shell: join(body(), head(), keel()),
    frame: [neck(), topPlate(), bezel(), fixings()],
    grip: grip(),
    trigger: trigger(52, -10, 26, 9),
    bore: bore(),
    strip: bands(0.5),
    screen: tilted(block([-1.2, -SCREEN.half, -SCREEN.half], [0.8, SCREEN.half, SCREEN.half], 0)),
  };
}

// ---- the white shell

function body(): Solid {
  const whole = carved(
    [
      { x: BACK + 12, top: 74, bottom: 6, half: 34, round: 13 },
      { x: -24, top: 82, bottom: 0, half: 40, round: 15 },
      { x: 40, top: 85, bottom: -3, half: HALF, round: 16 },
      { x: 410, top: 85, bottom: -3, half: HALF, round: 16 },
      { x: NECK.from, top: 79, bottom: 3, half: 38, round: 18 },
    ],
    { edge: 2.4, round: 4 },
  );
  const seams = [150, 318].map((x) => cut(gap([x, -20, -60], [x + 1.6, 100, 60]), shrunk(1.2)));
  const vents = row(gap([334, 12, HALF - 3], [339, 44, 60]), 6, [12, 0, 0]);
  return cut(
    whole,
    join(seams),
    bothSides(join(vents)),
    bands(0, 2),
    tilted(gap([-60, -70, -70], [-1, 70, 70])), // or its roof would hide the screen
  );
}

/** The body as it is between its ends, `by` mm smaller on all sides. */
const shrunk = (by: number): Solid =>
  carved(
    [
      { x: 40, top: 85 - by, bottom: by - 3, half: HALF - by, round: 16 - by },
      { x: 410, top: 85 - by, bottom: by - 3, half: HALF - by, round: 16 - by },
    ],
    { edge: 0, round: 4 },
  );

/** Its mouth opens a little towards the front. */
function head(): Solid {
  const whole = carved(
    [
      { x: NECK.to, top: 80, bottom: 2, half: 39, round: 18 },
      { x: NECK.to + 26, top: 87, bottom: -5, half: 46, round: 18 },
      { x: MUZZLE - 30, top: 90, bottom: -8, half: 49, round: 20 },
      { x: MUZZLE, top: 88, bottom: -6, half: 47, round: 20 },
    ],
    { edge: 2.4, round: 4 },
  );
  const flutes = row(gap([NECK.to + 44, AXIS - 2, 44], [NECK.to + 128, AXIS + 2, 60]), 3, [0, 13, 0]);
  return cut(whole, mouth(1), bothSides(join(flutes).translate(0, -13, 0)));
}

/** From the handle's foot forward and up again: it keeps the hand from what flies by. */
function keel(): Solid {
  const side: Corner[] = [
    [-32, 10],
    [-36, -100],
    [-45, -106, 5],
    [-38, -124, 12],
    [150, -124, 26],
    [318, 8],
  ];
  const opening: Corner[] = [
    [6, -8, 12],
    [-4, -102, 12],
    [140, -102, 18],
    [252, -8, 10],
  ];
  return plate(side, 36, { edge: 4, holes: [opening] });
}

// ---- what is dark

const neck = () =>
  join(
    carved([
      { x: NECK.from - 8, top: 72, bottom: 10, half: 32, round: 18 },
      { x: NECK.to + 8, top: 72, bottom: 10, half: 32, round: 18 },
    ]),
    row(
      carved(
        [
          { x: NECK.from + 5, top: 76, bottom: 6, half: 35.4, round: 18 },
          { x: NECK.from + 10, top: 76, bottom: 6, half: 35.4, round: 18 },
        ],
        { edge: 1 },
      ),
      3,
      [9.5, 0, 0],
    ),
  );

/** Ribbed, for the other hand to press it down. */
function topPlate(): Solid {
  const flat = block([176, 80, -15], [304, 89, 15], 2);
  return cut(flat, join(row(gap([186, 87.6, -30], [190, 95, 30]), 12, [9.4, 0, 0])));
}

/** Around the screen. */
function bezel(): Solid {
  const { half } = SCREEN;
  const plain = block([-6, -half - 6, -half - 6], [14, half + 6, half + 6], 2);
  return tilted(cut(plain, gap([-12, -half, -half], [-0.4, half, half])));
}

function fixings(): Solid {
  const screws = [
    [4, 16],
    [4, 64],
    [424, 14],
  ].map(([x, y]) => screw(x, y, HALF - 1.6, 3.2));
  const loop = turned(
    [
      [-1.6, 2.4],
      [-1.6, 6],
      [1.6, 6],
      [1.6, 2.4],
    ],
    12,
  );
  const eye = join(loop.rotate(0, 90, 0), rod(-1, 5, 2.6, { facets: 8 }).rotate(0, 90, 0));
  return join(bothSides(join(screws)), eye.translate(196, 6, -HALF));
}

function grip(): GunPart {
  const post = carvedUp(
    [
      { y: -104, front: 7, back: -49, half: 19.6, round: 11, behind: 14, lean: 3 },
      { y: -78, front: 10, back: -48, half: 21, round: 12, behind: 15, lean: 5 },
      { y: -48, front: 13, back: -45, half: 21, round: 12, behind: 15, lean: 5 },
      { y: -16, front: 15, back: -43, half: 20.4, round: 11, behind: 14 },
    ],
    { between: 1, edge: 2.4 },
  );
  return { body: post, ridges: ridges({ from: -34, to: 0, bottom: -92, top: -30, lean: 0.1 }, post) };
}

// ---- the mouth

/** What is hollow; `room` mm wider than its lining. */
const mouth = (room: number): Solid =>
  turned(
    [
      [MUZZLE - 118, 0],
      [MUZZLE - 118, BORE + room],
      [MUZZLE - 12, BORE + room],
      [MUZZLE + 2, BORE + 7 + room],
      [MUZZLE + 2, 0],
    ],
    32,
  ).translate(0, AXIS, 0);

/** Dark, with rings that catch the light. */
function bore(): Solid {
  const lining = turned(
    [
      [MUZZLE - 122, 0],
      [MUZZLE - 122, BORE + 3],
      [MUZZLE - 10, BORE + 3],
      [MUZZLE - 1.4, BORE + 7],
      [MUZZLE - 1.4, BORE + 5],
      [MUZZLE - 12, BORE],
      [MUZZLE - 40, BORE],
      [MUZZLE - 41, BORE - 3],
      [MUZZLE - 46, BORE - 3],
      [MUZZLE - 47, BORE],
      [MUZZLE - 74, BORE],
      [MUZZLE - 75, BORE - 3],
      [MUZZLE - 80, BORE - 3],
      [MUZZLE - 81, BORE],
      [MUZZLE - 112, BORE],
      [MUZZLE - 112, 0],
    ],
    32,
  );
  return lining.translate(0, AXIS, 0);
}

// ---- what shines

/** Along both flanks, `out` mm proud of them; `deep` mm more for the groove that they lie in. */
function bands(out: number, deep = 0): Solid {
  const { from, to, bottom, top } = BAND;
  const room = deep > 0 ? 0.4 : 0;
  return bothSides(
    block(
      [from - room, bottom - room, HALF - 2 - deep / 4],
      [to + room, top + room, HALF + (deep > 0 ? 9 : out)],
      deep > 0 ? 0 : 0.4,
    ),
  );
}

/** Built about the screen's middle, and leant back with it. */
const tilted = (part: Solid): Solid => part.rotate(0, 0, -SCREEN.tilt).translate(BACK + 14.2, SCREEN.y, 0);
