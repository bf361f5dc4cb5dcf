// barrett.ts: a heavy long-range rifle whose fluted barrel slides back on each shot, with scope and folded bipod.

import { ridges } from './checkering';
import { engraving } from './engraving';
import { knurled, mouth, pin, rail, slot, topCartridge, trigger } from './fittings';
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
 * Builds the rifle as separate solids in millimetres: X runs towards the muzzle, Y up from the top
 * of the grip, and positive Z is the right side. Pieces from different functions meet through the
 * shared constants below, so a changed number usually moves several of them. Round pieces are
 * modelled about the X axis and then raised to BORE or SIGHT. parts() gathers the solids under
 * their node names and make() hands them to writeGun, which throws if the length is more than 0.1
 * mm off its table; BUTT to MUZZLE makes 1448 mm.
 */
const BORE = 32; // mm above the grip
const SIGHT = BORE + 75; // axis of the scope
const BUTT = -428;
const MUZZLE = 1020;

/**
 * The receiver is 44 mm wide and the frame below it 41 mm, and they overlap from Y 8 to 16. The
 * frame therefore vanishes into the receiver with a step of 1.5 mm, and their side faces never
 * share a plane.
 */
const UPPER = { back: -392, front: 500, top: 58, bottom: 8, half: 22 };
const LOWER = { front: 232, bottom: -3, half: 20.5 };
/**
 * Cut out of receiver and frame alike. The magazine measures 112 by 34 mm about X 150, which
 * leaves 2 mm at front and back and 0.6 mm at each side.
 */
const WELL = { back: 92, front: 208, half: 17.6, top: 22 }; // of the magazine
const PORT = { back: 70, front: 176, bottom: 24, top: 47 };
const SCOPE = { back: -112, front: 228 };
const FINE = 48; // facets of what is held before the eye

export function make(): Promise<Uint8Array> {
  return writeGun('barrett', parts(), {});
}

/**
 * Call it only once the module has loaded, since MOUTH and CURVE are constants set further down.
 * The grip is built twice: as the body, and as the surface on which ridges() finds its depth by
 * casting rays. From -36 down to -80, 2.9 mm apart, that gives 16 ridges.
 */
export function parts(): GunParts<'barrett'> {
  return {
    receiver: upper(),
    lower: lower(),
    bolt: bolt(),
    recess: recess(),
    pins: pins(),
    'trigger-guard': triggerGuard(),
    trigger: trigger(50, 0, 25, 8),
    grip: { body: grip(), ridges: ridges({ from: -34, to: -6, bottom: -80, top: -36, lean: 0.33 }, grip()) },
    marks: marks(),
    'cheek-rest': cheekRest(),
    'butt-pad': buttPad(),
    magazine: magazine(),
    cartridge: topCartridge(MOUTH),
    'top-rail': rail(-50, 214, UPPER.top + 9, 10),
    barrel: barrel(),
    bore: rod(MUZZLE - 14, MUZZLE - 5, 7.2, { edge: 0, facets: 10 }).translate(0, BORE, 0),
    bipod: bipod(),
    scope: scope(),
    'scope-rings': scopeRings(),
    knobs: knobs(),
    lenses: lenses(),
  };
}

// ---- receiver

