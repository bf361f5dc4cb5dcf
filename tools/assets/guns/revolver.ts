// revolver.ts: a heavy six-shooter of bright steel with a vented rib along its barrel and a rubber grip.

import { checkering } from './checkering';
import { engraving } from './engraving';
import { pin, rail, screw, underRail } from './fittings';
import { type GunParts, writeGun } from './gun-file';
import {
  bar,
  block,
  bothSides,
  type Corner,
  carvedUp,
  cut,
  gap,
  join,
  plate,
  rod,
  row,
  type Solid,
  strap,
  turned,
} from './shapes';

const BORE = 32; // mm above the grip
const SIGHT = BORE + 20;
const RAIL = BORE + 16; // its top
const BUTT = -85;
const MUZZLE = 235;

const CYLINDER = { back: 15, front: 59, radius: 22 };
const AXIS = BORE - 0.56 * CYLINDER.radius; // of the cylinder: the game draws its cartridges so far from it
const WINDOW = { back: 12, front: 60, bottom: AXIS - 23.2, top: AXIS + 22.8 };
const FRAME = { half: 7.6, bottom: WINDOW.bottom - 6, front: 73 };
const LUG = { bottom: AXIS - 9.4, front: 228 }; // the weight below the barrel
const ROD = { front: 138, radius: 2.6 }; // it pushes the cases out
const UNDER = LUG.bottom - 6; // of the lower rail

// Pins, about which the game turns them.
const TRIGGER = { x: 7, y: -6.4 };
const HAMMER = { x: -15, y: 13 };

export function make(): Promise<Uint8Array> {
  return writeGun('revolver', parts(), {
    'optic-mount': [56, RAIL, 0],
    'under-mount': [218, UNDER, 0],
  });
}

export function parts(): GunParts<'revolver'> {
  return {
    frame: [frame(), lug(), rib(), latch()],
    crane: crane(),
    barrel: barrel(),
    cylinder: cylinder(),
    trigger: trigger(),
    hammer: hammer(),
    'trigger-guard': triggerGuard(),
    grip: { body: grip(), ridges: checkering(PALM, grip()) },
    'top-rail': rail(20, 96, RAIL, 5.4),
    'under-rail': underRail(164, 220, UNDER, 8),
    'rear-sight': rearSight(),
    'sight-base': sightBase(),
    'front-sight': frontSight(),
    pins: pins(),
    marks: marks(),
    recess: recess(),
  };
}

// ---- frame

/** One piece around the cylinder. Behind it a shield flares out on both sides and keeps the cartridges in. */
function frame(): Solid {
  const { half, bottom, front } = FRAME;
  const side: Corner[] = [
    [66, bottom, 9],
    [front, 1, 7],
    [front, RAIL - 1.6, 2],
    [-8, RAIL - 1.6, 2],
    [-9, 40, 5],
    [-18, 27, 16],
    [-33, 20, 9],
    [-36, 9, 3],
    [-30, 4, 4],
    [-32, -30],
    [-22, -30],
    [-16, bottom],
  ];
  const window: Corner[] = [
    [WINDOW.back, WINDOW.bottom, 3],
    [WINDOW.front, WINDOW.bottom, 3],
    [WINDOW.front, WINDOW.top, 2],
    [WINDOW.back, WINDOW.top, 2],
  ];
  const body = plate(side, 2 * half, { edge: 1.3, holes: [window] });
  const shield = turned([
    [-14, 0],
    [-14, 7],
    [-5, 8.8],
    [0.6, 11],
    [4.2, 14],
    [6.4, 17.6],
    [7.4, 20.2],
    [8.4, 21],
    [WINDOW.back - 0.8, 21],
    [WINDOW.back, 20.2],
    [WINDOW.back, 0],
  ]).translate(0, AXIS, 0);
  const hammerSlot = plate(
    [
      [-60, 19],
      [-26, 19],
      [-12, 15],
      [-7, 24],
      [-7, 80],
      [-60, 80],
    ],
    7.8,
    { edge: 0 },
  );
  const seam = strap(
    [
      [5, -7],
      [4, 4, 4],
      [-8, 9, 8],
      [-24, 8],
    ],
    0.5,
    2,
    0,
  ).translate(0, 0, half);
  const shoulder = turned([
    [WINDOW.front, 0],
    [WINDOW.front, 10.6],
    [WINDOW.front + 0.8, 11.4],
    [front - 4, 11.4],
    [front + 3, 8.9],
    [front + 3, 0],
  ]).translate(0, BORE, 0);
  return cut(join(body, shield, shoulder), hammerSlot, seam, craneRoom());
}

