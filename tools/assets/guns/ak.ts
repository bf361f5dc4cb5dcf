// ak.ts: an assault rifle of stamped steel and laminated wood, with its gas tube above the barrel.

import { engraving } from './engraving';
import { mouth, pin, screw, topCartridge, trigger } from './fittings';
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
  mirrored,
  plate,
  rod,
  row,
  type Solid,
  slab,
  strap,
  turned,
} from './shapes';

/**
 * Axes run x towards the muzzle, y up and z to the right. SIGHT (90) and GAS (54) derive from
 * BORE, so raising it lifts barrel, gas tube and sights together. Receiver, cover, bolt and stock
 * have their own heights and would stay behind.
 */
const BORE = 30; // mm above the grip
const SIGHT = BORE + 60;
const GAS = BORE + 24; // axis of the gas tube
const BUTT = -280;
const MUZZLE = 600;

/**
 * Sides lie at z -15.5 and 15.5. The selector, side rail, rivets and marks read half too, so they
 * follow when the receiver gets wider.
 */
const RECEIVER = { back: -45, front: 214, top: 43, half: 15.5 };
/**
 * Centred on x 166, where the magazine starts. The magazine is 60 long and 26.4 wide over its
 * ribs, which leaves 2 mm at both ends and 0.4 at both sides.
 */
const WELL = { back: 134, front: 198, half: 13.6, top: 26 }; // of the magazine
/**
 * Receiver, cover and recess read this together, so the hole lines up through both shells and
 * stays backed by something dark.
 */
const PORT = { back: 96, front: 188, bottom: 40, top: 57 }; // on the right, in the cover
const HANDGUARD = { back: 217, front: 388, bottom: 7, half: 20 };

export function make(): Promise<Uint8Array> {
  return writeGun('ak', parts(), {});
}

/**
 * Handguard and sight base are lists of two solids that are handed over side by side, not joined
 * here.
 */
export function parts(): GunParts<'ak'> {
  return {
    receiver: receiver(),
    cover: cover(),
    bolt: bolt(),
    recess: recess(),
    selector: selector(),
    'side-rail': sideRail(),
    pins: rivets(),
    marks: marks(),
    magazine: magazine(),
    cartridge: topCartridge(MOUTH),
    'trigger-guard': triggerGuard(),
    trigger: trigger(57, 2, 25),
    grip: grip(),
    stock: stock(),
    'butt-plate': buttPlate(),
    handguard: [handguard(), upperHandguard()],
    'gas-tube': gasTube(),
    'gas-block': gasBlock(),
    barrel: barrel(),
    'sight-base': [rearSightBase(), frontSightBase()],
    'rear-sight': rearSight(),
    'front-sight': frontSight(),
  };
}

// ---- receiver

/** Bent from sheet: flat sides, a dimple above the magazine, a thicker block at both ends. */
function receiver(): Solid {
  const { back, front, top, half } = RECEIVER;
  // A bar's corners are z, then y, and the two numbers after them are the x where it starts and
  // ends.
  const box = bar(
    [
      [-half, 0],
      [half, 0],
      [half, top],
      [-half, top],
    ],
    back,
    front,
  );
  // A plate is outlined in x and y and is centred on z. This one is 3 thick and moved to 16, so it
  // reaches from 14.5 to 17.5 and bites 1 mm into the wall at 15.5.
  const dimple = plate(
    [
      [138, 13],
      [190, 13],
      [190, 23],
      [138, 23],
    ],
    3,
    { edge: 1, corner: 3 },
  ).translate(0, 0, half + 0.5);
  // Starts at y -2, below the floor at 0, so that the cut runs right through instead of ending
  // flush with a face.
  const well = gap([WELL.back, -2, -WELL.half], [WELL.front, WELL.top, WELL.half]);
  const port = gap([PORT.back, PORT.bottom, 4], [PORT.front, top + 5, 30]);
  // Sunk 2 mm into the wall and standing 0.9 out of it. The rear rivets are made longer to clear
  // this.
  const trunnion = bothSides(block([back + 3, 5, half - 2], [back + 34, 37, half + 0.9], 0.8));
  return join(cut(box, bothSides(dimple), well, port), trunnion);
}