/** One long sleeve of sheet steel, with cooling slots where the barrel slides in it. */
function upper(): Solid {
  const { back, front, top, bottom, half } = UPPER;
  const body = plate(
    [
      [back, bottom],
      [front - 6, bottom],
      [front, bottom + 8],
      [front, top - 9],
      [front - 14, top],
      [back + 26, top],
      [back, top - 10],
    ],
    2 * half,
    { edge: 3.4, corner: 2 },
  );
  // Leaves 1 mm of play round the barrel's radius of 16. The barrel begins at X 300 and the hollow
  // at 264, so there are 36 mm to slide back into. The square part ends at 492 and the round one
  // starts at 491, so no wall stays between them.
  const sleeve = join(
    gap([264, BORE - 17, -17], [front - 8, BORE + 17, 17]), // square where only slots show it
    rod(front - 9, front + 5, 17, { edge: 0, facets: 16 }).translate(0, BORE, 0),
  );
  const vents = row(slot(318, 346, BORE, 12), 4, [40, 0, 0]);
  const port = plate(
    [
      [PORT.back, PORT.bottom],
      [PORT.front, PORT.bottom],
      [PORT.front, PORT.top],
      [PORT.back, PORT.top],
    ],
    24,
    { edge: 0, corner: 4 },
  ).translate(0, 0, half);
  // The way for the bolt's arm. It runs 2 mm into the port so that both cuts open into each other,
  // and back to -66. The arm's rear face stands at 40, which gives it 106 mm of travel, exactly
  // the port's length.
  const handleWay = gap([-66, BORE - 3, half - 5], [PORT.back + 2, BORE + 3, half + 4]);
  const panel = plate(
    [
      [-330, 18],
      [-120, 18],
      [-104, 46],
      [-330, 46],
    ],
    4,
    { edge: 1.2, corner: 6 },
  ).translate(0, 0, half + 0.9);
  const well = gap([WELL.back, 0, -WELL.half], [WELL.front, WELL.top, WELL.half]);
  const ring = cut(
    rod(front - 3, front + 11, 22, { facets: 24 }).translate(0, BORE, 0),
    rod(front - 5, front + 15, 17, { edge: 0, facets: 16 }).translate(0, BORE, 0),
  );
  return join(cut(body, sleeve, vents, port, handleWay, bothSides(panel), well), ring);
}

/** Carries trigger and magazine, and runs back into a frame that braces the butt. */
function lower(): Solid {
  const { front, bottom, half } = LOWER;
  const side: Corner[] = [
    [-404, 50, 4],
    [-404, -74, 6],
    [-380, -74, 6],
    [-268, -8, 14],
    [-210, bottom, 20],
    [front - 8, bottom],
    [front, 10],
    [front, 16],
    [-380, 16],
    [-386, 50],
  ];
  const hole: Corner[] = [
    [-386, -50, 7],
    [-386, -2, 7],
    [-300, -2, 9],
    [-302, -8, 9],
  ];
  const body = plate(side, 2 * half, { edge: 2, holes: [hole] });
  const well = gap([WELL.back, -40, -WELL.half], [WELL.front, WELL.top, WELL.half]);
  const lip = plate(
    [
      [WELL.back - 9, -12],
      [WELL.front + 8, -12],
      [WELL.front + 14, 4],
      [WELL.back - 12, 4],
    ],
    2 * half + 3,
    { edge: 1.4, corner: 3 },
  );
  // Join the lip before cutting the well, or the lip would close the magazine's way in from below.
  return cut(join(body, lip), well);
}

function bolt(): Solid {
  const body = rod(56, 190, 12.6, { edge: 0, facets: 16 }).translate(0, BORE + 3, 2);
  const lugs = block([150, BORE - 4, 8], [172, BORE + 10, 16.4], 1);
  const arm = block([40, BORE - 2.4, 14], [52, BORE + 2.4, 42], 1);
  const knob = turned(
    [
      [0, 0],
      [0, 4],
      [3, 5],
      [9, 8],
      [17, 8],
      [20, 5],
      [20, 0],
    ],
    12,
  )
    .rotate(0, -90, 0)
    .translate(46, BORE, 36);
  return join(body, lugs, arm, knob);
}

/**
 * Closes what the openings show. The first block ends at Z 10.4, just in front of the port's floor
 * at 10, and the second hangs 1 mm below the well's ceiling, so that no two faces share a plane
 * and flicker.
 */
function recess(): Solid {
  const inside = block([PORT.back - 6, PORT.bottom - 3, -14], [PORT.front + 6, PORT.top + 3, 10.4], 0);
  const roof = block(
    [WELL.back - 2, WELL.top - 1, -WELL.half - 1],
    [WELL.front + 2, WELL.top + 1, WELL.half + 1],
    0,
  );
  return join(inside, roof);
}

