// mp5.ts: a slim submachine gun of pressed steel and polymer, with a drum sight and its cocking tube above the barrel.

import { ridges } from './checkering';
import { engraving } from './engraving';
import { mouth, pin, screw, topCartridge, trigger } from './fittings';
import { type GunPart, type GunParts, writeGun } from './gun-file';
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
  rounded,
  row,
  type Solid,
  strap,
  turned,
} from './shapes';

/**
 * Throughout, x runs forward to the muzzle, y up and z to the right, so the left flank has
 * negative z.
 */
const BORE = 30; // mm above the grip
/**
 * The line of sight, at 80: the front post and the rear drum both end at this height. The test
 * wants the two sight points level to within 0.05 mm, so move both through this constant.
 */
const SIGHT = BORE + 50;
const TUBE = { y: BORE + 23, radius: 10, front: 354 }; // the cocking tube
const BUTT = -260;
const MUZZLE = 420;

const RECEIVER = { back: -50, front: 168, bottom: 10, top: BORE + 32, half: 16.4 };
const LOWER = { back: -48, front: 92, half: 15.4 };
const WELL = { back: 97, front: 134, half: 11.4, top: BORE - 9 };
const PORT = { back: 66, front: 110, bottom: BORE - 4, top: BORE + 10 }; // on the right
/**
 * x is the handle's place at rest. It slides back by travel, from 322 to 262; the slot, its floor
 * and the cut in the handguard are all derived from these two numbers.
 */
const HANDLE = { x: 322, travel: 60 }; // on the left
const HANDGUARD = { back: 167, front: 332, half: 22.6, bottom: BORE - 22 };
const DRUM = { x: -24, radius: 11.4 };
const POST = 358;

/**
 * The mounts are given by the constants of the surfaces they lie on, so they follow when those
 * change. The side mount, at x 310, sits ahead of the finger grooves, which end at 292.
 */
export function make(): Promise<Uint8Array> {
  return writeGun('mp5', parts(), {
    'optic-mount': [56, RECEIVER.top, 0],
    'side-mount': [HANDGUARD.front - 22, BORE - 2, -HANDGUARD.half],
  });
}

/**
 * The keys must be those of GLB_GUNS.mp5.parts, which the test compares with what the game finds.
 * An array puts several solids under one name. MOUTH is declared further down, which works because
 * nothing here calls parts() while the module loads.
 */
export function parts(): GunParts<'mp5'> {
  return {
    receiver: [receiver(), magazineWell()],
    stock: stock(),
    'butt-pad': buttPad(),
    'cocking-tube': cockingTube(),
    'cocking-handle': cockingHandle(),
    barrel: barrel(),
    handguard: handguard(),
    lower: lower(),
    selector: selector(),
    marks: marks(),
    magazine: magazine(),
    cartridge: topCartridge(MOUTH),
    trigger: trigger(46, -2, 23),
    'front-sight': frontSight(),
    'sight-hood': hood(),
    'sight-base': [frontBase(), rearBase()],
    'rear-sight': drum(),
    'bolt-face': bolt(),
    pins: pins(),
    recess: recess(),
  };
}

// ---- receiver

/** Pressed from sheet: a wide tunnel for the bolt below, a narrow one for the cocking rod on top. */
function receiver(): Solid {
  const { back, front, bottom, top, half } = RECEIVER;
  // Right half of the cross-section as [z, y, radius], from the bottom up. The left half is the
  // same with z negated and the order reversed, so that the outline runs round once without
  // crossing itself.
  const right: Corner[] = [
    [half, bottom],
    [half, BORE + 11, 8],
    [10.6, BORE + 19, 5],
    [10.2, top, 9.4],
  ];
  const body = bar(
    [...right, ...right.map(([z, y, r]): Corner => [-z, y, r]).reverse()],
    back,
    front,
    1.2,
    1,
  );
  // 12 mm thick and centred on z 17, it reaches from 11 to 23: through the right wall at 16.4, but
  // nowhere near the left one.
  const port = plate(rounded(PORT.back, PORT.front, PORT.bottom, PORT.top, 3), 12, { edge: 0 }).translate(
    0,
    0,
    17,
  );
  const groove = (from: number, to: number) =>
    plate(rounded(from, to, BORE - 8, BORE - 4, 1.9), 2, { edge: 0 }).translate(0, 0, half + 0.4);
  const pressed = bothSides(join(groove(-38, 58), groove(118, 158)));
  const well = gap([WELL.back, -40, -WELL.half], [WELL.front, WELL.top, WELL.half]);
  // Centred 0.2 mm inside the flank and 2 mm thick, the bead stands 0.8 mm proud and is rooted 1.2
  // mm deep. It is joined on after the cuts, as the weld is, so none of them can bite into it.
  const bead = bothSides(
    plate(rounded(-30, 50, BORE + 1, BORE + 5.4, 2.1), 2, { edge: 0.9, corner: 0 }).translate(
      0,
      0,
      half - 0.2,
    ),
  );
  const weld = bothSides(
    plate(rounded(126, 152, BORE - 0.4, BORE + 8, 3.6), 2, { edge: 0.9 }).translate(0, 0, half - 0.2),
  );
  return join(cut(body, port, pressed, well), bead, weld);
}

