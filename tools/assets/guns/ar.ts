// ar.ts: a light carbine of aluminium and polymer: a sliding stock, and a carry handle that comes off its flat rail.

import { ridges } from './checkering';
import { engraving } from './engraving';
import { mouth, pin, rail, topCartridge, trigger } from './fittings';
import { type GunParts, writeGun } from './gun-file';
import {
  arched,
  bar,
  block,
  bothSides,
  type Corner,
  carved,
  carvedUp,
  crossRod,
  cut,
  gap,
  join,
  plate,
  rod,
  row,
  type Solid,
  slab,
  strap,
  turned,
} from './shapes';

/**
 * SIGHT comes to 104 and RAIL to 67. Handguard, port, stock sleeve and sights are measured from
 * BORE as well, but the lower receiver, grip and magazine use plain heights and would not move
 * with it.
 */
const BORE = 38; // mm above the grip
const SIGHT = BORE + 66;
const RAIL = BORE + 29; // its top
const BUTT = -260;
const MUZZLE = 600;

const UPPER = { back: -58, front: 178, half: 15.6 };
/**
 * The magazine's section spans 100.5 to 161.5 and is 22.8 wide over the ribs, so it has 0.8 to
 * spare at either side.
 */
const WELL = { back: 98.4, front: 165.8, half: 12.2, top: 24 }; // of the magazine
const PORT = { back: 92, front: 150, bottom: BORE - 8, top: BORE + 8 };
const HANDGUARD = { back: 186, front: 372, half: 22.5, top: BORE + 25, bottom: BORE - 27 };
/**
 * Shared by make() and rearSight(), so that the named point stays in the centre of the hole.
 */
const PEEP = { x: -24, radius: 5 };

export function make(): Promise<Uint8Array> {
  // Points in the gun's own coordinates. The side mount is on the left, at x 361: the handguard
  // starts to narrow at 362, so its half width still holds there.
  return writeGun('ar', parts(), {
    'rear-peep': [PEEP.x, SIGHT, 0],
    'optic-mount': [50, RAIL, 0],
    'side-mount': [HANDGUARD.front - 11, BORE, -HANDGUARD.half],
  });
}

/**
 * grip() runs twice, once for the body and once as the solid given to ridges(), so both start from
 * the same shape.
 */
export function parts(): GunParts<'ar'> {
  return {
    receiver: upper(),
    'top-rail': rail(UPPER.back + 4, UPPER.front - 2, RAIL, 10),
    lower: lower(),
    bolt: bolt(),
    recess: recess(),
    pins: pins(),
    trigger: trigger(50, -3, 23),
    grip: { body: grip(), ridges: ridges({ from: -32, to: -8, bottom: -88, top: -44, lean: 0.32 }, grip()) },
    marks: marks(),
    magazine: magazine(),
    cartridge: topCartridge(MOUTH),
    'buffer-tube': bufferTube(),
    furniture: [stock(), handguard()],
    barrel: barrel(),
    'sight-base': frontTower(),
    'front-sight': frontSight(),
    'carry-handle': carryHandle(),
    'rear-sight': rearSight(),
  };
}

// ---- receiver