/** It wraps the barrel and thins out downwards, open on the left where the ejector rod swings out. */
function lug(): Solid {
  const section = bar(
    [
      [-5.4, LUG.bottom, 5],
      [5.4, LUG.bottom, 5],
      [8.5, BORE - 4, 10],
      [8.5, BORE, 0],
      [-8.5, BORE, 0],
      [-8.5, BORE - 4, 10],
    ],
    62,
    LUG.front + 20,
    0,
    0,
  );
  const side = plate(
    [
      [60, -20],
      [LUG.front - 6, -20],
      [LUG.front - 6, LUG.bottom, 9],
      [LUG.front, BORE - 8, 4],
      [LUG.front, BORE + 1],
      [60, BORE + 1],
    ],
    40,
    { edge: 0 },
  );
  return cut(section.intersect(side), craneRoom());
}

/** Along the top, with windows through which hot air leaves. */
function rib(): Solid {
  const [from, to] = [70, MUZZLE - 7];
  const top = BORE + 12.4;
  const strip = block([from, BORE + 5, -3.8], [to, top, 3.8], 0.8);
  const vent = plate(
    [
      [106, BORE + 8.4, 1],
      [122, BORE + 8.4, 1],
      [124, top - 2, 0.8],
      [108, top - 2, 0.8],
    ],
    20,
    { edge: 0 },
  );
  return cut(strip, row(vent, 4, [23, 0, 0]));
}

/** Pushed forward by the thumb, it lets the cylinder out. */
function latch(): Solid {
  const body = plate(
    [
      [-19, AXIS - 3, 3],
      [-6, AXIS - 4.4, 3],
      [-4, AXIS + 4, 3],
      [-17, AXIS + 5, 3],
    ],
    7,
    { edge: 1.2 },
  ).translate(0, 0, -9.4);
  const grooves = row(gap([-17, AXIS - 8, -15], [-16, AXIS + 8, -12.3]), 5, [2.2, 0, 0]);
  return cut(body, grooves);
}

function barrel(): Solid {
  return turned([
    [WINDOW.front, 5.8],
    [WINDOW.front, 8.5],
    [MUZZLE - 1.4, 8.5],
    [MUZZLE, 7.3],
    [MUZZLE, 6.7],
    [MUZZLE - 1.2, 5.5],
    [MUZZLE - 60, 5.5],
    [MUZZLE - 60, 0],
    [WINDOW.front + 8, 0],
    [WINDOW.front + 8, 5.4],
  ]).translate(0, BORE, 0);
}

// ---- cylinder

/** Fluted between its six chambers, with the notches that stop it. The game draws the cartridges. */
function cylinder(): Solid {
  const { back, front, radius } = CYLINDER;
  const body = rod(back, front, radius, { facets: 36, edge: 1 });
  const flute = turned([
    [back + 16, 0],
    [back + 17.6, 2.6],
    [back + 20, 4.2],
    [back + 24, 5],
    [front + 9, 5],
    [front + 9, 0],
  ]).translate(0, radius + 1.9, 0);
  const notch = gap([back + 5, radius - 1, -1.9], [back + 10.5, radius + 2, 1.9]);
  const around = (piece: Solid, angle: number) =>
    Array.from({ length: 6 }, (_, i) => piece.rotate(60 * i + angle, 0, 0));
  return cut(body, around(flute, 30), around(notch, 8)).translate(0, AXIS, 0);
}