/** A vaulted lid with pressed ribs, open on the right where cases leave. */
function cover(): Solid {
  // One section serves both lid and ribs. Growing moves the sides and the top outwards and
  // enlarges the radius by as much, so a rib of 0.9 stands out evenly round the curve. The foot
  // stays at 41.5, which is 1.5 below the receiver's top edge, so the two overlap.
  const vault = (grow: number): Corner[] => [
    [-15 - grow, 41.5],
    [15 + grow, 41.5],
    [15 + grow, 64 + grow, 12 + grow],
    [-15 - grow, 64 + grow, 12 + grow],
  ];
  const lid = bar(vault(0), -41, 216, 1.4, 0);
  // Five ribs start at -8, 12, 32, 52 and 72; the last ends at 80, short of the port at 96.
  const ribs = row(bar(vault(0.9), -8, 0, 0.9, 0), 5, [20, 0, 0]);
  // With 40 of thickness around z 24 it cuts from z 4 outwards and spares the left wall. Its lower
  // edge at 30 lies under the lid's foot, so the opening runs out at the bottom and meets the
  // receiver's port.
  const opening = plate(
    [
      [PORT.back, 30],
      [PORT.front, 30],
      [PORT.front, PORT.top, 2],
      [PORT.back + 16, PORT.top, 6],
      [PORT.back, PORT.top - 9, 3],
    ],
    40,
    { edge: 0 },
  ).translate(0, 0, 24);
  const slope = slab(
    [
      [-60, -30],
      [-34, -30],
      [-34, 30],
      [-60, 30],
    ],
    0,
    30,
    0,
  )
    .rotate(0, 0, 35)
    .translate(-13, 66, 0);
  // Its end stands 6 mm behind the lid, which begins at -41.
  const button = rod(-47, -36, 5.2).translate(0, 48, 0);
  return join(cut(lid, opening, slope), cut(join(...ribs), opening), button);
}

/** The bolt carrier, bright from sliding, and its handle on the right. */
function bolt(): Solid {
  // Reaches from 84 to 190, past both ends of the port (96 to 188), so that neither end of the rod
  // shows.
  const carrier = rod(84, 190, 11.5, { edge: 0 }).translate(0, 46, 0);
  const flat = block([88, 38, 0], [186, 47, 13], 1);
  // Runs from z 8, inside the carrier, to z 30, inside the knob, and so ties the two into one
  // piece.
  const neck = block([170, 43, 8], [180, 51, 30], 1.2);
  const knob = carved(
    [
      { x: 168, top: 54, bottom: 43, half: 4, round: 3 },
      { x: 177, top: 53, bottom: 42, half: 5, round: 4 },
      { x: 186, top: 50, bottom: 43, half: 3.4, round: 3 },
    ],
    { between: 1 },
  ).translate(0, 0, 32);
  return join(carrier, flat, neck, knob);
}

/** What one sees in the dark of the port and of the empty magazine well. */
function recess(): Solid {
  // Both blocks are larger than the holes they back, so their rims sit inside the walls and leave
  // no slit. The disc of radius 4.2 plugs the barrel's bore of radius 4 just behind the place
  // where it widens at 572.
  return join(
    block([WELL.back - 1, WELL.top - 2, -WELL.half - 0.5], [WELL.front + 1, 39, WELL.half + 0.5], 0),
    block([PORT.back - 4, 39, -13], [PORT.front + 4, 52, 5], 0),
    rod(564, 571, 4.2, { edge: 0 }).translate(0, BORE, 0),
  );
}

/** The long lever on the right that is safety, selector and dust cover at once. */
function selector(): Solid {
  const { half } = RECEIVER;
  // Spans z 16.1 to 17.9, so it floats 0.6 off the receiver's side. The hub bridges that gap, and
  // the tab sticks out a further 4.6 for the finger.
  const lever = plate(
    [
      [13, 17],
      [30, 16],
      [56, 25],
      [132, 33],
      [132, 39],
      [92, 39],
      [32, 33],
      [13, 31],
    ],
    1.8,
    { edge: 0.5, corner: 3 },
  ).translate(0, 0, half + 1.5);
  const tab = block([112, 30, half + 1], [130, 32.6, half + 7], 0.7);
  const hub = crossRod(4, 5.6).translate(21, 24, half + 2);
  return join(lever, tab, hub);
}