/** A round tunnel for the bolt, flat at the sides, with what throws cases clear of the shooter. */
function upper(): Solid {
  const { back, front, half } = UPPER;
  // The bottom at BORE - 16 = 22 lies 1 mm below the top of the lower receiver, so the two halves
  // overlap.
  const body = bar(
    [
      [-half, BORE - 16, 3],
      [half, BORE - 16, 3],
      [half, BORE + 12, 6],
      [9, BORE + 22, 3],
      [-9, BORE + 22, 3],
      [-half, BORE + 12, 6],
    ],
    back,
    front,
  );
  // 20 thick around z 16, so it cuts from z 6 outwards and leaves the left wall whole.
  const port = plate(
    [
      [PORT.back, PORT.bottom],
      [PORT.front, PORT.bottom],
      [PORT.front, PORT.top],
      [PORT.back, PORT.top],
    ],
    20,
    { edge: 0, corner: 3 },
  ).translate(0, 0, 16);
  // Centred on the wall, so half of it is buried and it stands out 7 at most. It ends at x 91,
  // just behind the port at 92.
  const deflector = carved(
    [
      { x: 70, top: BORE + 9, bottom: BORE - 8, half: 2, round: 2 },
      { x: 86, top: BORE + 11, bottom: BORE - 9, half: 7, round: 3 },
      { x: 91, top: BORE + 11, bottom: BORE - 9, half: 7, round: 3 },
    ],
    { round: 2 },
  ).translate(0, 0, half);
  // Built along x, turned 22 degrees, then moved. The turn sends the front end inwards, to about z
  // 13.4, where it disappears into the wall at 15.6. The button repeats the same turn and move to
  // stay on this axis.
  const assist = rod(0, 30, 6.4, { edge: 0 })
    .rotate(0, 22, 0)
    .translate(30, BORE + 2, half + 9);
  const button = rod(-3, 2, 7.6, { facets: 12 })
    .rotate(0, 22, 0)
    .translate(30, BORE + 2, half + 9);
  const door = block(
    [PORT.back - 1, PORT.bottom - 13, half - 0.6],
    [PORT.front + 1, PORT.bottom - 1, half + 1.8],
    0.7,
  );
  const hinge = rod(PORT.back - 5, PORT.front + 5, 1.8, { edge: 0 }).translate(0, PORT.bottom - 1, half + 1);
  // Reaches to 187 and so covers the joint with the handguard, which starts at 186.
  const nut = turned(
    [
      [front - 3, 0],
      [front - 3, 19.4],
      [front - 2, 20.4],
      [front + 9, 20.4],
      [front + 9, 0],
    ],
    24,
  ).translate(0, BORE, 0);
  // A slab is outlined in x and z. This one is 46 wide, so its ends stand 7.4 out beyond the
  // receiver for the fingers.
  const handle = join(
    block([back - 6, BORE + 13, -7], [back + 8, BORE + 21, 7], 1.2),
    slab(
      [
        [back - 7, -20],
        [back + 1, -23],
        [back + 5, -20],
        [back + 5, 20],
        [back + 1, 23],
        [back - 7, 20],
      ],
      BORE + 14,
      BORE + 20,
      1.2,
      0,
    ),
  );
  // The port is cut from the body before the rest is joined. The hinge reaches y 30.8, above the
  // port's lower edge at 30, and would be shaved by a later cut.
  return join(cut(body, port), deflector, assist, button, door, hinge, nut, handle);
}

/** Magazine well, trigger housing and the ring that takes the stock's tube. */
function lower(): Solid {
  const housing = plate(
    [
      [-52, -1],
      [96, -3],
      [96, 23],
      [-52, 23],
    ],
    23,
    { edge: 1.4 },
  );
  // 29.6 thick around a gap of 24.4, which leaves walls of 2.6. The gap goes beyond the plate
  // above and below, so the well is open at both ends.
  const side: Corner[] = [
    [93, -6],
    [97, -14],
    [168, -20],
    [171, -17],
    [171, 23],
    [93, 23],
  ];
  const well = cut(
    plate(side, 29.6, { edge: 1.6 }),
    gap([WELL.back, -40, -WELL.half], [WELL.front, WELL.top, WELL.half]),
  );
  // Four grooves that start at z 14.2 in a wall ending at 14.8, so they are 0.6 deep. They are
  // joined into one solid so that bothSides can mirror them.
  const fields = join(row(gap([108, -2, 14.2], [156, 1.4, 20]), 4, [0, 5.4, 0]));
  // Two equal sections make a straight piece centred just below the bore. The buffer tube ends
  // inside it at -60.
  const tower = carved([
    { x: -64, top: BORE + 17, bottom: BORE - 18, half: 16.6, round: 15, under: 12 },
    { x: -50, top: BORE + 17, bottom: BORE - 18, half: 16.6, round: 15, under: 12 },
  ]);
  const guard = strap(
    [
      [98, -5],
      [92, -28, 9],
      [38, -29, 12],
      [15, -2],
    ],
    3.4,
    12,
  );
  const release = join(
    block([100, 6, 12], [116, 13, 17.4], 1.2),
    crossRod(4, 4.2, { facets: 8 }).translate(108, 9.5, 17.6),
  );
  const catchLever = block([90, 8, -16.8], [96, 26, -13], 0);
  const paddle = block([86, 17, -18.4], [97, 26, -15], 1.2);
  // The well is hollowed on its own first. The housing can be joined afterwards without filling
  // it, because it stops at x 96 and the well begins at 98.4.
  return join(housing, cut(well, bothSides(fields)), tower, guard, release, catchLever, paddle, selector());
}