/** It leans forward and has a paddle behind it that lets the magazine go. */
function magazineWell(): Solid {
  const side: Corner[] = [
    [92, -17],
    [97, -25],
    [141, -25],
    [145, -18],
    [152, 12],
    [92, 12],
  ];
  // The same WELL limits as the hole in the receiver, so the two line up into one shaft. The rim
  // is joined on before this cut; added afterwards, it would close the opening.
  const inside = gap([WELL.back, -60, -WELL.half], [WELL.front, WELL.top, WELL.half]);
  const rim = plate(
    [
      [94, -27],
      [143, -27],
      [144, -20],
      [94, -20],
    ],
    31,
    { edge: 1.2 },
  );
  const paddle = plate(
    [
      [88, 3],
      [95, 3],
      [94, -20],
      [90, -31, 2],
      [87, -29, 2],
    ],
    12,
    { edge: 0.9 },
  );
  return join(cut(join(plate(side, 28.6, { edge: 1.4 }), rim), inside), paddle);
}

function bolt(): Solid {
  // Larger than the port on all sides, so no gap shows around it. Its face at z 13 lies 2 mm above
  // the port's floor at 11 and 3.4 mm below the receiver's flank.
  const body = block([PORT.back - 3, PORT.bottom - 3, 2], [PORT.front + 3, PORT.top + 2, 13], 0);
  const extractor = block([PORT.back + 20, BORE + 2, 10], [PORT.front - 2, BORE + 6, 14], 0.7);
  return join(body, extractor);
}

/**
 * Thin pieces that line the bottoms of openings cut elsewhere, as a part of their own so that they
 * can have their own finish. Each overlaps the solid behind it, so that its face and not the cut's
 * is what one sees.
 */
function recess(): Solid {
  const { y, radius } = TUBE;
  const roof = block(
    [WELL.back - 1, WELL.top - 3, -WELL.half - 0.6],
    [WELL.front + 1, WELL.top + 1, WELL.half + 0.6],
    0,
  );
  // The slot is cut to z -3.6 and this face lies at -4, so it covers the floor by 0.4 mm.
  const inSlot = block([HANDLE.x - HANDLE.travel - 8, y - 5, -4], [HANDLE.x + 8, y + 5, -2.6], 0);
  const inTube = rod(TUBE.front - 3, TUBE.front + 0.2, radius - 3, { edge: 0 }).translate(0, y, 0);
  const inBore = rod(MUZZLE - 14, MUZZLE - 4, 4.7, { edge: 0, facets: 8 }).translate(0, BORE, 0);
  return join(roof, inSlot, inTube, inBore);
}

// ---- cocking tube

function cockingTube(): Solid {
  const { y, radius, front } = TUBE;
  const tube = turned([
    [RECEIVER.front - 6, 0],
    [RECEIVER.front - 6, radius],
    [front - 1, radius],
    [front, radius - 1],
    [front, radius - 2.4],
    [front - 2, radius - 2.8],
    [front - 2, 0],
  ]).translate(0, y, 0);
  // Runs from x 257.6 to 326.4. The lever is 6 mm wide, so at either end of its 60 mm travel 1.4
  // mm is left.
  const way = plate(rounded(HANDLE.x - HANDLE.travel - 4.4, HANDLE.x + 4.4, y - 3, y + 3, 2.9), 12, {
    edge: 0,
  });
  const rest = gap([HANDLE.x - HANDLE.travel - 4.4, y, -20], [HANDLE.x - HANDLE.travel + 3, y + 8, -3]);
  return cut(tube, way.translate(0, 0, -9.6), rest);
}

