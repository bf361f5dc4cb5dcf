// firegun.ts: the flamethrower: a long pipe with a vented nozzle, carried by two grips, its fuel in a canister below.

import { ridges } from './checkering';
import { knurled, pin, trigger } from './fittings';
import { type GunPart, type GunParts, writeGun } from './gun-file';
import {
  block,
  type Corner,
  carvedUp,
  cut,
  gap,
  join,
  plate,
  rod,
  type Solid,
  strap,
  turned,
} from './shapes';

/**
 * Builds the flamethrower as solids in millimetres, with X towards the nozzle and Y up from the
 * top of the grip. What surrounds the pipe is modelled about the X axis and raised by onAxis,
 * while beam, cradle and grips are drawn at their final height. parts() gathers them under their
 * node names and make() passes them to writeGun, which checks the length: 780 mm, from the valve
 * wheel at BACK to the mouth at MUZZLE.
 */
const AXIS = 34; // mm above the grip
const BACK = -240;
const MUZZLE = 540;
/**
 * Fitted under the beam, whose underside here is at Y 6: -30 + 35 gives 5, and the beads reach
 * 5.8. A larger radius or a higher `y` would push the canister into the beam.
 */
const TANK = { from: 66, to: 206, radius: 35, y: -30 };

export function make(): Promise<Uint8Array> {
  return writeGun('firegun', parts(), {});
}

export function parts(): GunParts<'firegun'> {
  return {
    tube: tube(),
    nozzle: nozzle(),
    plate: mouth(),
    frame: [frame(), cradle()],
    'rear-tube': rearTube(),
    grip: grips(),
    tank: tank(),
  };
}

const onAxis = (solid: Solid) => solid.translate(0, AXIS, 0);

/** Steel pipe with a union nut and a pressure gauge. */
function tube(): Solid {
  const pipe = rod(-70, 400, 14, { edge: 0.8, facets: 24 });
  const nut = rod(226, 248, 19, { edge: 1.6, facets: 6 });
  const collars = [-40, 52, 300].map((x) => rod(x, x + 10, 17, { facets: 24 }));
  // The stem starts inside the pipe's radius of 14. The turn of 125 degrees points the dial up and
  // back, towards the holder.
  const gauge = join(
    rod(0, 24, 4, { facets: 12 }).rotate(0, 0, 90).translate(118, 10, 0),
    rod(0, 9, 15, { edge: 1.4, facets: 24 }).rotate(0, 0, 125).translate(121, 30, 0),
  );
  return onAxis(join(pipe, nut, collars, gauge));
}

/** A heat shroud full of slots, round the pipe's end. */
function nozzle(): Solid {
  const shroud = turned(
    [
      [384, 14],
      [384, 20],
      [392, 24.6],
      [512, 24.6],
      [520, 21],
      [530, 21],
      [530, 11],
      [396, 11],
      [396, 14],
    ],
    24,
  );
  const slot = gap([408, 16, -3.6], [436, 40, 3.6]);
  // Steps of 34 mm for slots of 28 leave 6 mm between the rings. The middle ring is turned by 30
  // degrees, half the spacing, so its slots fall between those of its neighbours.
  const ring = (x: number, turn: number) =>
    Array.from({ length: 6 }, (_, i) => slot.translate(x, 0, 0).rotate(60 * i + turn, 0, 0));
  const pilot = join(
    rod(380, 534, 3.6, { facets: 10 }).translate(0, -30, 0),
    block([400, -31, -2], [408, -20, 2], 0.6),
    block([494, -31, -2], [502, -18, 2], 0.6),
  );
  return onAxis(join(cut(shroud, ring(0, 0), ring(34, 30), ring(68, 0)), pilot));
}

/**
 * Overlaps the shroud by 1 mm. The outline returns to the axis between 529 and 533, so a wall of 4
 * mm closes the pipe behind a flaring recess 7 mm deep.
 */
function mouth(): Solid {
  const ring = turned(
    [
      [529, 8],
      [529, 17],
      [531, 19],
      [MUZZLE - 2, 19],
      [MUZZLE, 17],
      [MUZZLE, 9],
      [533, 7],
      [533, 0],
      [529, 0],
    ],
    24,
  );
  return onAxis(ring);
}

/** A pressed beam under the pipe. */
function frame(): Solid {
  const side: Corner[] = [
    [-92, 4],
    [-92, AXIS - 6, 6],
    [336, AXIS - 6, 6],
    [352, 12, 8],
    [330, 6, 8],
    [60, 6],
    [30, -6, 8],
    [-80, -6, 6],
  ];
  const holes = [228, 262, 296].map((x) =>
    rod(-20, 20, 6.4, { edge: 0, facets: 16 }).rotate(0, 90, 0).translate(x, 15, 0),
  );
  const bolts = [-70, -20, 40, 215, 322].map((x) => pin(x, 12, 27, 3));
  return join(cut(plate(side, 24, { edge: 2 }), holes), bolts);
}