function selector(): Solid {
  // Lies on the left, from z -14.7 to -12.1, 0.6 off the housing at -11.5. The cross rod is 27
  // long and ends at -13.5, inside the lever, which holds the two together; on the right its end
  // shows.
  const lever = plate(
    [
      [-4, -3.4, 3.3],
      [17, -2.2, 2],
      [17, 2.2, 2],
      [-4, 3.4, 3.3],
    ],
    2.6,
    { edge: 0.7 },
  ).translate(22, 13, -13.4);
  return join(lever, crossRod(27, 4.6, { edge: 0, facets: 10 }).translate(22, 13, 0));
}

function bolt(): Solid {
  // Extends 12 beyond the port at either end, so the ends of the rod stay out of sight.
  const carrier = rod(80, 162, 11.6, { edge: 0, facets: 16 }).translate(0, BORE, 0);
  // Starts at z 10.8 on a rod of radius 11.6, so the four slots are shallow marks, 0.8 deep at
  // most.
  const slots = row(gap([104, BORE - 8, 10.8], [107, BORE + 8, 16]), 4, [7, 0, 0]);
  return cut(carrier, slots);
}

function recess(): Solid {
  // Its right face at 7.4 stands in front of the port's floor at 6 and behind the bolt's surface
  // at 11.6, so it fills what the bolt leaves open.
  const inside = block([PORT.back - 3, PORT.bottom - 3, -6], [PORT.front + 3, PORT.top + 3, 7.4], 0);
  // Hangs 3 mm down into the well and overlaps its edges. The ceiling is then at 21, still 2 mm
  // over the top of the magazine at 19.
  const roof = block(
    [WELL.back - 1, WELL.top - 3, -WELL.half - 0.6],
    [WELL.front + 1, WELL.top + 2, WELL.half + 0.6],
    0,
  );
  const { half, back } = HANDGUARD;
  // The handguard's windows are cut to z 18.5 and these blocks reach 19.1, so they form the floor
  // one sees. They are longer and taller than the windows, which hides their edges.
  const behindSlots = bothSides(
    block([back + 14, BORE - 6, half - 7], [HANDGUARD.front - 12, BORE + 6, half - 3.4], 0),
  );
  // Radius 6.5 against the flash hider's hollow of 6.4, so it closes the barrel where the hollow
  // begins.
  const behindSlits = rod(568, 573, 6.5, { edge: 0, facets: 8 }).translate(0, BORE, 0);
  return join(inside, roof, behindSlots, behindSlits);
}

function pins(): Solid {
  // The widths differ because the walls do. The small pins cross a housing 23 wide and show 0.7 at
  // either side; the one at x 168 crosses the well's 29.6 and shows 2.2.
  const takedown = [pin(-36, 16, 33, 3.8), pin(168, 16.6, 34, 3.4)];
  const small = [pin(50, 9, 24.4, 2.2), pin(26, 3, 24.4, 1.8), pin(74, 8, 24.4, 2.2)];
  return join(takedown, small);
}

/** Around the selector, and the number on the magazine's housing. */
function marks(): Solid {
  // The first two lie on the lower housing, whose side is at 11.5, and the others on the wider
  // upper receiver. With the wrong depth they would float or be buried.
  return join(
    engraving('SAFE', 16, 18, -11.5, 2.2),
    engraving('SEMI', 3, 11, -11.5, 2.2),
    engraving('CAL 5.56', 166, BORE + 1, -UPPER.half, 3.6),
    engraving('417204', 166, BORE - 5, -UPPER.half, 3),
  );
}

// ---- below

function grip(): Solid {
  // Between y -54 and -40 the front edge jumps forward by 9, which makes the bump between the
  // fingers. Below it the front recedes steadily.
  return carvedUp(
    [
      { y: -100, front: -22, back: -66, half: 13.6, round: 9, behind: 12, lean: 14 },
      { y: -84, front: -17, back: -59, half: 14.4, round: 10, behind: 12, lean: 13 },
      { y: -54, front: -7, back: -48, half: 14.2, round: 10, behind: 12, lean: 10 },
      { y: -40, front: 2, back: -44, half: 14, round: 10, behind: 12, lean: 8 },
      { y: -26, front: 3, back: -41, half: 13.4, round: 9, behind: 11, lean: 5 },
      { y: 1, front: 15, back: -46, half: 12.4, round: 7, behind: 9 },
    ],
    { between: 1, edge: 1.6 },
  );
}

const MOUTH = { x: 131, top: 19, length: 56, radius: 4.7 };
/**
 * Starts where MOUTH does, and the two must be moved together. The arc is 430 × 0.367 rad, about
 * 158 mm.
 */
const CURVE = { at: [131, 19], radius: 430, to: 21 } as const;