/** A dovetail on the left for an optic's side mount. */
function sideRail(): Solid {
  const { half } = RECEIVER;
  const foot = block([24, 9, -half - 3], [104, 31, -half + 1], 1);
  // The outer face is 15 high and the inner one 10, which gives the undercut that a mount clamps
  // behind. The inner face lies 1 mm inside the foot, so they join.
  const tail = bar(
    [
      [-half - 7.4, 12.5, 0],
      [-half - 2, 15, 0],
      [-half - 2, 25, 0],
      [-half - 7.4, 27.5, 0],
    ],
    28,
    100,
    0.8,
  );
  // Three notches at 46, 62 and 78 sit evenly about the middle of the tail, which runs from 28 to
  // 100.
  const notches = row(gap([46, 8, -half - 9], [50, 34, -half - 4.6]), 3, [16, 0, 0]);
  return join(foot, cut(tail, notches));
}

function rivets(): Solid {
  const { half } = RECEIVER;
  // Pins go right through, so one width makes the heads on both sides: 33.4 across a receiver of
  // 31 leaves 1.2 at either side.
  const width = 2 * half + 2.4;
  const places: [number, number][] = [
    [-34, 12],
    [-34, 30],
    [-18, 12],
    [-18, 30],
    [8, 30],
    [118, 8],
    [206, 9],
    [206, 20],
    [206, 33],
    [200, 37],
  ];
  const pivots = [pin(57, 12, width - 0.6, 2.6), pin(76, 21, width - 0.6, 2.2)];
  const left = mirrored(screw(64, 20, half + 2.2, 3.4));
  // Rivets with negative x pass through the thicker rear block, whose face is at 16.4. At the
  // plain width they would end at 16.7 and hardly show; with 1.6 more they end at 17.5.
  return join(...places.map(([x, y]) => pin(x, y, x < 0 ? width + 1.6 : width, 2.6)), ...pivots, left);
}

/** Number and year on the left, the selector's two clicks on the right. */
function marks(): Solid {
  const { half } = RECEIVER;
  // The sign of half picks the side. The two clicks stand at x 134, just beyond the lever's tip at
  // 132, so the lever does not cover them.
  return join(
    engraving('417204', 196, 27, -half, 4),
    engraving('1974', 188, 33.6, -half, 3),
    engraving('A', 134, 27, half, 3),
    engraving('1', 134, 20, half, 3),
  );
}

// ---- below

const MOUTH = { x: 166, top: 20, length: 55, radius: 5.6 };
/**
 * Must start at the same point as MOUTH, since the opening is cut there. The arc is 330 × 0.637
 * rad, about 210 mm long. parts() reads MOUTH from further up, which works because it runs after
 * the module has loaded; a call during loading would throw.
 */
const MAGAZINE = { at: [166, 20], radius: 330, to: 36.5 } as const;

/** Curved forward as the tapered cartridges in it lie, with pressed ribs along it. */
function magazine(): Solid {
  // Raises the side from 11.8 to 13.2 over a width of 7.6. Calls must go in rising x, as their
  // corners are strung into one outline.
  const rib = (x: number): Corner[] => [
    [x, 11.8, 0],
    [x + 1.6, 13.2, 0],
    [x + 6, 13.2, 0],
    [x + 7.6, 11.8, 0],
  ];
  const side: Corner[] = [
    [-30, 10.4],
    [-23, 11.8, 0],
    ...rib(-17),
    ...rib(-3),
    ...rib(11),
    [25, 11.8, 0],
    [30, 10.4],
  ];
  // The other side is the same corners with z negated, in reverse order, so that the outline goes
  // on round and does not cross itself.
  const section = [...side, ...side.map(([x, z, r]): Corner => [x, -z, r]).reverse()];
  const body = arched(section, { ...MAGAZINE, steps: 8 }, 1.5);
  const { at, radius, to } = MAGAZINE;
  const floor = block([-32.5, -6.5, -13.6], [32, 0, 13.6], 1.4);
  const angle = (to * Math.PI) / 180;
  // Puts the floor at the end of the arc: at 36.5 degrees that is 166 + 64.7 = 230.7 and 20 -
  // 196.3 = -176.3. It is turned first, while its top centre is still at the origin; turning after
  // the move would swing it away.
  const end = floor
    .rotate(0, 0, to)
    .translate(at[0] + radius * (1 - Math.cos(angle)), at[1] - radius * Math.sin(angle), 0);
  return join(cut(body, mouth(MOUTH)), end);
}

