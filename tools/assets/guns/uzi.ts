// uzi.ts: a small submachine gun of pressed steel, its magazine in the upright grip and its stock folded to the right.

import { ridges } from './checkering';
import { engraving } from './engraving';
import { knurled, mouth, pin, rail, screw, topCartridge, trigger, underRail } from './fittings';
import { type GunParts, writeGun } from './gun-file';
import {
  bar,
  block,
  bothSides,
  carvedUp,
  crossRod,
  cut,
  gap,
  join,
  plate,
  rod,
  rounded,
  row,
  type Solid,
  slab,
  strap,
  turned,
} from './shapes';

/**
 * Builds the gun's solids from shared measures and hands them, by part name, to writeGun(),
 * together with two points where other things can be mounted. Lengths are in mm, with x towards
 * the muzzle, y up and z to the right, so the port is at positive z and the cocking handle at
 * negative. The measures tie parts together: the well is cut through receiver and frame, the
 * magazine is drawn a little smaller to fit it, and recess() closes the view behind the slot, the
 * well and the bore.
 */
const BORE = 28; // mm above the grip
const SIGHT = BORE + 38;
const BUTT = -100;
const MUZZLE = 200;

const RECEIVER = { back: -93, front: 122, top: 50, half: 15 };
const RAIL = RECEIVER.top + 7.6; // its top
const HANDLE = { x: 66, y: 37, travel: 45 }; // on the left
const PORT = { back: 6, front: 52, bottom: 23, top: 39 }; // on the right
const HOUSING = { back: -90, front: 117, bottom: -8, half: 17 };
const GRIP = { back: -34, front: 16, bottom: -92, half: 16.4 };
const WELL = { back: -27, front: 9, half: 11.6 }; // of the magazine
const SIGHTS = { rear: -78, front: 102 };
const UNDER = { front: 112, bottom: -15.6 };

export function make(): Promise<Uint8Array> {
  // Both points come from the measures that place the rails, so a rail that moves takes its mount
  // along: the upper one is at 50 + 7.6 = 57.6, on top of the rail.
  return writeGun('uzi', parts(), {
    'optic-mount': [20, RAIL, 0],
    'under-mount': [UNDER.front - 2, UNDER.bottom, 0],
  });
}

export function parts(): GunParts<'uzi'> {
  // Ridges are worked out on grip() alone, the same solid that frame() joins in, as they need only
  // that surface and not the housing or the guard.
  return {
    receiver: [receiver(), cover(), endCap()],
    frame: { body: frame(), ridges: ridges({ from: -26, to: 11, bottom: -78, top: -16 }, grip()) },
    stock: stock(),
    trigger: trigger(43, -3, 24),
    'rear-sight': rearSight(),
    'front-sight': frontSight(),
    'sight-ears': [ears(SIGHTS.rear), ears(SIGHTS.front)],
    'barrel-nut': barrelNut(),
    barrel: barrel(),
    'top-rail': rail(-54, 84, RAIL, 8),
    'cocking-handle': cockingHandle(),
    'bolt-face': bolt(),
    magazine: magazine(),
    cartridge: topCartridge(MOUTH),
    'front-rail': underRail(64, UNDER.front, UNDER.bottom, 8),
    marks: marks(),
    pins: pins(),
    recess: recess(),
  };
}

// ---- receiver

