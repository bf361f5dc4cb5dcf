// shotgun.ts: a pump shotgun with a polymer stock, a ribbed barrel and a red dot sight on its rail.

import { pin, rail, screw, trigger } from './fittings';
import { type GunParts, writeGun } from './gun-file';
import {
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
  strap,
  turned,
} from './shapes';

/**
 * Builds the solids of the gun from a few shared measures and hands them, by part name, to
 * writeGun(), whose bytes make() passes on. In mm, x runs from the butt at -320 to the muzzle at
 * 640, y goes up and z to the right. A solid is drawn where it belongs, or about the x axis and
 * then turned and moved there. Neighbours run into each other by a few mm, so that no slit opens
 * between them, and recess() lies behind the openings that other methods cut.
 */
const BORE = 36; // mm above the grip
const SIGHT = BORE + 45; // middle of the lens
/**
 * Axis of the tube, at y 9.5. Its radius of 11.6 and the barrel's 11.5 add up to 23.1, so 26.5
 * between the axes leaves 3.4 mm of air.
 */
const TUBE = BORE - 26.5;
const BUTT = -320;
const MUZZLE = 640;

const RECEIVER = { back: -32, front: 186, top: 53, bottom: -4, half: 17 };
const PORT = { back: 78, front: 152, bottom: 25, top: 45 }; // on the right, where hulls leave
const TUBE_RADIUS = 11.6;
const PUMP = { back: 284, front: 456, half: 23 };
const LENS = { x: 92, half: 14, high: 12 };

export function make(): Promise<Uint8Array> {
  return writeGun('shotgun', parts(), {});
}

export function parts(): GunParts<'shotgun'> {
  return {
    receiver: receiver(),
    bolt: bolt(),
    recess: recess(),
    'trigger-guard': triggerGuard(),
    trigger: trigger(54, -2, 24),
    stock: stock(),
    'butt-pad': buttPad(),
    barrel: barrel(),
    rib: rib(),
    bead: bead(),
    tube: tube(),
    clamp: clamp(),
    'shell-holder': shellHolder(),
    shells: spareShells(hull()),
    'shell-heads': spareShells(head()),
    pump: pump(),
    'action-bars': actionBars(),
    'top-rail': rail(-14, 166, 61, 9),
    'dot-frame': dotFrame(),
    'dot-lens': lens(),
    pins: pins(),
  };
}

// ---- receiver

/** Milled from one piece, rounded on top, with the port, the loading port and the ways of the action bars cut in. */
function receiver(): Solid {
  const { back, front, top, bottom, half } = RECEIVER;
  const body = carved(
    [
      { x: back, top: top - 5, bottom: bottom + 2, half: half - 1.4, round: 7, under: 4 },
      { x: back + 34, top, bottom, half, round: 8, under: 4 },
      { x: front - 20, top, bottom, half, round: 8, under: 4 },
      { x: front, top: top - 1, bottom: bottom + 1, half: half - 0.8, round: 8, under: 4 },
    ],
    { edge: 1.4 },
  );
  // Centred on z 16 and 22 thick, it cuts from z 5 to 27: through the right wall at 17, never the
  // left. The block in recess() comes up to z 6.2 and so covers the floor of this cut.
  const port = plate(
    [
      [PORT.back, PORT.bottom, 5],
      [PORT.front, PORT.bottom, 5],
      [PORT.front, PORT.top, 5],
      [PORT.back, PORT.top, 5],
    ],
    22,
    { edge: 0 },
  ).translate(0, 0, 16);
  const loading = gap([96, bottom - 3, -11.5], [front - 12, 14, 11.5]);
  // Leaves 0.4 mm around actionBars(), which are 13 to 19 high and 13 to 15.4 out. The bars end at
  // x 170 and the way at 74, so 96 mm stay free behind them. Change both together.
  const way = gap([front - 112, 12.6, 12.6], [front + 4, 19.4, 15.8]);
  const line = (y: number) => gap([back + 44, y, half - 0.7], [front - 118, y + 1.2, half + 3]);
  // Only 0.8 mm deep and 1.2 mm wider than the port on each side: a shallow step around it.
  const chamfer = gap(
    [PORT.back - 1.2, PORT.bottom - 1.2, half - 0.8],
    [PORT.front + 1.2, PORT.top + 1.2, half + 4],
  );
  return cut(body, port, chamfer, loading, bothSides(way), bothSides(line(30)), bothSides(line(34)));
}