function triggerGuard(): Solid {
  // Both ends of the path lie above y 0, inside the receiver, so no gap shows where the strap
  // meets it.
  const loop = strap(
    [
      [113, 4],
      [111, -24, 7],
      [34, -24, 16],
      [20, 3],
    ],
    2.4,
    15,
  );
  const catchLever = plate(
    [
      [116, 2],
      [127, 2],
      [126, -12, 4],
      [120, -25, 2],
      [114.5, -24, 2],
      [118, -10, 6],
    ],
    13,
    { edge: 1 },
  );
  return join(loop, catchLever);
}

function grip(): Solid {
  // Sections go from bottom to top, and the front edge moves from -19 to 17, which rakes the grip
  // backwards. The top section at y 2 is sunk into the receiver.
  return carvedUp(
    [
      { y: -99, front: -19, back: -64, half: 14.5, round: 9, behind: 13, lean: 16 },
      { y: -80, front: -15, back: -57, half: 15.5, round: 10, behind: 13, lean: 15 },
      { y: -52, front: -6, back: -47, half: 15.5, round: 10, behind: 13, lean: 12 },
      { y: -24, front: 2, back: -38, half: 14.6, round: 9, behind: 12, lean: 7 },
      { y: -8, front: 11, back: -37, half: 13.8, round: 8, behind: 11, lean: 2 },
      { y: 2, front: 17, back: -40, half: 13.6, round: 8, behind: 10 },
    ],
    { between: 1, edge: 1.4 },
  );
}

// ---- stock

function stock(): Solid {
  // Both ends overlap their neighbours: the rear one at -276.6 lies within the butt plate, which
  // ends at -276, and the front one at -43 lies 2 mm inside the receiver.
  return carved(
    [
      { x: BUTT + 3.4, top: 23, bottom: -92, half: 18.5, round: 15, under: 13 },
      { x: -240, top: 25, bottom: -79, half: 19, round: 16, under: 13 },
      { x: -190, top: 28, bottom: -57, half: 18.8, round: 16, under: 13 },
      { x: -130, top: 32, bottom: -29, half: 17.4, round: 15, under: 12 },
      { x: -85, top: 35.5, bottom: -10, half: 16.4, round: 14, under: 11 },
      { x: -43, top: 38, bottom: 2, half: 15.6, round: 12, under: 9 },
    ],
    { between: 2, edge: 0.6 },
  );
}

function buttPlate(): Solid {
  const outer: Corner[] = [
    [-19, -92.6, 13],
    [19, -92.6, 13],
    [19, 23.6, 15],
    [-19, 23.6, 15],
  ];
  const sheet = bar(outer, BUTT, BUTT + 4, 1);
  // Used as a cutter. It reaches 0.8 into a sheet 4 mm thick, so the door is a shallow round
  // recess and not a hole.
  const door = rod(BUTT - 4, BUTT + 0.8, 10, { edge: 0, facets: 16 }).translate(0, -34, 0);
  const loop = strap(
    [
      [-224, -64],
      [-228, -86, 4],
      [-246, -92, 4],
      [-243, -70],
    ],
    2.6,
    18,
    0,
  );
  return join(cut(sheet, door), loop);
}

// ---- front