/** A bent sheet, stiffened by a long bead on either side. */
function receiver(): Solid {
  // The sheet ends 3 mm below the top because cover() lies over it. It is drawn solid, and the
  // openings are cut into it only as deep as they need to be.
  const { back, front, top, half } = RECEIVER;
  const body = bar(
    [
      [-half, 4],
      [half, 4],
      [half, top - 3, 3],
      [-half, top - 3, 3],
    ],
    back,
    front,
    1.2,
  );
  const bead = plate(
    [
      [back + 14, 18.6, 2],
      [front - 12, 18.6, 2],
      [front - 12, 23, 2],
      [back + 14, 23, 2],
    ],
    2.2,
    { edge: 1, corner: 0 },
  ).translate(0, 0, half);
  // One pressing near the front and a copy 166 mm behind it, each 0.6 mm deep.
  const dimples = row(
    plate(rounded(84, 104, 29, 38, 3), 2, { edge: 0 }).translate(0, 0, half + 0.4),
    2,
    [-166, 0, 0],
  );
  const port = plate(rounded(PORT.back, PORT.front, PORT.bottom, PORT.top, 3), 12, { edge: 0 }).translate(
    0,
    0,
    16,
  );
  // Takes the right bead away from x 3 to 55, so the sheet is flat where the port cuts into the
  // bead's height. The left bead is copied from the whole one and stays unbroken.
  const portRoom = gap([PORT.back - 3, 16, half], [PORT.front + 3, 25, half + 3]);
  // Cut into the left wall only, from x 16 to 71: the 45 mm of travel plus 5 at each end. The stem
  // of the knob is 5.8 thick in a slot 6.4 high.
  const way = plate(
    rounded(HANDLE.x - HANDLE.travel - 5, HANDLE.x + 5, HANDLE.y - 3.2, HANDLE.y + 3.2, 3.1),
    12,
    { edge: 0 },
  ).translate(0, 0, -16);
  const well = gap([WELL.back, 0, -WELL.half], [WELL.front, 17, WELL.half]);
  const right = cut(bead, portRoom);
  return cut(join(body, right, bead.translate(0, 0, -2 * half)), bothSides(join(dimples)), port, way, well);
}

/** The lid lies on it, with a lip along both sides. */
function cover(): Solid {
  // Its lips hang down to 42.6, over the sheet's upper edge at 47 but above the port, which ends
  // at 39, and the slot at 40.2.
  const { back, front, top, half } = RECEIVER;
  return bar(
    [
      [-half - 0.7, top - 7.4],
      [half + 0.7, top - 7.4],
      [half + 0.7, top, 5],
      [-half - 0.7, top, 5],
    ],
    back + 4,
    front - 3,
    1.2,
  );
}

/** What the holder looks at: a rounded cap with the stock's hinge and a loop for the sling. */
function endCap(): Solid {
  const { back, top, half } = RECEIVER;
  const cap = bar(
    [
      [-half + 0.6, 5, 4],
      [half - 0.6, 5, 4],
      [half - 0.6, top - 0.6, 6],
      [-half + 0.6, top - 0.6, 6],
    ],
    BUTT + 3,
    back + 6,
    1.6,
  );
  // Three layers towards the eye: the cap ends at x -97, this panel at -98.6 and the release at
  // -100. The grooves are 0.8 deep and stop below the release.
  const panel = bar(
    [
      [-9, 12, 3],
      [9, 12, 3],
      [9, 40, 3],
      [-9, 40, 3],
    ],
    BUTT + 1.4,
    BUTT + 5,
    0.9,
  );
  const release = rod(BUTT, BUTT + 4, 4.4, { edge: 1, facets: 20 }).translate(0, 32, 0);
  const grooves = row(gap([BUTT, 15, -6.5], [BUTT + 2.2, 16.2, 6.5]), 4, [0, 3, 0]);
  const loop = strap(
    [
      [BUTT + 8, 44],
      [BUTT + 2, 48, 2],
      [BUTT + 2, 36, 2],
      [BUTT + 8, 36],
    ],
    2,
    3,
    0,
  ).translate(0, 0, -half - 1);
  return join(cap, cut(panel, grooves), release, loop);
}

/** Closed in the port, with its extractor. */
function bolt(): Solid {
  // Larger than the port by 3 mm all round, so its edges stay hidden. Its face at z 12.2 lies in
  // front of the cut's floor at 10 and 2.8 mm behind the sheet.
  const body = block([PORT.back - 3, PORT.bottom - 3, 2], [PORT.front + 3, PORT.top + 3, 12.2], 0);
  const extractor = block([PORT.back + 16, BORE + 1, 10], [PORT.front - 6, BORE + 5, 13.2], 0.7);
  return join(body, extractor);
}