/** It folds out to the left; in its notch at the slot's rear end it holds the bolt open. */
function cockingHandle(): Solid {
  const { x } = HANDLE;
  const { y, radius } = TUBE;
  // The inner end stops at z -4.4, 0.4 mm short of the lining in the slot, so the lever can slide
  // without cutting into it.
  const lever = block([x - 3, y - 2.4, -radius - 14], [x + 3, y + 2.4, -4.4], 0.8);
  const knob = turned(
    [
      [-5, 0],
      [-5, 4],
      [-3.6, 5.4],
      [4, 5.8],
      [9, 5],
      [11, 3],
      [11, 0],
    ],
    12,
  ).translate(x, y, -radius - 15);
  // Turned about the x axis through the origin first and moved to the knob afterwards; in the
  // other order they would swing around the gun. At 4.9 from the axis they cut up to 0.9 mm into a
  // radius of 5.8.
  const grooves = Array.from({ length: 6 }, (_, i) =>
    gap([-6, 4.9, -0.6], [12, 9, 0.6]).rotate(60 * i, 0, 0),
  ).map((groove) => groove.translate(x, y, -radius - 15));
  return join(lever, cut(knob, grooves));
}

// ---- barrel and handguard

/** With three lugs behind the muzzle. */
function barrel(): Solid {
  // The profile goes forward along the outside, round the muzzle and back along the bore, which
  // ends blind 50 mm in. Tube and lugs are built about the x axis and raised to BORE together at
  // the end, since the lugs are rotated about that axis.
  const tube = turned([
    [RECEIVER.front - 8, 0],
    [RECEIVER.front - 8, 9],
    [352, 9],
    [372, 9],
    [376, 7.5],
    [MUZZLE - 1.2, 7.5],
    [MUZZLE, 6.3],
    [MUZZLE, 5.7],
    [MUZZLE - 1.2, 4.5],
    [MUZZLE - 50, 4.5],
    [MUZZLE - 50, 0],
  ]);
  const lug = gap([390, 5, -2.6], [399, 9.2, 2.6]);
  const lugs = [0, 90, 180, 270].map((angle) => lug.rotate(angle, 0, 0));
  return join(tube, lugs).translate(0, BORE, 0);
}

/** Wide, so that the hand stays off the hot barrel, with long grooves for the fingers. */
function handguard(): Solid {
  const { back, front, half, bottom } = HANDGUARD;
  // Below the tube's axis, so the handguard is open above and the tube lies in a trough cut 0.6 mm
  // wider than its radius.
  const top = TUBE.y - 1.6;
  const body = carved(
    [
      { x: back, top, bottom: bottom + 5, half: half - 5, round: 5, under: 11 },
      { x: back + 14, top, bottom: bottom + 2, half: half - 2.4, round: 6, under: 13 },
      { x: back + 50, top, bottom, half, round: 6, under: 15 },
      { x: front - 34, top, bottom, half, round: 6, under: 15 },
      { x: front - 10, top, bottom: bottom + 0.6, half: half - 0.6, round: 6, under: 14 },
      { x: front, top, bottom: bottom + 3, half: half - 3, round: 6, under: 12 },
    ],
    { edge: 1.4 },
  );
  const groove = plate(rounded(back + 24, front - 40, -1.8, 1.8, 1.7), 3, { edge: 0.6, corner: 0 }).translate(
    0,
    BORE + 5,
    half + 0.4,
  );
  const room = rod(back - 5, front + 5, TUBE.radius + 0.6, { edge: 0 }).translate(0, TUBE.y, 0);
  // Room for the knob over its whole stroke: at the rear it reaches back to x 257 and the cut
  // begins at 253; below, it reaches y 47.2 and the cut 46.4.
  const handleWay = gap([HANDLE.x - HANDLE.travel - 9, TUBE.y - 6.6, -60], [front + 9, TUBE.y + 9, -6]);
  const bore = rod(front - 4, front + 4, 12, { edge: 0 }).translate(0, BORE, 0);
  return cut(body, room, handleWay, bore, bothSides(join(row(groove, 3, [0, -6.4, 0]))));
}

// ---- below