/** The arm on which the cylinder swings out, and the rod that pushes the cases out. */
function crane(): Solid {
  const { front, radius } = ROD;
  const arm = bar(craneSection(0.25), WINDOW.front + 0.6, 69, 0.6, 0.6);
  const ejector = rod(66, front, radius).translate(0, AXIS, 0);
  const knob = rod(front - 10, front + 3, radius + 0.7, { edge: 0.9 }).translate(0, AXIS, 0);
  return join(arm, ejector, knob);
}

function craneSection(gapAround: number): Corner[] {
  const g = gapAround;
  return [
    [-FRAME.half, WINDOW.bottom + 1 + g],
    [1 - g, WINDOW.bottom + 1 + g, 3],
    [5.4 - g, AXIS - 6, 5],
    [4.4 - g, AXIS + 3.4 - g, 4],
    [-FRAME.half, AXIS + 3.4 - g],
  ];
}

/** What frame and lug leave free for it: it goes out to the left. */
function craneRoom(): Solid {
  const [, low, bend, high] = craneSection(0);
  const forArm = bar([[-30, WINDOW.bottom + 1], low, bend, high, [-30, AXIS + 3.4]], 50, 69.3, 0, 0);
  const { front, radius } = ROD;
  const forRod = plate(
    [
      [50, AXIS - radius - 1.2],
      [front + 12, AXIS - radius - 1.2, 4],
      [front + 12, AXIS + radius + 1.6, 4],
      [50, AXIS + radius + 1.6],
    ],
    20,
    { edge: 0, corner: 0 },
  ).translate(0, 0, -6.4);
  return join(forArm, forRod);
}

// ---- what moves in the frame: the hidden ends reach so far that each pin is the middle of its box

function trigger(): Solid {
  const { x, y } = TRIGGER;
  const blade = plate(
    [
      [x - 6, y + 4],
      [x + 5, y + 4],
      [x + 4.4, y - 7, 12],
      [x + 2, y - 16, 12],
      [x + 7.6, y - 25, 1.4],
      [x + 5, y - 26.4, 1.4],
      [x - 4, y - 18, 12],
    ],
    8,
    { edge: 1.6, corner: 0.8 },
  );
  return join(blade, counterweight(blade, x, y, -4));
}

/** A grooved spur for the thumb, and the firing pin's face. */
function hammer(): Solid {
  const { x, y } = HAMMER;
  const side: Corner[] = [
    [x - 9, y - 2],
    [x + 4, y - 2],
    [x + 7.4, BORE - 4, 3],
    [x + 6.4, BORE + 6, 2],
    [x - 3, BORE + 9.4, 5],
    [x - 12, BORE + 9, 8],
    [x - 22, BORE + 11, 2],
    [x - 23, BORE + 7.6, 2],
    [x - 14, BORE + 3, 8],
    [x - 9, BORE - 6, 9],
  ];
  const body = plate(side, 6.6, { edge: 0.9 });
  const spur = plate(side, 10, { edge: 1.4 }).intersect(gap([x - 40, BORE + 4, -9], [x - 11, BORE + 30, 9]));
  const grooves = row(gap([x - 20.6, BORE + 9.2, -9], [x - 19.8, BORE + 30, 9]), 4, [2, -0.35, 0]);
  const whole = cut(join(body, spur), grooves);
  return join(whole, counterweight(whole, x, y, 0));
}

/** Thin bars inside the frame that reach as far to the other sides as the piece does to its own. */
function counterweight(piece: Solid, x: number, y: number, lean: number): Solid {
  const { min, max } = piece.boundingBox();
  const [wide, tall] = [Math.max(x - min[0], max[0] - x), Math.max(y - min[1], max[1] - y)];
  const upright = gap(
    [x + lean - 1, y - (max[1] - y >= tall ? tall : 0), -1],
    [x + lean + 1, y + (y - min[1] >= tall ? tall : 0), 1],
  );
  const level = gap(
    [x - (max[0] - x >= wide ? wide : 0), y - 1, -1],
    [x + (x - min[0] >= wide ? wide : 0), y + 1, 1],
  );
  return join(upright, level);
}