/** A ribbed knob in its slot, for the left hand. */
function cockingHandle(): Solid {
  const { x, y } = HANDLE;
  const knob = turned(
    [
      [-2, 0],
      [-2, 2.9],
      [1.4, 2.9],
      [1.6, 5.2],
      [2.6, 6],
      [5, 5.4],
      [7.4, 6],
      [9.8, 5.4],
      [12.2, 6.2],
      [13.6, 5.4],
      [14.2, 3],
      [14.2, 0],
    ],
    20,
  );
  const shield = block([x - 7, y - 5.2, -RECEIVER.half - 2.4], [x + 7, y + 5.2, -RECEIVER.half - 1], 0.5);
  // Turning by 90 degrees about y points the knob's axis to the left. Its foot ends up at z -14,
  // inside the slot, and its tip at -30.2.
  return join(knob.rotate(0, 90, 0).translate(x, y, -RECEIVER.half - 1), shield);
}

function recess(): Solid {
  // Each block stands a little in front of the floor of its opening: z -11 against -10 in the
  // slot, y 15 against 17 in the well. The rod is wider than the bore, 4.7 against 4.5.
  const { x, y, travel } = HANDLE;
  return join(
    rod(MUZZLE - 14, MUZZLE - 4, 4.7, { edge: 0 }).translate(0, BORE, 0),
    block([x - travel - 8, y - 5, -11], [x + 8, y + 5, -9], 0),
    block([WELL.back - 1, 15, -WELL.half - 0.5], [WELL.front + 1, 18.5, WELL.half + 0.5], 0),
  );
}

// ---- stock

/** Two flat arms and a butt plate, folded along the right side and clear of the port. */
function stock(): Solid {
  // Middle of the arms: 3.4 thick, they begin at z 18.7 and so pass the housing, 17 at its widest,
  // with 1.7 mm to spare. They end at y 17, below the port at 23, and the butt begins at x 60,
  // ahead of the port's end at 52.
  const out = HOUSING.half + 3.4;
  const hinge = rod(6, 19, 4, { facets: 16 })
    .rotate(0, 0, 90)
    .translate(BUTT + 6, 0, HOUSING.half - 1);
  const arm = plate(
    [
      [BUTT + 4, 8, 2],
      [68, 8, 2],
      [68, 17, 2],
      [BUTT + 4, 17, 2],
    ],
    3.4,
    {
      edge: 0.9,
      holes: [rounded(BUTT + 20, -20, 10.6, 14.4, 1.8), rounded(-6, 54, 10.6, 14.4, 1.8)],
    },
  ).translate(0, 0, out);
  const butt = plate(
    [
      [60, -4, 4],
      [72, -6, 4],
      [74, 44, 5],
      [62, 44, 5],
    ],
    5.6,
    { edge: 1.4 },
  ).translate(0, 0, out + 0.6);
  const grooves = row(gap([50, 0, out + 2.8], [90, 1.6, out + 9]), 6, [0, 6.4, 0]);
  return join(hinge, arm, cut(butt, grooves));
}

// ---- below

/** Trigger housing, grip and forend in one. */
function frame(): Solid {
  const { back, front, bottom, half } = HOUSING;
  const housing = plate(
    [
      [back, 4],
      [back + 7, bottom + 3, 6],
      [-38, bottom + 2],
      [20, bottom + 1],
      [60, bottom],
      [front - 2, bottom],
      [front, 15],
      [back, 15],
    ],
    2 * half,
    { edge: 1.6 },
  );
  // Sets the upper part of the housing back by 0.9 mm, from y 9 up and as far forward as x 52.
  // marks() engraves on this face and counts on the same 0.9.
  const step = bothSides(gap([back - 5, 9, half - 0.9], [52, 30, half + 5]));
  const ribs = row(gap([77, bottom - 3, half - 1.2], [80, 12, half + 4]), 5, [7, 0, 0]);
  const guard = strap(
    [
      [70, bottom + 2],
      [69, -36, 11],
      [12, -38, 3],
    ],
    3.6,
    14,
    1.1,
  );
  const { half: wellHalf } = WELL;
  const inside = gap([WELL.back, GRIP.bottom - 5, -wellHalf], [WELL.front, 20, wellHalf]);
  // Room for the receiver, narrower than it by 0.4 mm on each side so that the walls overlap and
  // no slit shows. It runs out through the front and leaves 3 mm at the back.
  const room = gap([back + 3, 5, -RECEIVER.half + 0.4], [front + 20, 40, RECEIVER.half - 0.4]);
  // The well comes last, because it has to go through housing and grip alike and stay open at the
  // bottom. The guard's rear end lies in the front wall of the grip, ahead of the well.
  return cut(join(cut(housing, room, step, bothSides(join(ribs))), guard, grip()), inside);
}