/** Grip and trigger housing in one piece of polymer. */
function lower(): GunPart {
  const { back, front, half } = LOWER;
  // Its top at 13 goes 3 mm up into the receiver, whose bottom is at 10, so no seam opens between
  // the two parts.
  const housing = plate(
    [
      [back, 4],
      [back + 12, -4, 8],
      [front, -5],
      [front, 13],
      [back, 13],
    ],
    2 * half,
    { edge: 1.6 },
  );
  const guard = strap(
    [
      [84, -3],
      [82, -33, 13],
      [32, -34, 16],
      [14, -4],
    ],
    4,
    13,
    1.2,
  );
  // The ridges are given the bare grip to follow, without housing and guard, and are kept apart
  // from the body in the GunPart.
  const hold = ridges({ from: -30, to: -6, bottom: -88, top: -34, lean: 0.27 }, grip());
  return { body: join(housing, guard, grip()), ridges: hold };
}

function grip(): Solid {
  // Sections from the foot up. The uppermost, at y 2, ends inside the housing, which begins about
  // 4 mm below zero, so the two join without a step.
  return carvedUp(
    [
      { y: -106, front: -20, back: -65, half: 14.6, round: 9, behind: 12, lean: 10 },
      { y: -86, front: -15, back: -58, half: 15.2, round: 10, behind: 13, lean: 12 },
      { y: -60, front: -6.4, back: -50, half: 15, round: 10, behind: 13, lean: 11 },
      { y: -42, front: 1, back: -44.6, half: 14.6, round: 10, behind: 12, lean: 8 },
      { y: -26, front: 2.4, back: -40, half: 14.2, round: 9, behind: 11, lean: 5 },
      { y: -10, front: 9, back: -40, half: 14, round: 8, behind: 10 },
      { y: 2, front: 19, back: -47, half: 14, round: 7, behind: 9 },
    ],
    { between: 1, edge: 1.8 },
  );
}

/** A lever on either side. */
function selector(): Solid {
  const lever = plate(
    [
      [-5, -4.4, 4.3],
      [17, -2.6, 2.4],
      [17, 2.6, 2.4],
      [-5, 4.4, 4.3],
    ],
    3.4,
    { edge: 1 },
  );
  // Tilted about its pivot at the origin before it is moved, which drops the front end by about 4
  // mm. It is sunk 0.3 mm into the housing so that it does not float. In here the name hides the
  // imported turned().
  const turned = lever.rotate(0, 0, -14).translate(16, 4, LOWER.half + 1.4);
  return bothSides(turned);
}

/** Safe, single shots, bursts around the lever; the cartridge on the well. */
function marks(): Solid {
  // Written out for each flank, since mirrored letters would read backwards. Those on the right
  // sit 2.4 mm further back. The calibre's -14.3 is half the 28.6 mm width of the magazine well,
  // so the two must change together.
  const { half } = LOWER;
  return join(
    engraving('S', 40, 7, -half, 2.4),
    engraving('E', 41.6, 2.4, -half, 2.4),
    engraving('F', 41, -2.4, -half, 2.4),
    engraving('S', 37.6, 7, half, 2.4),
    engraving('E', 39.2, 2.4, half, 2.4),
    engraving('F', 38.6, -2.4, half, 2.4),
    engraving('CAL 9X19', 138, -14, -14.3, 3),
  );
}

/**
 * x is the middle of the well, (97 + 134) / 2. CURVE.at repeats x and top as plain numbers, so
 * keep them in step, or the mouth is cut beside the magazine's upper end.
 */
const MOUTH = { x: 115.5, top: 16.4, length: 29, radius: 4.9 };
const CURVE = { at: [115.5, 16.4], radius: 560, to: 18.6 } as const;

/** Curved a little, with pressed lines along it. */
function magazine(): Solid {
  // Four corners that raise the wall from 9.6 to 10.6 over 6.2 mm; the well's wall at 11.4 leaves
  // 0.8 mm. The ribs must come in rising x, as they are strung into the outline between the plain
  // corners.
  const rib = (x: number): Corner[] => [
    [x, 9.6, 0],
    [x + 1.2, 10.6, 0],
    [x + 5, 10.6, 0],
    [x + 6.2, 9.6, 0],
  ];
  const side: Corner[] = [[-16.8, 8.6], [-13, 9.6, 0], ...rib(-9), ...rib(3), [13, 9.6, 0], [16.8, 8.6]];
  const section = [...side, ...side.map(([x, z, r]): Corner => [x, -z, r]).reverse()];
  const { at, radius, to } = CURVE;
  const angle = (to * Math.PI) / 180;
  // The floor is leant by the full angle and set at the end of the arc: with 18.6 degrees and a
  // radius of 560 that is 29.3 mm forward and 178.6 mm down, at about x 144.7, y -162.2.
  const floor = block([-19, -6, -12], [18.6, 0, 12], 1.4)
    .rotate(0, 0, to)
    .translate(at[0] + radius * (1 - Math.cos(angle)), at[1] - radius * Math.sin(angle), 0);
  return join(cut(arched(section, { ...CURVE, steps: 8 }, 1), mouth(MOUTH)), floor);
}