function magazine(): Solid {
  // A rib stands 1 mm out of the side. The corners have radius 0 to keep it crisp.
  const rib = (x: number): Corner[] => [
    [x, 10.4, 0],
    [x + 1.2, 11.4, 0],
    [x + 6, 11.4, 0],
    [x + 7.2, 10.4, 0],
  ];
  const side: Corner[] = [[-30.5, 9.4], [-22, 10.4, 0], ...rib(-16), ...rib(-2), ...rib(12), [30.5, 9.4]];
  // The second side runs backwards so that the outline closes without crossing itself.
  const section = [...side, ...side.map(([x, z, r]): Corner => [x, -z, r]).reverse()];
  const { at, radius, to } = CURVE;
  const angle = (to * Math.PI) / 180;
  // Turned at the origin, then set at the end of the arc: 131 + 28.6 = 159.6 and 19 - 154.1 =
  // -135.1.
  const floor = block([-33, -6, -12.6], [33, 0, 12.6], 1.4)
    .rotate(0, 0, to)
    .translate(at[0] + radius * (1 - Math.cos(angle)), at[1] - radius * Math.sin(angle), 0);
  return join(cut(arched(section, { ...CURVE, steps: 7 }, 1.4), mouth(MOUTH)), floor);
}

// ---- stock and handguard

function bufferTube(): Solid {
  const tube = rod(-246, -60, 14.6, { edge: 0 }).translate(0, BORE, 0);
  // The tube's underside is at 23.4 and this reaches 18, so a ridge of 5.4 shows along the bottom.
  const key = block([-240, BORE - 20, -4.6], [-72, BORE - 10, 4.6], 0);
  const nut = rod(-74, -64, 17.4, { edge: 0, facets: 16 }).translate(0, BORE, 0);
  // Turned about the axis at height 0 and then raised to BORE; in the other order they would
  // circle the wrong axis. They sit at 45, 135, 225 and 315 degrees and cut 1.8 into the nut's
  // radius of 17.4.
  const notches = Array.from({ length: 4 }, (_, i) =>
    gap([-72, 15.6, -2], [-62, 20, 2])
      .rotate(45 + 90 * i, 0, 0)
      .translate(0, BORE, 0),
  );
  return join(tube, key, cut(nut, notches));
}

/** Slides on the tube, with an open frame below and a rubber pad behind. */
function stock(): Solid {
  // A solid sleeve that swallows the tube's rear part. From -122 forward to the nut at -74 the
  // tube is bare.
  const sleeve = carved(
    [
      { x: -250, top: BORE + 19, bottom: BORE - 26, half: 18.6, round: 12, under: 7 },
      { x: -150, top: BORE + 19, bottom: BORE - 26, half: 18.6, round: 12, under: 7 },
      { x: -122, top: BORE + 17.4, bottom: BORE - 24, half: 17.6, round: 12, under: 7 },
    ],
    { edge: 1.4 },
  );
  // The top at 18 overlaps the sleeve, whose bottom is at 12. The hole's upper edge at 4 leaves 8
  // mm of frame below the sleeve.
  const frame = plate(
    [
      [-250, 18],
      [-250, -66],
      [-232, -66],
      [-216, -56, 8],
      [-142, 4, 10],
      [-130, 18],
    ],
    27,
    {
      edge: 2,
      corner: 3,
      holes: [
        [
          [-236, 4, 6],
          [-236, -42, 7],
          [-226, -42, 7],
          [-168, 4, 6],
        ],
      ],
    },
  );
  const lever = plate(
    [
      [-206, 7],
      [-150, 7],
      [-144, 1],
      [-150, -3],
      [-196, 0],
    ],
    11,
    { edge: 1, corner: 0 },
  );
  const pad = bar(
    [
      [-17, -68, 7],
      [17, -68, 7],
      [17, BORE + 19, 10],
      [-17, BORE + 19, 10],
    ],
    BUTT,
    -247,
    2,
  );
  // 1 mm deep, as they start 1 mm behind the pad's rear face and end 1 mm inside it. Seven steps
  // of 16 carry them from -60 up to 39.
  const grooves = row(gap([BUTT - 1, -60, -30], [BUTT + 1, -57, 30]), 7, [0, 16, 0]);
  // Spans z 17.4 to 21.4 against a side at 18.6, so it leaves a panel sunk by 1.2.
  const shallow = plate(
    [
      [-240, BORE - 16],
      [-160, BORE - 16],
      [-160, BORE + 5],
      [-240, BORE + 5],
    ],
    4,
    { edge: 1.2, corner: 5 },
  ).translate(0, 0, 19.4);
  return join(cut(sleeve, bothSides(shallow)), frame, lever, cut(pad, grooves));
}

