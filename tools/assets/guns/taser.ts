// taser.ts: the electroshock gun: a short body with yellow flanks, a display on its back, and a cartridge that clips on.

import { ridges } from './checkering';
import { pin, screw, trigger } from './fittings';
import { type GunPart, type GunParts, writeGun } from './gun-file';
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
  rounded,
  row,
  type Solid,
  strap,
} from './shapes';

/**
 * Builds the gun's solids from shared measures and gives them to writeGun() under their part
 * names. As in a side view, x goes forward and y up, with z across and the gun's middle at 0.
 * Shell, guard, sights and pins make up one part, while panels, screen and cartridge are parts of
 * their own that sit on or against the shell. FRONT is where shell and cartridge meet, so both
 * move with it.
 */
const BACK = -15; // mm from the grip
const FRONT = 150; // of the shell, where the cartridge begins
const MUZZLE = 185;
const HALF = 17;
const TOP = 52;
const CARTRIDGE = { bottom: 14, top: 45, half: 13.5 };
const LOW = CARTRIDGE.bottom - 10; // of the shell's front: the laser looks out there

export function make(): Promise<Uint8Array> {
  return writeGun('taser', parts(), {});
}

export function parts(): GunParts<'taser'> {
  return {
    shell: [shell(), guard(), sights(), pins()],
    grip: grip(),
    panels: panels(),
    trigger: trigger(60, 3, 24, 8),
    screen: block([BACK, 25, -12], [BACK + 2, 43, 12], 0),
    cartridge: cartridge(),
  };
}

function shell(): Solid {
  const side: Corner[] = [
    [BACK + 0.5, 16, 4],
    [BACK + 0.5, TOP - 6, 5],
    [BACK + 7, TOP, 5],
    [118, TOP, 12],
    [FRONT, TOP - 5, 2],
    [FRONT, LOW, 2],
    [104, LOW - 3, 10],
    [78, 2, 6],
    [34, 1],
    [-6, 1, 6],
  ];
  const body = plate(side, 2 * HALF, { edge: 3.4, corner: 1.4 });
  // Six slots 9 mm apart, from x 20 to 69 and 1.1 mm deep in the flat top.
  const slots = row(gap([20, TOP - 1.1, -7], [24, TOP + 2, 7]), 6, [9, 0, 0]);
  const seam = gap([BACK, TOP - 14.4, -40], [FRONT - 10, TOP - 13.6, -HALF + 0.7]);
  // With the next cut, a bed for the screen: all that remains of it lies behind x -14, so it goes
  // 0.5 mm into the back face at -14.5. It is 1.4 mm higher than the screen above and below.
  const dot = plate(rounded(BACK - 2, BACK + 2, 23.6, 44.4, 1), 26.4, { edge: 0 });
  return cut(
    body,
    join(slots),
    bothSides(seam.rotate(0, 180, 0)),
    cut(dot, gap([BACK + 1, 0, -30], [20, 60, 30])),
  );
}

/** Two ribs on top through which the eye finds the way. */
function sights(): Solid {
  const rear = bothSides(block([BACK + 4, TOP - 1, 3.4], [BACK + 12, TOP + 5.6, 7.6], 0.8));
  // Set 3 mm deep because the top already slopes down here, to about 49.3 at x 135. At 3.2 wide it
  // leaves 1.8 mm of light on each side in the rear gap of 6.8.
  const front = block([FRONT - 24, TOP - 3, -1.6], [FRONT - 15, TOP + 5.4, 1.6], 0.6);
  return join(rear, front);
}

function guard(): Solid {
  // An open strap: one end lies inside the shell, the other inside the front of the grip, so grip
  // and shell close the loop.
  return strap(
    [
      [88, 3],
      [86, -27, 12],
      [50, -30, 16],
      [32, -22],
    ],
    4,
    14,
    1.2,
  );
}

function grip(): GunPart {
  const body = carvedUp(
    [
      { y: -104, front: 21, back: -12, half: 14.6, round: 9, behind: 12, lean: 4 },
      { y: -84, front: 24, back: -12, half: 15.4, round: 10, behind: 13, lean: 6 },
      { y: -58, front: 29, back: -9, half: 15.2, round: 10, behind: 13, lean: 7 },
      { y: -34, front: 32, back: -6, half: 15, round: 10, behind: 12, lean: 6 },
      { y: -12, front: 35, back: -5, half: 15, round: 9, behind: 10 },
      { y: 4, front: 42, back: -6, half: 15.4, round: 7, behind: 8 },
    ],
    { between: 1, edge: 2 },
  );
  // The ridges get the very solid that is returned as the body, so a new shape of grip reaches
  // both.
  return { body, ridges: ridges({ from: 1, to: 26, bottom: -86, top: -32, lean: 0.12 }, body) };
}

/** Yellow: everybody shall see that it is no firearm. */
function panels(): Solid {
  const side: Corner[] = [
    [42, 17, 5],
    [96, 14, 8],
    [FRONT - 8, 17, 4],
    [FRONT - 8, 41, 5],
    [40, 41, 5],
  ];
  // Spans z 16.1 to 18.5: it sinks 0.9 mm into the shell and stands out 1.5. The grooves are 0.6
  // deep and never reach the shell.
  const flank = plate(side, 2.4, { edge: 0.9, corner: 1 }).translate(0, 0, HALF + 0.3);
  const grooves = row(gap([104, 20, HALF + 0.9], [106.4, 38, HALF + 3]), 5, [6.4, 0, 0]);
  return bothSides(cut(flank, join(grooves)));
}

/** It holds by two catches at its sides. */
function cartridge(): Solid {
  const { bottom, top, half } = CARTRIDGE;
  const section: Corner[] = [
    [-half, bottom, 2.6],
    [half, bottom, 2.6],
    [half, top, 2.6],
    [-half, top, 2.6],
  ];
  const body = bar(section, FRONT, MUZZLE, 1);
  // Five grooves for the fingers on each side, 0.8 mm deep, ending at x 173.2, well before the
  // muzzle at 185.
  const holds = row(
    gap([FRONT + 8, bottom + 7, half - 0.8], [FRONT + 9.6, top - 7, half + 2]),
    5,
    [3.4, 0, 0],
  );
  return cut(body, bothSides(join(holds)));
}

function pins(): Solid {
  const heads = [screw(4, 10, HALF - 0.2, 2.4), screw(FRONT - 16, 9, HALF - 0.2, 2.4)];
  return join(bothSides(join(heads)), pin(72, 7, 2 * HALF + 0.6, 2));
}