/** Laminated wood that swells a little where the hand lies; the underside is straight and flat. */
function handguard(): Solid {
  const { back, front, bottom, half } = HANDGUARD;
  return carved(
    [
      { x: back, top: 42, bottom, half: half - 2, round: 3, under: 8 },
      { x: back + 50, top: 42, bottom, half: half + 1.2, round: 4, under: 9 },
      { x: front - 55, top: 42, bottom, half: half + 1.2, round: 4, under: 9 },
      { x: front, top: 42, bottom, half: half - 2, round: 3, under: 8 },
    ],
    { between: 2 },
  );
}

function upperHandguard(): Solid {
  const { back, front, half } = HANDGUARD;
  // Its bottom at 41 lies 1 mm below the top of the lower handguard, so no daylight shows between
  // them.
  const shell = carved(
    [
      { x: 284, top: GAS + 14, bottom: 41, half: half - 4, round: 13, under: 2 },
      { x: 320, top: GAS + 15, bottom: 41, half: half - 3, round: 14, under: 2 },
      { x: front - 4, top: GAS + 13, bottom: 41, half: half - 4, round: 12, under: 2 },
    ],
    { between: 1 },
  );
  // The channel has radius 9.4 for a gas tube of 9.2, and it overshoots the shell at both ends so
  // that it comes out open.
  return cut(shell, rod(back, front + 9, 9.4, { edge: 0 }).translate(0, GAS, 0));
}

function gasTube(): Solid {
  // Starts inside the rear sight base, which ends at 282, and ends inside the gas block's socket,
  // which begins at 400. The ring covers the step from sight base to handguard.
  const tube = rod(270, 408, 9.2, { edge: 0 }).translate(0, GAS, 0);
  const ring = rod(279, 284, 12).translate(0, GAS, 0);
  return join(tube, ring);
}

/** Leads gas from the barrel up into the tube; with the cap that holds the handguard, and the cleaning rod. */
function gasBlock(): Solid {
  const { front, bottom, half } = HANDGUARD;
  // 1 mm larger all round than the handguard's front section, except at the rounding, and
  // overlapping it by 1 mm, so it reads as a cap.
  const cap = bar(
    [
      [-half + 1, bottom - 1, 9],
      [half - 1, bottom - 1, 9],
      [half - 1, 43, 4],
      [-half + 1, 43, 4],
    ],
    front - 1,
    front + 8,
  );
  const ring = rod(404, 446, 12.4, { facets: 16 }).translate(0, BORE, 0);
  const upright = plate(
    [
      [408, BORE],
      [442, BORE],
      [436, BORE + 14, 4],
      [420, GAS + 8, 4],
      [408, GAS + 8],
    ],
    13,
  );
  const socket = rod(400, 424, 12.6, { facets: 16 }).translate(0, GAS, 0);
  // Hangs 13.6 under the bore. With the barrel's radius of 8.4 and its own of 2.6, that leaves 2.6
  // of air between them.
  const cleaningRod = rod(394, 574, 2.6, { edge: 0 }).translate(0, BORE - 13.6, 0);
  const knob = rod(574, 581, 3.6).translate(0, BORE - 13.6, 0);
  const loop = strap(
    [
      [430, 22],
      [428, 9, 4],
      [410, 9, 4],
      [410, 22],
    ],
    2.6,
    4,
    0,
  ).translate(0, 0, -9);
  return join(cap, ring, upright, socket, cleaningRod, knob, loop);
}

/** With a slanted brake at its end that pushes the muzzle down. */
function barrel(): Solid {
  // Turned profiles are x and radius about the axis at height 0. Tube, brake and cutters are built
  // there and raised to BORE together at the end.
  const tube = turned([
    [200, 0],
    [200, 11],
    [300, 11],
    [310, 8.4],
    [564, 8.4],
    [564, 0],
  ]);
  const brake = rod(563, MUZZLE, 9.5, { edge: 0.9 });
  // The cutting edge falls from x 578 at the top to 604 at the bottom. The upper rim of the brake
  // thus ends near 581, while its lowest part keeps the full length to 600.
  const slant = plate(
    [
      [578, 12],
      [620, 12],
      [620, -9],
      [604, -9],
    ],
    40,
    { edge: 0 },
  );
  // Taken out after tube and brake are joined, so it passes through both. It runs on to 640 to
  // leave the muzzle open.
  const bore = turned(
    [
      [520, 0],
      [520, 4],
      [572, 4],
      [573, 6.6],
      [640, 6.6],
      [640, 0],
    ],
    24,
  );
  return cut(join(tube, brake), slant, bore).translate(0, BORE, 0);
}