function pins(): Solid {
  const wide = 2 * UPPER.half + 1.2;
  const narrow = 2 * LOWER.half + 1.6;
  const seam = [-360, -250, -60, 246, 480].map((x) => pin(x, 13, wide, 2.6));
  const pivots = [
    pin(218, 4, narrow, 4),
    pin(-180, 5, narrow, 3.4),
    pin(50, 6, narrow, 2.4),
    pin(24, 6, narrow, 2.4),
  ];
  const safety = join(
    crossRod(3, 7, { facets: 12 }),
    block([-2.4, -13, -1.8], [2.4, 2, 1.8], 0.8).rotate(0, 0, 60),
  ).translate(0, 7, -LOWER.half - 2.4);
  // These sit at X -190, -45, 100 and 245. The third passes over the port: at Y 50 with a radius
  // of 2.4 it clears the upper edge at 47 by 0.6 mm.
  const top = row(pin(-190, 50, wide, 2.4), 4, [145, 0, 0]);
  return join(seam, pivots, safety, top);
}

function triggerGuard(): Solid {
  return strap(
    [
      [84, 0],
      [80, -31, 9],
      [36, -33, 14],
      [14, -6],
    ],
    4,
    15,
    1,
  );
}

/** On the left, where the holder reads them. */
function marks(): Solid {
  // A negative face turns the text half round, so both lines start at X 30 and run towards lower
  // X. The space has no strokes but still takes its 5.1 mm, and the first line ends near X 1.
  return join(engraving('CAL 50', 30, 30, -UPPER.half, 6), engraving('417-204', 30, 21, -UPPER.half, 4.4));
}

/**
 * Sections go from the foot upwards, and the top one lies 3 mm inside the frame. Their middles
 * move from -14.5 back to -48 over 108 mm, about 0.31 mm for each mm down; the ridges' lean of
 * 0.33 follows this, so change them together.
 */
function grip(): Solid {
  return carvedUp(
    [
      { y: -108, front: -24, back: -72, half: 15.6, round: 9, behind: 13, lean: 14 },
      { y: -90, front: -19, back: -64, half: 16.4, round: 10, behind: 13, lean: 13 },
      { y: -58, front: -7, back: -52, half: 16, round: 10, behind: 13, lean: 10 },
      { y: -28, front: 4, back: -43, half: 15.2, round: 9, behind: 12, lean: 5 },
      { y: 0, front: 17, back: -46, half: 15, round: 8, behind: 10 },
    ],
    { between: 1, edge: 1.6 },
  );
}

// ---- butt

function cheekRest(): Solid {
  // The middle sections stand 2 mm outside the receiver's half width of 22, while the end ones, at
  // 21, lie within it and show only their tops, so the rest seems to grow out of the steel.
  return carved(
    [
      { x: -352, top: UPPER.top + 4, bottom: UPPER.top - 14, half: 21, round: 8, under: 2 },
      { x: -330, top: UPPER.top + 12, bottom: UPPER.top - 14, half: 24, round: 11, under: 2 },
      { x: -244, top: UPPER.top + 12, bottom: UPPER.top - 14, half: 24, round: 11, under: 2 },
      { x: -222, top: UPPER.top + 4, bottom: UPPER.top - 14, half: 21, round: 8, under: 2 },
    ],
    { edge: 1.4 },
  );
}

function buttPad(): Solid {
  const pad = bar(
    [
      [-22, -78, 10],
      [22, -78, 10],
      [22, 56, 10],
      [-22, 56, 10],
    ],
    BUTT,
    -402,
    3,
  );
  const slit = gap([BUTT + 7, -62, 15], [BUTT + 17, -8, 40]);
  return cut(pad, bothSides(slit), bothSides(slit.translate(0, 62, 0)));
}

// ---- below