// ---- stock

/** Fixed, with a steel-framed neck where it slides onto the receiver. */
function stock(): Solid {
  const top = BORE + 23;
  const body = carved(
    [
      { x: BUTT + 13, top: top - 1, bottom: -80, half: 16.4, round: 13, under: 10 },
      { x: -226, top, bottom: -68, half: 16.8, round: 13, under: 10 },
      { x: -190, top, bottom: -42, half: 16.4, round: 13, under: 10 },
      { x: -150, top, bottom: -16, half: 15.8, round: 13, under: 10 },
      { x: -110, top, bottom: -2, half: 15.4, round: 13, under: 9 },
      { x: RECEIVER.back - 16, top: top + 1, bottom: 3, half: 15.8, round: 12, under: 7 },
    ],
    { between: 1, edge: 1, round: 5 },
  );
  // Bridges stock and receiver: it overlaps the body by 2 mm behind and the receiver by 5 mm in
  // front, 1 mm wider than the receiver on each side.
  const cap = carved(
    [
      { x: RECEIVER.back - 18, top: BORE + 27, bottom: 1, half: 16.8, round: 13, under: 6 },
      { x: RECEIVER.back - 8, top: BORE + 31, bottom: 0, half: 17.4, round: 13, under: 5 },
      { x: RECEIVER.back + 5, top: BORE + 31.4, bottom: 0, half: 17.4, round: 11, under: 5 },
    ],
    { edge: 1.4, round: 5 },
  );
  const sling = plate(
    [
      [-233, -52, 5],
      [-215, -46, 5],
      [-215, -20, 5],
      [-233, -20, 5],
    ],
    60,
    { edge: 0 },
  );
  // Its floor is flat at z 15.5 while the stock narrows forward, so the groove gets shallower,
  // from 1.3 mm where the stock is 16.8 wide to a side to 0.3 mm at 15.8, and then runs out.
  const groove = plate(
    [
      [-232, 24],
      [-90, 24],
      [-90, 28.6],
      [-232, 28.6],
    ],
    3,
    { edge: 0.8, corner: 2 },
  ).translate(0, 0, 17);
  return join(cut(body, sling, bothSides(groove)), cap);
}

function buttPad(): Solid {
  // Corners are [z, y, radius]. Grown by 0.8, the pad stands out around the stock's end and
  // overlaps it by 1 mm in length.
  const section = (grow: number): Corner[] => [
    [-16.4 - grow, -81 - grow, 11],
    [16.4 + grow, -81 - grow, 11],
    [16.4 + grow, BORE + 22 + grow, 14],
    [-16.4 - grow, BORE + 22 + grow, 14],
  ];
  const pad = bar(section(0.8), BUTT, BUTT + 14, 2.4);
  const grooves = row(gap([BUTT - 1, -70, -30], [BUTT + 1.2, -67, 30]), 8, [0, 15.6, 0]);
  return cut(pad, grooves);
}

// ---- sights

/** Ring, column and the saddle under the hood. */
function frontBase(): Solid {
  const ring = rod(345, 371, 12, { facets: 16 }).translate(0, BORE, 0);
  const column = plate(
    [
      [345, BORE],
      [371, BORE],
      [369, SIGHT - 13],
      [349, SIGHT - 13],
    ],
    13,
    { edge: 1.4 },
  );
  // Solid over the end of the cocking tube, which stops at 354. The cut below leaves only a wall
  // of 1.8 mm around the tube from 343 to 346.
  const saddle = rod(343, 368, TUBE.radius + 1.8).translate(0, TUBE.y, 0);
  const lip = cut(saddle, rod(330, 346, TUBE.radius, { edge: 0 }).translate(0, TUBE.y, 0));
  const loop = strap(
    [
      [366, BORE - 4],
      [368, BORE - 22, 4],
      [352, BORE - 22, 4],
      [352, BORE - 6],
    ],
    2.8,
    5,
    0,
  );
  return join(ring, column, lip, loop);
}