/** Slots for the air along both sides; the underside is straight and flat. */
function handguard(): Solid {
  const { back, front, half, top, bottom } = HANDGUARD;
  const body = carved(
    [
      { x: back, top: top - 1, bottom, half: half - 1, round: 11, under: 7 },
      { x: back + 12, top, bottom, half, round: 11, under: 7 },
      { x: front - 10, top, bottom, half, round: 11, under: 7 },
      { x: front, top: top - 2, bottom: bottom + 1, half: half - 2, round: 11, under: 7 },
    ],
    { edge: 1.4 },
  );
  // A pocket 4 mm deep, not a hole through the handguard; the dark floor comes from recess(). Four
  // of them at steps of 39 end at x 351, before the front taper.
  const window = plate(
    [
      [back + 18, BORE - 4],
      [back + 48, BORE - 4],
      [back + 48, BORE + 4],
      [back + 18, BORE + 4],
    ],
    8,
    { edge: 0, corner: 3 },
  ).translate(0, 0, half);
  // Runs across the whole width in one piece, so that 0.8 shows on either side.
  const ridge = bar(
    [
      [-half - 0.8, bottom + 9],
      [half + 0.8, bottom + 9],
      [half + 0.8, bottom + 12],
      [-half - 0.8, bottom + 12],
    ],
    back + 14,
    front - 12,
    0,
  );
  // Hollows the last 8 mm to a radius of 14, which leaves a ring of air round the barrel of 9.6.
  const barrelRoom = rod(front - 8, front + 4, 14, { edge: 0, facets: 12 }).translate(0, BORE, 0);
  const vents = row(gap([back + 20, top - 3, -3.2], [back + 34, top + 4, 3.2]), 7, [22, 0, 0]);
  return join(cut(body, row(bothSides(window), 4, [39, 0, 0]), barrelRoom, vents), ridge);
}

// ---- barrel and sights

function barrel(): Solid {
  // Starts at 160, inside the upper receiver, so its rear end is hidden.
  const tube = turned([
    [160, 0],
    [160, 9.6],
    [440, 9.6],
    [446, 8.5],
    [556, 8.5],
    [556, 0],
  ]);
  // The outline goes out along the outside to MUZZLE and comes back along the inside to 572, which
  // makes the front 28 mm hollow.
  const hider = turned([
    [553, 0],
    [553, 9],
    [554, 10.6],
    [594, 10.6],
    [MUZZLE, 9.2],
    [MUZZLE, 7.6],
    [572, 6.4],
    [572, 0],
  ]);
  // Cut from radius 5 to 14, so they go through the wall between about 6.4 and 10.6. They stop at
  // 592 and leave a closed ring of 8 mm at the muzzle. They must be turned before the whole is
  // raised to BORE.
  const slits = Array.from({ length: 6 }, (_, i) => gap([572, 5, -1.7], [592, 14, 1.7]).rotate(60 * i, 0, 0));
  return join(tube, cut(hider, slits)).translate(0, BORE, 0);
}

/** The triangle that carries the front sight and taps the gas. */
function frontTower(): Solid {
  const clamps = [rod(384, 396, 13, { facets: 16 }), rod(416, 430, 13, { facets: 16 })].map((ring) =>
    ring.translate(0, BORE, 0),
  );
  const tower = plate(
    [
      [384, BORE],
      [430, BORE],
      [430, BORE + 16, 3],
      [418, SIGHT - 16, 3],
      [398, SIGHT - 16, 3],
      [384, BORE + 16, 3],
    ],
    11,
    {
      edge: 1.4,
      holes: [
        [
          [396, BORE + 18, 3],
          [418, BORE + 18, 3],
          [411, SIGHT - 25, 2],
          [403, SIGHT - 25, 2],
        ],
      ],
    },
  );
  // The right ear; its mirror image meets it at z 0. Both are centred on x 408, where the post
  // stands, and rise 7 above its tip.
  const ear = bar(
    [
      [0, SIGHT - 20, 0],
      [6, SIGHT - 20, 0],
      [11, SIGHT - 8, 4],
      [12, SIGHT + 7, 0],
      [9.4, SIGHT + 7, 0],
      [8.2, SIGHT - 7, 4],
      [0, SIGHT - 15, 0],
    ],
    399,
    417,
    0.7,
    0,
  );
  // Runs from inside the handguard into the tower, so it shows between 372 and 384.
  const gasTube = rod(200, 392, 2.6, { edge: 0 }).translate(0, BORE + 19, 0);
  const loop = strap(
    [
      [414, BORE - 8],
      [416, BORE - 25, 4],
      [398, BORE - 25, 4],
      [400, BORE - 8],
    ],
    2.8,
    5,
    0,
  );
  return join(clamps, tower, bothSides(ear), gasTube, loop);
}