/** Open below: the canister drops out of it. */
function cradle(): Solid {
  const band = (x: number) => {
    const hoop = rod(x, x + 9, TANK.radius + 4, { bore: TANK.radius + 1, edge: 0.8, facets: 32 }).translate(
      0,
      TANK.y,
      0,
    );
    // Takes away what lies below the canister's axis. The half hoop that stays has 1 mm of play
    // round the canister, and its crown at Y 9 ends 3 mm inside the beam.
    return cut(hoop, gap([x - 2, -120, -60], [x + 12, TANK.y, 60]));
  };
  const valve = rod(TANK.to + 2, TANK.to + 16, 8, { facets: 12 }).translate(0, TANK.y + 22, 0);
  const pipe = strap(
    [
      [TANK.to + 10, TANK.y + 22],
      [TANK.to + 30, TANK.y + 24, 10],
      [TANK.to + 30, 12],
    ],
    7,
    7,
    1.6,
  );
  return join(band(TANK.from + 18), band(TANK.to - 34), valve, pipe);
}

/** Gas under pressure, with its valve wheel, and a pad for the hip. */
function rearTube(): Solid {
  const bottle = turned(
    [
      [-226, 0],
      [-226, 14],
      [-216, 24],
      [-204, 27],
      [-104, 27],
      [-88, 20],
      [-78, 16],
      [-66, 16],
      [-66, 0],
    ],
    32,
  );
  const bands = [-190, -122].map((x) => rod(x, x + 8, 28.4, { facets: 32 }));
  const wheel = knurled(BACK, BACK + 12, 15, 18);
  // Bridges the 2 mm between the wheel, which ends at -228, and the bottle, which begins at -226.
  const stem = rod(BACK + 8, -220, 6, { facets: 12 });
  return onAxis(join(bottle, bands, wheel, stem));
}

function grips(): GunPart {
  const rear = carvedUp(
    [
      { y: -108, front: -8, back: -50, half: 14.4, round: 9, behind: 12, lean: 9 },
      { y: -84, front: -2, back: -44, half: 15.2, round: 10, behind: 13, lean: 11 },
      { y: -54, front: 5, back: -35, half: 15, round: 10, behind: 13, lean: 9 },
      { y: -26, front: 11, back: -30, half: 14.6, round: 9, behind: 11, lean: 5 },
      { y: -2, front: 22, back: -34, half: 14, round: 7, behind: 9 },
    ],
    { between: 1, edge: 2 },
  );
  const front = carvedUp(
    [
      { y: -92, front: 306, back: 272, half: 15, round: 13, behind: 13 },
      { y: -70, front: 308, back: 270, half: 16.4, round: 14, behind: 14 },
      { y: -34, front: 306, back: 271, half: 15.4, round: 13, behind: 13 },
      { y: -4, front: 312, back: 266, half: 14.6, round: 9, behind: 9 },
      { y: 8, front: 318, back: 260, half: 13, round: 7, behind: 7 },
    ],
    { between: 1, edge: 2 },
  );
  const guard = strap(
    [
      [56, 4],
      [54, -28, 12],
      [24, -33, 14],
      [6, -26],
    ],
    4,
    13,
    1.2,
  );
  // The rays meet the rear grip alone, without front grip or guard. From -26 to -86 there is room
  // for 21 ridges, the lowest moved back by 11.6 mm.
  const hold = ridges({ from: -27, to: 0, bottom: -86, top: -26, lean: 0.2 }, rear);
  return { body: join(rear, front, guard, trigger(32, -4, 23, 8)), ridges: hold };
}

/** With a hand's loop at its foot. */
function tank(): Solid {
  const { from, to, radius, y } = TANK;
  const body = turned(
    [
      [from, 0],
      [from, radius - 10],
      [from + 4, radius - 3],
      [from + 10, radius],
      [to - 12, radius],
      [to - 4, radius - 4],
      [to, radius - 14],
      [to, 0],
    ],
    32,
  );
  const beads = [from + 46, to - 48].map((x) => rod(x, x + 5, radius + 0.8, { edge: 0.7, facets: 32 }));
  // The ends start 2 mm inside the canister's radius so that they fuse with it. The loop is drawn
  // about the canister's own axis and lowered together with it.
  const loop = strap(
    [
      [from + 52, -radius + 2],
      [from + 54, -radius - 13, 7],
      [to - 54, -radius - 13, 7],
      [to - 52, -radius + 2],
    ],
    4,
    13,
    1,
  );
  return join(body, beads, loop).translate(0, y, 0);
}