function triggerGuard(): Solid {
  return strap(
    [
      [56, FRAME.bottom + 3],
      [58, -38, 21],
      [2, -38, 26],
      [-18, -14],
    ],
    3.4,
    9.6,
    1,
  );
}

// ---- grip

/** Where the palm presses. */
const PALM: readonly Corner[] = [
  [-50, -42],
  [-27, -42],
  [-48, -92],
  [-74, -92],
];

/** Rubber with hollows for the fingers. */
function grip(): Solid {
  return carvedUp(
    [
      { y: -106, front: -44, back: BUTT, half: 14.6, round: 9, behind: 12 },
      { y: -98, front: -40.5, back: -84, half: 15.4, round: 10, behind: 13 },
      { y: -88, front: -38.5, back: -79.6, half: 15.4, round: 10, behind: 13 },
      { y: -78, front: -32.5, back: -74.6, half: 15.4, round: 10, behind: 13 },
      { y: -67, front: -30.5, back: -68.6, half: 15.4, round: 10, behind: 13 },
      { y: -56, front: -23.5, back: -62, half: 15.2, round: 10, behind: 13 },
      { y: -44, front: -21.5, back: -54.6, half: 14.8, round: 10, behind: 13 },
      { y: -31, front: -14, back: -47.6, half: 14, round: 9, behind: 12 },
      { y: -16, front: -13, back: -42, half: 12.8, round: 8, behind: 11 },
      { y: -4, front: -14, back: -39, half: 11.4, round: 7, behind: 9 },
      { y: 9, front: -16, back: -36.4, half: 9.4, round: 6, behind: 7 },
    ],
    { between: 1, edge: 1.6 },
  );
}

// ---- sights

/** A leaf with white lines beside its notch, on a bed that a screw raises. */
function rearSight(): Solid {
  const body = plate(
    [
      [-7, RAIL - 2],
      [20, RAIL - 2],
      [20, RAIL + 1],
      [2, RAIL + 2.2, 2],
      [-2, SIGHT, 1],
      [-7, SIGHT, 0.6],
    ],
    15.6,
    { edge: 0.7 },
  );
  const notch = gap([-20, SIGHT - 2.9, -1.7], [30, SIGHT + 3, 1.7]);
  const drum = rod(-8.6, 8.6, 2.2, { facets: 12 })
    .rotate(0, 90, 0)
    .translate(6, RAIL + 0.6, 0);
  return join(cut(body, notch), drum);
}

function sightBase(): Solid {
  return plate(
    [
      [192, BORE + 11.6],
      [228, BORE + 11.6],
      [228, BORE + 14.8],
      [200, BORE + 14.8],
    ],
    7,
    { edge: 0.7 },
  );
}

function frontSight(): Solid {
  return plate(
    [
      [203, BORE + 14, 0],
      [226, BORE + 14, 0],
      [225, SIGHT, 1],
      [218, SIGHT, 2],
    ],
    3.1,
    { edge: 0.4 },
  );
}

// ---- small things

function pins(): Solid {
  const { half } = FRAME;
  const right = [
    screw(2, -5.6, half, 2.6),
    screw(-20, 20, half - 0.2, 2.4, 70),
    screw(46, -6.6, half, 2.2, 10),
  ];
  const medallion = bothSides(
    rod(0, 1.4, 3.4, { facets: 16, edge: 0.5 }).rotate(0, -90, 0).translate(-27, -16, 11.8),
  );
  return join(
    right,
    pin(TRIGGER.x, TRIGGER.y, 2 * half + 0.8, 1.7),

    medallion,
  );
}

function marks(): Solid {
  return join(
    engraving('CAL 44', 116, BORE - 2.6, -8.5, 3.4),
    engraving('204 417', 22, FRAME.bottom + 1.6, FRAME.half, 2.6),
  );
}

/** The dark of the hammer's slot and of the bore. */
function recess(): Solid {
  const inBore = rod(MUZZLE - 14, MUZZLE - 4, 5.7, { edge: 0 }).translate(0, BORE, 0);
  return join(block([-8.4, 17, -4.2], [-6.6, BORE + 8, 4.2], 0), inBore);
}