// ---- sights

function rearSightBase(): Solid {
  const body = plate(
    [
      [214, 26],
      [282, 26],
      [282, GAS + 14, 3],
      [270, GAS + 24, 5],
      [232, GAS + 25, 5],
      [223, GAS + 12, 4],
      [214, GAS + 9, 2],
    ],
    25,
  );
  // The floor falls 14 over 100, the same slope as the underside of the leaf (7 over 50). Change
  // one and the other must follow. The width of 13.4 leaves the leaf 0.4 on either side.
  const channel = plate(
    [
      [200, SIGHT - 5],
      [300, SIGHT - 19],
      [300, SIGHT + 9],
      [200, SIGHT + 9],
    ],
    13.4,
    { edge: 0 },
  );
  const lever = strap(
    [
      [274, GAS - 2],
      [262, GAS + 4, 4],
      [250, GAS + 4],
    ],
    4,
    3,
    0,
  ).translate(0, 0, 14);
  const hub = pin(274, GAS - 1, 31, 4.4);
  return join(cut(body, channel), lever, hub);
}

/** A leaf that lies on its ramp, with the notch at its rear end. */
function rearSight(): Solid {
  const leaf = plate(
    [
      [226, SIGHT - 9],
      [276, SIGHT - 16],
      [276, SIGHT - 12.6],
      [226, SIGHT - 5.6],
    ],
    12.6,
    { edge: 0.6 },
  );
  // Its top is at SIGHT, level with the tip of the front post, so the line of aim runs parallel to
  // the bore and 60 above it.
  const blade = block([225, SIGHT - 9, -9], [229.4, SIGHT, 9], 0.7);
  const slider = block([242, SIGHT - 12.6, -10.4], [252, SIGHT - 7, 10.4], 0.9);
  // Plates are outlined in x and y, so this is drawn across x and then turned a quarter about y to
  // cut along the barrel.
  const notch = plate(
    [
      [-2.7, SIGHT + 2, 0],
      [-2.7, SIGHT - 3.6, 1.6],
      [2.7, SIGHT - 3.6, 1.6],
      [2.7, SIGHT + 2, 0],
    ],
    20,
    { edge: 0 },
  )
    .rotate(0, -90, 0)
    .translate(227, 0, 0);
  return join(cut(blade, notch), leaf, slider);
}

/** A clamp on the barrel with two ears that guard the post. */
function frontSightBase(): Solid {
  const ring = rod(530, 562, 12).translate(0, BORE, 0);
  const column = plate(
    [
      [532, BORE],
      [560, BORE],
      [556, BORE + 36, 3],
      [536, BORE + 36, 3],
    ],
    14,
  );
  // The right ear alone. Its foot starts at z 0, so it meets its mirror image in the middle, and
  // its tip stands 7.4 above the post.
  const ear = bar(
    [
      [6, BORE + 32, 0],
      [11, BORE + 36, 6],
      [12.6, SIGHT - 4, 10],
      [8.4, SIGHT + 7.4, 1],
      [6.6, SIGHT + 6.4, 1],
      [9.4, SIGHT - 4, 8],
      [8, BORE + 39, 4],
      [0, BORE + 37, 0],
      [0, BORE + 32, 0],
    ],
    538,
    554,
    0.8,
    0,
  );
  return join(ring, column, bothSides(ear));
}

function frontSight(): Solid {
  // Here the first number is a height: the post is turned along x and then stood upright. It
  // starts 2 mm inside the column's top at BORE + 36, so it does not float.
  const post = turned(
    [
      [BORE + 34, 0],
      [BORE + 34, 3.4],
      [BORE + 46, 3.4],
      [BORE + 47, 2.2],
      [SIGHT, 2],
      [SIGHT, 0],
    ],
    16,
  );
  return post.rotate(0, 0, 90).translate(546, 0, 0);
}