/** Closed in the port, with its extractor. */
function bolt(): Solid {
  const body = rod(60, 158, 11.6).translate(0, BORE, 0);
  const extractor = block([112, BORE + 1, 10], [150, BORE + 6.4, 13], 0.7);
  // Fills the loading port from within: 20 wide in an opening of 23, and above the receiver's
  // underside at -4.
  const lifter = plate(
    [
      [104, 3],
      [170, 0.6],
      [170, 2.8],
      [104, 6],
    ],
    20,
    { edge: 0.6 },
  );
  return join(body, extractor, lifter);
}

/**
 * Sits just behind the openings and reaches past their rims: 4 mm around the port, 0.9 mm at each
 * side of the loading port. In the muzzle a disc of radius 9.4 in a bore of 9.2 closes the view 5
 * mm in.
 */
function recess(): Solid {
  return join(
    block([PORT.back - 4, PORT.bottom - 4, -2], [PORT.front + 4, PORT.top + 4, 6.2], 0),
    block([94, 12.4, -12.4], [RECEIVER.front - 10, 16, 12.4], 0),
    rod(MUZZLE - 16, MUZZLE - 5, 9.4, { edge: 0 }).translate(0, BORE, 0),
  );
}

function pins(): Solid {
  // Pins stand out 0.5 mm on either side of the receiver.
  const width = 2 * RECEIVER.half + 1;
  const safety = pin(22, -5, 19.4, 2.6);
  const button = join(crossRod(3, 6.4), crossRod(5, 3.2)).translate(-246, 8, -18.2);
  const bolts = [screw(-10, 24, 17, 4), mirrored(screw(-10, 24, 17, 4))];
  return join(pin(28, 6, width, 2.6), pin(84, 4, width, 2.6), safety, button, bolts);
}

// ---- spare shells, upright on the left where the other hand finds them, heads down

const SHELL = { radius: 10.2, bottom: -9, top: 58, z: -RECEIVER.half - 13.4 };

/** Five of them in a row. */
function spareShells(shell: Solid): Solid {
  // Turning by 90 degrees about z stands the shell up: x along its axis becomes height. Hulls and
  // heads both pass through here, so the two parts stay in line. At 23 mm apart, heads 22 across
  // keep 1 mm between them.
  return join(row(shell.rotate(0, 0, 90).translate(64, 0, SHELL.z), 5, [23, 0, 0]));
}

/** Ribbed plastic, its end folded in. */
function hull(): Solid {
  const { radius, top } = SHELL;
  return turned(
    [
      [8, 0],
      [8, radius],
      [top - 1.6, radius],
      [top, radius - 1.8],
      [top, radius - 4],
      [top - 2.4, 3],
      [top - 2.4, 0],
    ],
    16,
  );
}

/**
 * Reaches up to y 9 while the hull begins at 8, and is 0.25 mm wider there, so it hides the hull's
 * lower end.
 */
function head(): Solid {
  const { radius, bottom } = SHELL;
  return turned(
    [
      [bottom, 0],
      [bottom, radius + 0.8],
      [bottom + 1.8, radius + 0.8],
      [bottom + 2.2, radius + 0.25],
      [bottom + 18, radius + 0.25],
      [bottom + 18, 0],
    ],
    16,
  );
}