/** A round guard through which the eye centres the post. */
function hood(): Solid {
  // The lowest point of the ring, at 65.2, sinks 1.8 mm into the column, which ends at 67.
  return rod(POST - 6, POST + 6, 13.8, { bore: 11.4, edge: 0.8, facets: 32 }).translate(0, SIGHT - 1, 0);
}

/**
 * The profile is written along x with heights as its lengths; the quarter turn stands it upright,
 * so its end at SIGHT becomes the tip. The foot starts 1 mm inside the column.
 */
function frontSight(): Solid {
  return turned([
    [SIGHT - 14, 0],
    [SIGHT - 14, 3.2],
    [SIGHT - 9, 3.2],
    [SIGHT - 8, 2.3],
    [SIGHT, 2.1],
    [SIGHT, 0],
  ])
    .rotate(0, 0, 90)
    .translate(POST, 0, 0);
}

/** A bed with two cheeks that hold the drum. */
function rearBase(): Solid {
  const { x, radius } = DRUM;
  const { top } = RECEIVER;
  const bed = plate(
    [
      [x - 17, top - 4],
      [x + 22, top - 4],
      [x + 15, top + 3.4, 3],
      [x - 15, top + 3.4, 3],
    ],
    20,
    { edge: 1.2 },
  );
  // The inner faces lie 0.3 mm off the drum, so the two never share a surface.
  const cheek = plate(
    [
      [x - 8, top - 3],
      [x + 8, top - 3],
      [x + 5, top + 10, 3],
      [x - 5, top + 10, 3],
    ],
    2.6,
    { edge: 0.8 },
  ).translate(0, 0, radius + 1.6);
  const clamp = block([x - 8, top - 4, -radius - 2.8], [x + 8, top + 1, radius + 2.8], 0.8);
  return join(bed, bothSides(cheek), clamp);
}

/** Turned, it offers another hole or notch; the open notch is up. */
function drum(): Solid {
  // Built upright about the origin, since notch, holes and clicks are all turned about the drum's
  // axis; only the finished drum is moved back to x.
  const { x, radius } = DRUM;
  const body = turned(
    [
      [RECEIVER.top + 3, 0],
      [RECEIVER.top + 3, radius - 1],
      [RECEIVER.top + 4, radius],
      [SIGHT - 1.4, radius],
      [SIGHT, radius - 1.4],
      [SIGHT, 0],
    ],
    32,
  ).rotate(0, 0, 90);
  // Drawn across the gun and then turned to run lengthwise through the whole drum: 5 mm wide and 4
  // mm deep, open at the top.
  const notch = plate(
    [
      [-2.5, SIGHT + 3, 0],
      [-2.5, SIGHT - 4, 2.3],
      [2.5, SIGHT - 4, 2.3],
      [2.5, SIGHT + 3, 0],
    ],
    40,
    { edge: 0 },
  ).rotate(0, 90, 0);
  // Blind, 2 mm deep and below the notch; the angles leave out 0 and 180, where the notch runs
  // out.
  const holes = [60, 120, 240, 300].map((angle) =>
    rod(radius - 2, radius + 3, 2.4, { edge: 0, facets: 8 })
      .translate(0, SIGHT - 8.4, 0)
      .rotate(0, angle, 0),
  );
  // Offset by 30 degrees, so that the nicks fall between the holes and clear of the notch.
  const clicks = Array.from({ length: 6 }, (_, i) =>
    gap([radius - 0.9, SIGHT - 3, -1], [radius + 2, SIGHT + 1, 1]).rotate(0, 30 + 60 * i, 0),
  );
  return cut(body, notch, holes, clicks).translate(x, 0, 0);
}

// ---- small things

function pins(): Solid {
  const { half } = RECEIVER;
  // Two rods on one axis, the thinner 0.7 mm longer at each end, which gives a stepped head. The
  // rear pin is measured by the wider receiver, the front one by the lower; otherwise the rear
  // heads would vanish inside the receiver.
  const push = (x: number, y: number, width: number) =>
    join(crossRod(width, 3.6, { facets: 10 }), crossRod(width + 1.4, 2.2, { facets: 10 })).translate(x, y, 0);
  const through = [push(-40, 8, 2 * half + 2.4), push(87, 6, 2 * LOWER.half + 1)];
  const small = pin(61, 5, 2 * LOWER.half + 0.8, 2);
  const windage = screw(DRUM.x, RECEIVER.top + 6, DRUM.radius + 2.8, 2.4);
  return join(through, small, windage);
}