function grip(): Solid {
  const { back, front, bottom, half } = GRIP;
  return carvedUp(
    [
      { y: bottom, front: front + 1, back: back - 1.4, half: half + 0.6, round: 6, behind: 9 },
      { y: bottom + 12, front: front + 1, back: back - 1, half: half + 0.4, round: 6, behind: 9 },
      { y: -50, front, back, half, round: 6, behind: 9 },
      { y: -22, front: front - 1, back: back + 0.6, half: half - 0.2, round: 6, behind: 9 },
      { y: -10, front: front + 1, back: back - 3, half, round: 6, behind: 9 },
      { y: -1, front: front + 5, back: back - 9, half, round: 5, behind: 8 },
    ],
    { between: 1, edge: 1.8 },
  );
}

/**
 * Used both for the opening cut into the magazine and for the round that lies in it. Its top must
 * equal the upper end of the slab in magazine(), and x -9 is the middle of the well from -27 to 9.
 */
const MOUTH = { x: -9, top: 13.6, length: 29, radius: 4.9 };

/** Straight, with two pressed lines, witness holes at its back and a rubber foot. */
function magazine(): Solid {
  // Smaller than the well by 0.7 mm on every side, so that the faces never coincide.
  const { back, front, half } = WELL;
  const body = slab(
    [
      [back + 0.7, -half + 0.7, 3],
      [front - 0.7, -half + 0.7, 3],
      [front - 0.7, half - 0.7, 3],
      [back + 0.7, half - 0.7, 3],
    ],
    -148,
    13.6,
    1,
  );
  // Begins 4 mm below the grip, so the whole line can be seen; 0.6 mm deep.
  const line = gap([back + 9, -140, half - 1.3], [back + 11.4, -96, half + 2]);
  const foot = carvedUp(
    [
      { y: -157, front: front + 2, back: back - 2, half: half + 1.4, round: 4 },
      { y: -146, front: front + 2, back: back - 2, half: half + 1.4, round: 4 },
    ],
    { edge: 1.6 },
  );
  return join(cut(body, mouth(MOUTH), bothSides(join(row(line, 2, [13, 0, 0])))), foot);
}

// ---- barrel and sights

/** Notched, so that a catch holds it. */
function barrelNut(): Solid {
  const { front } = RECEIVER;
  // Ring and neck are drawn on the x axis and lifted to the bore together. The neck reaches 2 mm
  // into both the receiver and the ring and so joins them.
  const ring = knurled(front + 4, front + 20, 14.6, 18);
  const neck = rod(front - 2, front + 6, 13);
  return join(ring, neck).translate(0, BORE, 0);
}

function barrel(): Solid {
  return turned([
    [RECEIVER.front - 4, 0],
    [RECEIVER.front - 4, 7.5],
    [MUZZLE - 14, 7.5],
    [MUZZLE - 13.4, 6.6],
    [MUZZLE - 12, 6.6],
    [MUZZLE - 11.4, 7.5],
    [MUZZLE - 1.2, 7.5],
    [MUZZLE, 6.3],
    [MUZZLE, 5.7],
    [MUZZLE - 1.2, 4.5],
    [MUZZLE - 50, 4.5],
    [MUZZLE - 50, 0],
  ]).translate(0, BORE, 0);
}