function shellHolder(): Solid {
  const { radius, z } = SHELL;
  const back = block([48, 2, -RECEIVER.half - 3], [172, 46, -RECEIVER.half + 1], 1.2);
  const band = block([50, 16, z - radius - 2], [170, 34, -RECEIVER.half - 1], 2.4);
  // Same radius, places and 16 facets as the shells, so that the flat sides of cup and hull meet
  // without cutting into each other.
  const cups = row(
    rod(0, 60, radius, { edge: 0, facets: 16 }).rotate(0, 0, 90).translate(64, 0, z),
    5,
    [23, 0, 0],
  );
  // Four notches midway between the five shells: 64 + 23 / 2 = 75.5. They take 6.2 mm off the
  // outside of the band, which then follows the shells.
  const waists = row(gap([-3, 10, z - radius - 6], [3, 40, z - 6]).translate(75.5, 0, 0), 4, [23, 0, 0]);
  return join(back, cut(band, cups, waists));
}

function triggerGuard(): Solid {
  const plateBelow = block([8, -9, -9], [98, -1, 9], 1.2);
  const loop = strap(
    [
      [95, -4],
      [93, -33, 10],
      [44, -35, 14],
      [16, -22, 12],
      [11, -4],
    ],
    4,
    13,
    1,
  );
  return join(plateBelow, loop);
}

// ---- stock

/** Stock and grip in one, with a window for the sling and grooves where the palm lies. */
function stock(): Solid {
  const body = carved(
    [
      { x: BUTT + 21, top: 42, bottom: -88, half: 17.5, round: 12, under: 9 },
      { x: -252, top: 43, bottom: -78, half: 18.2, round: 12, under: 9 },
      { x: -190, top: 44, bottom: -55, half: 17.6, round: 12, under: 9 },
      { x: -130, top: 45, bottom: -27, half: 16.8, round: 12, under: 9 },
      { x: -80, top: 46, bottom: -8, half: 16.4, round: 11, under: 8 },
      { x: RECEIVER.back + 4, top: 47, bottom: -1, half: 16, round: 8, under: 5 },
    ],
    { between: 2 },
  );
  // Sections from the bottom up. The last, at y 6, ends inside the receiver, whose underside is at
  // -4.
  const grip = carvedUp(
    [
      { y: -108, front: -24, back: -74, half: 15.4, round: 9, behind: 13, lean: 14 },
      { y: -92, front: -20, back: -66, half: 16, round: 10, behind: 13, lean: 13 },
      { y: -60, front: -8, back: -54, half: 15.6, round: 10, behind: 13, lean: 10 },
      { y: -30, front: 3, back: -45, half: 14.8, round: 9, behind: 12, lean: 5 },
      { y: -6, front: 15, back: -48, half: 14.6, round: 8, behind: 11 },
      { y: 6, front: 20, back: -60, half: 14.6, round: 7, behind: 8 },
    ],
    { between: 2, edge: 1.6 },
  );
  const window = plate(
    [
      [-286, -56, 7],
      [-262, -58, 7],
      [-262, -36, 7],
      [-286, -34, 7],
    ],
    60,
    { edge: 0 },
  );
  // Its inner face is flat at z 16.4 while the stock narrows towards the front, so the field is
  // about 1.7 mm deep at the back and runs out to almost nothing.
  const field = plate(
    [
      [-236, -46],
      [-120, 0],
      [-96, 24],
      [-236, 24],
    ],
    4,
    { edge: 1.4, corner: 7 },
  ).translate(0, 0, 18.4);
  const groove = plate(
    [
      [-90, -1.1, 0],
      [40, -1.1, 0],
      [40, 1.1, 0],
      [-90, 1.1, 0],
    ],
    3,
    { edge: 0.8 },
  )
    .rotate(0, 0, -12)
    .translate(0, -34, 15.6);
  // The grooves are 130 mm long, far more than the palm needs, so they are cut from the grip
  // before it joins the body and mark nothing else.
  return cut(
    join(cut(body, window, bothSides(field)), cut(grip, row(bothSides(groove), 7, [-1.4, -8.4, 0]))),
  );
}

/** Rubber with three slits that give way. */
function buttPad(): Solid {
  const spacer = bar(padSection(0.4), BUTT + 19, BUTT + 23, 0.6);
  const pad = bar(padSection(1.2), BUTT, BUTT + 20, 3);
  const slit = gap([BUTT + 5.4, -70, 10], [BUTT + 13.6, 24, 40]);
  // These are taken out of the slit, not out of the pad: where they stand the rubber stays, in
  // eight bridges 6 mm high with 5.6 mm open between them.
  const ribs = row(gap([BUTT + 4, -66, 8], [BUTT + 15, -60, 42]), 8, [0, 11.6, 0]);
  return join(spacer, cut(pad, bothSides(cut(slit, ribs))));
}