const MOUTH = { x: 150, top: 18, length: 106, radius: 9.4 };
/**
 * `at` repeats x and top of MOUTH: move both together, or the opening and the cartridge leave the
 * box.
 */
const CURVE = { at: [150, 18], radius: 900, to: 7.6 } as const;

/** A long box for cartridges as long as a hand. */
function magazine(): Solid {
  const side: Corner[] = [
    [-56, 15.4],
    [-46, 17, 0],
    [-20, 17, 0],
    [-18, 15.4, 0],
    [-12, 15.4, 0],
    [-10, 17, 0],
    [26, 17, 0],
    [28, 15.4, 0],
    [34, 15.4, 0],
    [36, 17, 0],
    [46, 17, 0],
    [56, 15.4],
  ];
  const section = [...side, ...side.map(([x, z, r]): Corner => [x, -z, r]).reverse()];
  const { at, radius, to } = CURVE;
  const body = arched(section, { ...CURVE, steps: 4 }, 2);
  const angle = (to * Math.PI) / 180;
  // Follows the arc to its end. At 7.6 degrees that is 7.9 mm forward and 119 mm down, to X 157.9
  // and Y -101, and the same turn lays the plate flat against the end of the box.
  const floor = block([-59, -7, -18.4], [59, 0, 18.4], 1.6)
    .rotate(0, 0, to)
    .translate(at[0] + radius * (1 - Math.cos(angle)), at[1] - radius * Math.sin(angle), 0);
  return join(cut(body, mouth(MOUTH)), floor);
}

/** Folded forward under the barrel. */
function bipod(): Solid {
  const yoke = block([452, -4, -19], [486, 12, 19], 2);
  const hinge = pin(478, -6, 54, 6);
  const upperLeg = rod(468, 640, 6.9, { edge: 0 });
  const lowerLeg = rod(636, 752, 5.2, { edge: 0, facets: 10 });
  const collar = rod(628, 644, 8.6, { edge: 0, facets: 12 });
  const foot = turned(
    [
      [748, 0],
      [748, 7],
      [757, 10.6],
      [765, 10],
      [772, 0],
    ],
    10,
  );
  const leg = join(upperLeg, lowerLeg, collar, foot).translate(0, -6, 20);
  return join(yoke, hinge, bothSides(leg));
}

// ---- barrel

function barrel(): Solid {
  const tube = turned([
    [300, 0],
    [300, 16],
    [900, 16],
    [902, 14],
    [926, 14],
    [926, 0],
  ]);
  const flute = slab(
    [
      [538, -2.6],
      [880, -2.6],
      [880, 2.6],
      [538, 2.6],
    ],
    13.6,
    22,
    0,
    1.8,
  );
  const flutes = Array.from({ length: 6 }, (_, i) => flute.rotate(60 * i, 0, 0));
  return join(cut(tube, flutes), brake()).translate(0, BORE, 0);
}

/** An arrowhead: two pairs of swept fins turn the gas back and so hold the rifle against the shot. */
function brake(): Solid {
  const right: Corner[] = [
    [910, 15],
    [921, 38],
    [936, 38],
    [957, 21],
    [961, 36],
    [975, 36],
    [996, 20, 3],
    [MUZZLE, 17],
  ];
  const head = slab([...right, ...right.map(([x, z, r]): Corner => [x, -z, r]).reverse()], -16, 16, 2);
  const port = slab(
    [
      [900, 34],
      [900, 20],
      [926, 8],
      [942, 8],
      [931, 34],
    ],
    -11,
    11,
    0,
    0,
  );
  // Runs 2 mm past the muzzle so that no skin is left across it; where the cone meets the front
  // face its radius is about 8.3.
  const bore = turned(
    [
      [900, 0],
      [900, 7],
      [MUZZLE - 1.6, 7],
      [MUZZLE + 2, 10],
      [MUZZLE + 2, 0],
    ],
    16,
  );
  // Trimmed at 914 first: moved by 40 mm, the full shape would start at 940 and cut into the front
  // of the first pair of fins. The shift of 1.6 mm brings its inner side from 8 to 6.4, so this
  // port opens into the bore of radius 7, while the first one stops short of it.
  const second = port.intersect(gap([914, -20, 0], [1000, 20, 40])).translate(40, 0, -1.6);
  return cut(head, bothSides(port), bothSides(second), bore);
}