function frontSight(): Solid {
  // Heights along x, stood upright by the quarter turn. The foot at SIGHT - 18 is 2 mm below the
  // tower's top, and the tip is level with the centre of the rear peep.
  const post = turned([
    [SIGHT - 18, 0],
    [SIGHT - 18, 3.6],
    [SIGHT - 12, 3.6],
    [SIGHT - 11.4, 2],
    [SIGHT, 1.8],
    [SIGHT, 0],
  ]);
  return post.rotate(0, 0, 90).translate(408, 0, 0);
}

/** An arch over the rail; the hand goes through, the eye along the groove on top. */
function carryHandle(): Solid {
  const top = SIGHT - 13;
  // Starts 1 mm below the rail's top so that the handle does not hover over it.
  const arch = plate(
    [
      [-46, RAIL - 1],
      [112, RAIL - 1],
      [112, RAIL + 7, 2],
      [98, top, 8],
      [-10, top],
      [-46, top],
    ],
    20,
    {
      edge: 2,
      holes: [
        [
          [2, RAIL + 6, 4],
          [88, RAIL + 6, 4],
          [82, top - 8, 5],
          [2, top - 8, 5],
        ],
      ],
    },
  );
  // Plates at z 10.8 to 14 that rise 11 above the line of aim, mirrored to stand on either side of
  // the peep.
  const cheek = plate(
    [
      [-46, top - 6],
      [2, top - 6],
      [-2, SIGHT - 1, 4],
      [-10, SIGHT + 11, 4],
      [-36, SIGHT + 11, 4],
      [-46, SIGHT - 1, 5],
    ],
    3.2,
    { edge: 0.9 },
  ).translate(0, 0, 12.4);
  const floor = block([-45, top - 7, -13], [1, top + 1.4, 13], 1);
  // 1.8 deep, and it runs on past the front of the arch so that it stays open there.
  const groove = bar(
    [
      [-4, top + 5, 0],
      [-3, top - 1.8, 0],
      [3, top - 1.8, 0],
      [4, top + 5, 0],
    ],
    4,
    120,
    0,
  );
  // Reaches 8 below the rail's top along its side, and overlaps the foot of the arch by 1 mm in
  // width to be one piece with it.
  const jaw = block([-40, RAIL - 8, 9], [106, RAIL + 2, 13.4], 1.4);
  // Made along x and turned a quarter about y, which points them to the left, out of the jaw.
  const nuts = [0, 76].map((x) =>
    rod(0, 6, 6.4, { edge: 0, facets: 10 })
      .rotate(0, 90, 0)
      .translate(x, RAIL - 2, -12.4),
  );
  return join(cut(arch, groove), bothSides(cheek), floor, bothSides(jaw), nuts);
}

/** A plate with the hole through which one aims, and its two drums. */
function rearSight(): Solid {
  const { x, radius } = PEEP;
  const eye = rod(x - 1.6, x + 1.6, radius + 3.2, { bore: radius, edge: 0.7 }).translate(0, SIGHT, 0);
  // The stem ends at SIGHT - 4, which lies inside the hole of radius 5. The cutter clears that
  // part away, or the stem would block the view; the ring still overlaps what remains.
  const stem = cut(
    block([x - 1.4, SIGHT - 16, -5], [x + 1.4, SIGHT - 4, 5], 0.5),
    rod(x - 5, x + 5, radius + 0.4, { edge: 0, facets: 8 }).translate(0, SIGHT, 0),
  );
  const drum = join(
    crossRod(6, 7.4, { facets: 12 }).translate(x, SIGHT - 3, 16.4),
    crossRod(34, 2.2, { edge: 0 }).translate(x + 6, SIGHT - 10, 0),
  );
  // Turned to stand on its axis, so it is a flat disc from y 86 to 91 between the cheeks, directly
  // under the peep.
  const wheel = rod(0, 5, 11, { edge: 0, facets: 16 })
    .rotate(0, 0, 90)
    .translate(x, SIGHT - 18, 0);
  return join(eye, stem, drum, wheel);
}