/**
 * Repeats the rearmost section of stock(), half 17.5 and from -88 to 42, widened by grow. Change
 * one and the other must follow, or pad and stock no longer meet.
 */
function padSection(grow: number): Corner[] {
  const half = 17.5 + grow;
  return [
    [-half, -88 - grow, 10],
    [half, -88 - grow, 10],
    [half, 42 + grow, 12],
    [-half, 42 + grow, 12],
  ];
}

// ---- front

function barrel(): Solid {
  // Pairs of x and radius, beginning and ending on the axis so that the solid is closed. The way
  // back from the muzzle at radius 9.2 makes a bore 90 mm deep; behind it the barrel is solid.
  const tube = turned([
    [150, 0],
    [150, 14],
    [204, 14],
    [212, 11.5],
    [MUZZLE - 1, 11.5],
    [MUZZLE, 10.5],
    [MUZZLE, 9.9],
    [MUZZLE - 0.8, 9.2],
    [MUZZLE - 90, 9.2],
    [MUZZLE - 90, 0],
  ]);
  return tube.translate(0, BORE, 0);
}

/** A strip along the barrel on small posts, so that the air above a hot barrel stays still. */
function rib(): Solid {
  const [from, to] = [186, MUZZLE - 6];
  const top = BORE + 17;
  const strip = bar(
    [
      [-3.8, top - 2.4],
      [3.8, top - 2.4],
      [3.8, top],
      [-3.8, top],
    ],
    from,
    to,
    0.6,
  );
  // From 1.5 mm inside the barrel, whose top is at 47.5, up into the strip, which begins at 50.6.
  // The last of the eleven ends at x 618, before the strip does at 634.
  const post = block([from + 12, BORE + 10, -2.4], [from + 22, top - 1, 2.4], 0);
  const posts = row(post, 11, [41, 0, 0]);
  return join(strip, posts);
}

/** A red fibre on a small foot. */
function bead(): Solid {
  const y = BORE + 19.6;
  return join(
    rod(MUZZLE - 26, MUZZLE - 9, 1.9, { facets: 12 }).translate(0, y, 0),
    block([MUZZLE - 22, y - 4, -1.4], [MUZZLE - 13, y, 1.4], 0.3),
  );
}

function tube(): Solid {
  const body = rod(RECEIVER.front - 4, 528, TUBE_RADIUS, { edge: 0 });
  const cap = turned([
    [526, 0],
    [526, 13.2],
    [544, 13.2],
    [548, 11.4],
    [550, 8],
    [550, 0],
  ]);
  // Turned about the x axis while the cap still lies on it; only then does the tube move to its
  // height. The other way round they would circle the bore's zero line instead of the cap.
  const flutes = Array.from({ length: 12 }, (_, i) =>
    gap([530, 12.4, -1], [543, 16, 1]).rotate((360 * i) / 12, 0, 0),
  );
  return join(body, cut(cap, flutes)).translate(0, TUBE, 0);
}

/** Holds tube and barrel together. */
function clamp(): Solid {
  const ring = (y: number, radius: number) => rod(502, 524, radius, { edge: 1.2 }).translate(0, y, 0);
  const waist = block([502, TUBE, -10], [524, BORE, 10], 1.2);
  const ear = block([505, BORE - 19, 8], [521, BORE - 8, 17.5], 1.2);
  const head = screw(513, BORE - 13.4, 17.4, 3.4);
  return join(ring(BORE, 15), ring(TUBE, 15.2), waist, bothSides(ear), bothSides(head));
}