// ---- scope

function scope(): Solid {
  const { back, front } = SCOPE;
  // Two pieces with different facets meet here, and the rear ring, from X -30 to -10, covers the
  // joint.
  const seam = -20; // under a ring
  const beforeTheEye = turned(
    [
      [back, 0],
      [back, 18],
      [back + 1.2, 20.4],
      [back + 2, 22],
      [back + 46, 22],
      [back + 62, 17],
      [seam, 17],
      [seam, 0],
    ],
    FINE,
  );
  const tube = turned([
    [seam, 0],
    [seam, 17],
    [front - 106, 17],
    [front - 66, 28.4],
    [front - 3, 28.4],
    [front, 26.4],
    [front, 0],
  ]);
  const eyepiece = rod(back - 5, back + 5, 17.6, { edge: 0, facets: FINE });
  const objective = rod(front - 9, front + 5, 25, { edge: 0 });
  const grip = Array.from({ length: 8 }, (_, i) =>
    gap([back + 26, 20.8, -2.4], [back + 40, 30, 2.4]).rotate(45 * i, 0, 0),
  );
  return cut(join(beforeTheEye, tube), eyepiece, objective, grip).translate(0, SIGHT, 0);
}

/**
 * Each lens is 0.2 mm larger in radius than its recess, so its rim sinks into the wall. `way` is
 * the side it bulges to: the rear one reaches -109.6, 2.4 mm inside the scope's end, and the front
 * one 223.2, 4.8 mm inside.
 */
function lenses(): Solid {
  const { back, front } = SCOPE;
  const dome = (x: number, radius: number, way: number) =>
    turned(
      way > 0
        ? [
            [x - 3, 0],
            [x - 3, radius],
            [x, radius],
            [x + 1.6, radius * 0.6],
            [x + 2.2, 0],
          ]
        : [
            [x - 2.2, 0],
            [x - 1.6, radius * 0.6],
            [x, radius],
            [x + 3, radius],
            [x + 3, 0],
          ],
      24,
    );
  return join(dome(back + 4.6, 17.8, -1), dome(front - 7, 25.2, 1)).translate(0, SIGHT, 0);
}

/** Two clamps on the rail, each closed by screws at the side. */
function scopeRings(): Solid {
  const top = UPPER.top + 9;
  const ring = (x: number): Solid => {
    const hoop = cut(
      rod(x, x + 20, 20.4, { facets: 24 }).translate(0, SIGHT, 0),
      rod(x - 5, x + 25, 16.6, { edge: 0, facets: 12 }).translate(0, SIGHT, 0),
    );
    const foot = block([x, top - 6, -14], [x + 20, SIGHT - 16.6, 14], 1.4);
    const jaw = block([x + 1, top - 8, 9], [x + 19, top + 4, 16.4], 1.2);
    const nut = rod(0, 6, 5, { facets: 6, edge: 0 })
      .rotate(0, -90, 0)
      .translate(x + 10, top - 1.6, 15.6);
    return join(hoop, foot, jaw, nut);
  };
  return join(ring(-30), ring(82));
}

function knobs(): Solid {
  const base = rod(28, 62, 20.4, { facets: 24 });
  // Built along X, then turned up and to the right. The stem begins at 14, inside the tube's
  // radius of 17, and the cap at 23, so 2.6 mm of stem show above the base.
  const knob = join(rod(14, 24, 12, { edge: 0, facets: 12 }), knurled(23, 38, 13.6, 10));
  const up = knob.rotate(0, 0, 90).translate(45, 0, 0);
  const right = knob.rotate(0, -90, 0).translate(45, 0, 0);
  return join(base, up, right).translate(0, SIGHT, 0);
}