/** Two bent sheets that guard a sight. */
function ears(x: number): Solid {
  const { top } = RECEIVER;
  // The ears rise 6.4 mm above the sights they guard. With their feet they end at x -66 and begin
  // again at 90, which leaves room for the top rail from -54 to 84.
  const ear = plate(
    [
      [x - 12, top - 2],
      [x + 12, top - 2],
      [x + 9, SIGHT, 8],
      [x + 5, SIGHT + 6.4, 4],
      [x - 5, SIGHT + 6.4, 4],
      [x - 9, SIGHT, 8],
    ],
    2.4,
    { edge: 0.8 },
  ).translate(0, 0, 11);
  const foot = block([x - 11.4, top - 2, -11.6], [x + 11.4, top + 2.2, 11.6], 0.8);
  return join(bothSides(ear), foot);
}

function rearSight(): Solid {
  const x = SIGHTS.rear;
  const leaf = block([x - 1.6, RECEIVER.top, -8], [x + 1.2, SIGHT, 8], 0.7);
  const other = block([x, RECEIVER.top + 2, -6], [x + 9, RECEIVER.top + 4.6, 6], 0.6);
  // At 26 wide it goes through both ears, 24.4 over their outer faces, and shows 0.8 mm on each
  // side. The leaf, 16 wide, fits between them.
  const hinge = pin(x + 2, RECEIVER.top + 4.4, 26, 2);
  return join(cut(leaf, gap([x - 9, SIGHT - 3.8, -2.1], [x + 9, SIGHT + 2, 2.1])), other, hinge);
}

function frontSight(): Solid {
  // The profile is written as height and radius and then stood upright by the turn about z. Its
  // tip ends at SIGHT, level with the top of the rear leaf; 3.4 wide, it fits the notch of 4.2.
  return turned([
    [RECEIVER.top, 0],
    [RECEIVER.top, 4],
    [RECEIVER.top + 6, 4],
    [RECEIVER.top + 7, 2],
    [SIGHT, 1.7],
    [SIGHT, 0],
  ])
    .rotate(0, 0, 90)
    .translate(SIGHTS.front, 0, 0);
}

// ---- small things

function pins(): Solid {
  const { half } = HOUSING;
  const across = [
    pin(36, 1, 2 * half + 0.8, 2.2),
    pin(60, 2, 2 * half + 0.8, 2.2),
    pin(-74, 3, 2 * half + 0.8, 2.6),
  ];
  const selector = join(
    block([18, 3, -half - 2.4], [27, 7, -half + 1], 0.9),
    plate(rounded(6, 34, 2, 8, 2.9), 1.2, { edge: 0.4 }).translate(0, 0, -half),
  );
  const gripSafety = plate(
    [
      [GRIP.back - 8, -6],
      [GRIP.back - 2.4, -6],
      [GRIP.back + 2, -44],
      [GRIP.back - 1.6, -44, 2],
    ],
    9,
    { edge: 1 },
  );
  const release = crossRod(4, 4.4).translate(GRIP.back + 6, GRIP.bottom + 10, -GRIP.half - 0.6);
  // Turned by -90 degrees about x, the heads look up instead of sideways. They sit 2.6 mm below
  // the top of the rail.
  const railScrews = [-38, 66].map((x) =>
    screw(0, 0, 0, 2.6)
      .rotate(-90, 0, 0)
      .translate(x, RAIL - 2.6, 0),
  );
  return join(across, selector, gripSafety, release, railScrews);
}

/** On the left: safe, single shots, bursts; the cartridge. */
function marks(): Solid {
  const { half } = RECEIVER;
  // The face of the step that frame() cuts: 17 - 0.9 = 16.1 out on the left. The letters stand at
  // y 9.4, just above the step's lower edge at 9; a deeper step would leave them in the air.
  const beside = 0.9 - HOUSING.half;
  return join(
    engraving('9X19', -30, 33, -half, 3.6),
    engraving('417 204', -30, 27, -half, 2.6),
    engraving('S', 33, 9.4, beside, 2.4),
    engraving('R', 23.4, 9.4, beside, 2.4),
    engraving('A', 13, 9.4, beside, 2.4),
  );
}