/** Slides on the tube; ribs all around it give the hand a hold. */
function pump(): Solid {
  const { back, front, half } = PUMP;
  const body = carved(
    [
      { x: back, top: 22, bottom: TUBE - 21, half: half - 1, round: 4, under: 13 },
      { x: back + 16, top: 22, bottom: TUBE - 19, half: half - 3, round: 4, under: 13 },
      { x: back + 80, top: 22, bottom: TUBE - 20, half: half - 2, round: 4, under: 14 },
      { x: front - 18, top: 22, bottom: TUBE - 20, half: half - 2.4, round: 4, under: 14 },
      { x: front, top: 22, bottom: TUBE - 24, half, round: 4, under: 15 },
    ],
    { between: 1, edge: 1.6 },
  );
  // A frame around a smaller section: cut from the body, it leaves that section as the floor of a
  // groove 5 mm wide. The inner bar is longer than the frame so that it goes right through, and
  // its top at 17 lies above the frame's 16, so the upper part of the pump stays uncut.
  const ring = cut(
    bar(
      [
        [-40, -60],
        [40, -60],
        [40, 16],
        [-40, 16],
      ],
      0,
      5,
      0,
    ),
    bar(
      [
        [-half + 4.6, TUBE - 17.4, 12],
        [half - 4.6, TUBE - 17.4, 12],
        [half - 4.6, 17, 0],
        [-half + 4.6, 17, 0],
      ],
      -1,
      6,
      0,
    ),
  );
  // Half a millimetre wider than the tube, and 5 mm longer than the pump at both ends so that no
  // skin remains there.
  const room = rod(back - 5, front + 5, TUBE_RADIUS + 0.5, { edge: 0 }).translate(0, TUBE, 0);
  const aboveBarrel = rod(back - 5, front + 5, 14.4, { edge: 0 }).translate(0, BORE, 0);
  return cut(body, row(ring.translate(back + 26, 0, 0), 10, [12.4, 0, 0]), room, aboveBarrel);
}

/** From the pump into the receiver, where they move the bolt. */
function actionBars(): Solid {
  return bothSides(block([RECEIVER.front - 16, 13, 13], [PUMP.back + 10, 19, 15.4], 0.5));
}

// ---- red dot sight

function dotFrame(): Solid {
  const { x, half, high } = LENS;
  const foot = plate(
    [
      [x - 52, 56],
      [x + 12, 56],
      [x + 12, SIGHT - high - 1.4],
      [x - 34, SIGHT - high - 2],
      [x - 48, SIGHT - high - 4],
      [x - 52, 62],
    ],
    30,
    { edge: 1.4 },
  );
  const hood = cut(
    bar(windowSection(half + 3, high + 3, 6), x - 5, x + 10, 1),
    bar(windowSection(half, high, 4), x - 9, x + 14, 0, 0),
  );
  // Centred on z 15.5 and 2.8 thick, it spans 14.1 to 16.9 and so vanishes into the hood's side
  // wall, which goes from 14 to 17.
  const wing = plate(
    [
      [x - 30, SIGHT - high - 3],
      [x + 2, SIGHT - high - 3],
      [x + 2, SIGHT + 6],
      [x - 3, SIGHT + 5],
    ],
    2.8,
    { edge: 0.7 },
  ).translate(0, 0, half + 1.5);
  const clampBar = block([x - 40, 53.5, 9], [x - 4, 61, 16.4], 1.2);
  const knob = rod(0, 5, 6, { edge: 0.8 })
    .rotate(0, -90, 0)
    .translate(x - 22, 57.6, 16);
  const dial = crossRod(5, 6.4).translate(x - 40, SIGHT - high - 8, -15.6);
  return join(foot, hood, bothSides(wing), clampBar, knob, dial);
}

function windowSection(half: number, high: number, radius: number): Corner[] {
  return [
    [-half, SIGHT - high, radius],
    [half, SIGHT - high, radius],
    [half, SIGHT + high, radius],
    [-half, SIGHT + high, radius],
  ];
}

function lens(): Solid {
  // The pane is 0.6 mm larger than the opening all round, so its rim sinks into the 3 mm of the
  // hood and no gap shows.
  const { x, half, high } = LENS;
  return bar(windowSection(half + 0.6, high + 0.6, 4), x, x + 1, 0, 0);
}
