// body-kit.ts: all of a motorbike that neither steers nor turns: frame, tank, seats, engine, swingarm and exhaust.

import { Kit, type KitColor } from '../../world/kit';
import { finish } from './finish';
import { fender, loft, tube, tubes, turned } from './shapes';
import { MOTO_SPEC } from './spec';

export const BLACK = 0x1b1c1e; // enamel
export const LEATHER = 0x202123;
export const CASTING = 0x6d7074;
export const BRIGHT = 0x9a9ea2;
export const CHROME = 0xc9cccf;

/** `color`: of its tank, covers and fenders. */
export function bikeKit(color: KitColor): Kit {
  // `finish` tags only parts that have no tag yet, so each call must come right after the parts it
  // is meant for. A part added after the last call would have none, and `finished` would treat it
  // as enamel.
  const kit = new Kit();
  frame(kit);
  finish(kit, 'enamel');
  shell(kit, color);
  finish(kit, 'paint');
  seats(kit);
  finish(kit, 'rubber');
  engine(kit);
  finish(kit, 'cast');
  // `rear` and `exhaust` share the one call after them. The finish goes by that call and not by
  // colour, so the black swingarm is steel, too.
  rear(kit);
  exhaust(kit);
  finish(kit, 'steel');
  return kit;
}

/**
 * Points are x, y, z in metres: x to the left, y up and z ahead.
 */
function frame(kit: Kit): void {
  tube(
    kit,
    0.036,
    BLACK,
    [
      [0, 0.82, 0.621],
      [0, 1.05, 0.552],
    ],
    14,
  );
  // Starts inside the tube before it: at y = 1 that one's axis is at z = 0.567, 0.027 ahead of
  // this end and less than its radius of 0.036, so no gap shows.
  tube(kit, 0.028, BLACK, [
    [0, 1, 0.54],
    [0, 0.93, 0.3],
    [0, 0.86, 0],
    [0, 0.66, -0.13],
  ]);
  tubes(kit, 0.02, BLACK, [
    [0.02, 0.86, 0.59],
    [0.07, 0.62, 0.42],
    [0.1, 0.4, 0.27],
    [0.1, 0.315, 0.12],
    [0.1, 0.32, -0.1],
    [0.1, 0.5, -0.16],
    [0.08, 0.8, -0.1],
  ]);
  tubes(kit, 0.015, BLACK, [
    [0.07, 0.8, -0.06],
    [0.095, 0.82, -0.5],
    [0.085, 0.85, -0.94],
  ]);
  tubes(kit, 0.013, BLACK, [
    [0.1, 0.55, -0.16],
    [0.095, 0.81, -0.5],
  ]);
  tube(kit, 0.018, BLACK, [
    [-0.1, 0.66, -0.15],
    [0.1, 0.66, -0.15],
  ]);
  // Reaches from z = -0.44 to -0.2, behind the side covers of `shell`, which run from -0.46 to
  // -0.14.
  kit.rbox(0.18, 0.2, 0.24, 0.03, BLACK, 0, 0.68, -0.32); // air box and battery
}

function shell(kit: Kit, color: KitColor): void {
  // Tank: low and narrow where the knees are
  loft(
    kit,
    color,
    [
      [-0.05, 0.05, 0.875, 0.925],
      [0.0, 0.088, 0.862, 0.975],
      [0.1, 0.108, 0.86, 1.035],
      [0.2, 0.138, 0.862, 1.07],
      [0.32, 0.15, 0.87, 1.078],
      [0.42, 0.125, 0.89, 1.05],
      [0.47, 0.06, 0.93, 1.0],
    ],
    { widest: 0.5, square: 2.6 },
  );
  // Tail
  loft(
    kit,
    color,
    [
      [-1.005, 0.068, 0.828, 0.905],
      [-0.97, 0.082, 0.825, 0.925],
      [-0.85, 0.1, 0.815, 0.945],
      [-0.68, 0.112, 0.8, 0.93],
      [-0.5, 0.108, 0.8, 0.9],
    ],
    { square: 3 },
  );
  // The same cover on both sides, set off by `x`; the sections themselves are narrow and lie round
  // that.
  for (const x of [0.105, -0.105]) {
    loft(
      kit,
      color,
      [
        [-0.46, 0.008, 0.7, 0.8],
        [-0.36, 0.022, 0.62, 0.82],
        [-0.24, 0.026, 0.6, 0.83],
        [-0.14, 0.016, 0.68, 0.83],
      ],
      { x, square: 3 },
    );
  }
  const { wr, zr } = MOTO_SPEC;
  // Centred on the rear axle and sized from the spec, so it keeps its 0.075 m beyond `wr` when the
  // wheel changes.
  fender(kit, color, wr + 0.075, 0.075, [1.35, 2.45], [wr, zr]);
}

/**
 * One piece for both seats: its top is at 0.9 for the rider and climbs to 0.965 for the one
 * behind. The front end reaches to z = 0.04, past the rear end of the tank at -0.05, which closes
 * the joint.
 */
function seats(kit: Kit): void {
  loft(
    kit,
    LEATHER,
    [
      [-0.8, 0.085, 0.9, 0.945],
      [-0.72, 0.112, 0.87, 0.965],
      [-0.56, 0.125, 0.86, 0.96],
      [-0.44, 0.13, 0.85, 0.945],
      [-0.38, 0.135, 0.845, 0.91],
      [-0.2, 0.132, 0.84, 0.9],
      [-0.06, 0.1, 0.84, 0.91],
      [0.04, 0.07, 0.85, 0.925],
    ],
    { square: 3.2, widest: 0.4 },
  );
}

const LEANS = 0.2; // rad, its cylinders ahead

function engine(kit: Kit): void {
  loft(
    kit,
    CASTING,
    [
      [-0.17, 0.07, 0.4, 0.52],
      [-0.12, 0.115, 0.345, 0.575],
      [0.0, 0.125, 0.33, 0.59],
      [0.14, 0.12, 0.33, 0.585],
      [0.24, 0.1, 0.35, 0.55],
      [0.28, 0.05, 0.41, 0.49],
    ],
    { square: 4 },
  );
  // Covers of clutch and generator, the sump, and bolts round them
  turned(
    kit,
    BRIGHT,
    [
      [0, -0.158],
      [0.075, -0.155],
      [0.092, -0.14],
      [0.098, -0.1],
    ],
    [0, 0.455, 0.0],
    28,
  );
  // Radius and x of the profile. Its open edge at x = 0.1 is sunk into the crankcase, which is
  // about 0.12 m wide to each side here; farther out, a gap would show.
  turned(
    kit,
    BRIGHT,
    [
      [0.088, 0.1],
      [0.084, 0.138],
      [0.066, 0.152],
      [0, 0.155],
    ],
    [0, 0.45, 0.14],
    28,
  );
  turned(
    kit,
    BRIGHT,
    [
      [0.06, 0.1],
      [0.058, 0.128],
      [0.048, 0.138],
      [0, 0.14],
    ],
    [0, 0.43, -0.08],
    20,
  );
  kit.rbox(0.14, 0.05, 0.22, 0.02, CASTING, 0, 0.315, 0.05);
  // A point on the cylinders' axis, `along` metres from its foot. At 0.185 it is y = 0.58 + 0.181
  // and z = 0.13 + 0.037. `block` turns its boxes by the same angle, so they stay square to the
  // axis.
  const up = (along: number) => [0.58 + along * Math.cos(LEANS), 0.13 + along * Math.sin(LEANS)] as const;
  const block = (w: number, h: number, d: number, r: number, color: number, along: number) => {
    const [y, z] = up(along);
    kit.rbox(w, h, d, r, color, 0, y, z, LEANS);
  };
  block(0.21, 0.17, 0.17, 0.02, CASTING, 0.07);
  // Cooling fins, 7 mm thick and 21 mm apart, from 0.005 to 0.152 along the axis: about the height
  // of the block they stand out from.
  for (let i = 0; i < 8; i++) block(0.27, 0.007, 0.225, 0.003, BRIGHT, 0.005 + 0.021 * i);
  block(0.25, 0.055, 0.2, 0.015, CASTING, 0.185);
  block(0.22, 0.04, 0.15, 0.018, BRIGHT, 0.225);
  for (const x of [0.06, -0.06]) {
    tube(
      kit,
      0.03,
      BLACK,
      [
        [x, 0.735, 0.07],
        [x, 0.735, -0.08],
      ],
      12,
    );
    // A sleeve round the middle of the tube before it; it has to be the thicker one to be seen.
    tube(
      kit,
      0.036,
      CASTING,
      [
        [x, 0.735, 0.03],
        [x, 0.735, -0.04],
      ],
      12,
    );
  }
}

const CHAIN = 0.128; // m to the left

function rear(kit: Kit): void {
  const { wr, zr } = MOTO_SPEC;
  tubes(
    kit,
    0.022,
    BLACK,
    [
      [0.1, 0.42, -0.12],
      [0.105, 0.4, -0.3],
      [0.1, wr, zr - 0.03],
    ],
    10,
  );
  tube(kit, 0.024, BLACK, [
    [-0.1, 0.42, -0.12],
    [0.1, 0.42, -0.12],
  ]);
  tube(kit, 0.02, BLACK, [
    [-0.1, 0.395, -0.33],
    [0.1, 0.395, -0.33],
  ]);
  // Lies at the wheel's centre and is longer than the swingarm is wide, so its ends stick out at
  // both sides.
  tube(kit, 0.011, BRIGHT, [
    [-0.125, wr, zr],
    [0.125, wr, zr],
  ]);
  tubes(kit, 0.011, CHROME, [
    [0.115, 0.36, -0.62],
    [0.11, 0.81, -0.46],
  ]);
  // Lies on the line of the rod before it: at y = 0.53 that one is at z = -0.56. Whoever moves the
  // rod must move this and the coils.
  tubes(
    kit,
    0.019,
    BLACK,
    [
      [0.115, 0.37, -0.617],
      [0.113, 0.53, -0.56],
    ],
    12,
  );
  for (const x of [0.112, -0.112]) {
    // Rings in place of a spiral. Each step of 0.028 up and 0.01 ahead follows the slope of the
    // rod, 0.16 in 0.45. A torus lies in XY, and 1.9 is about a quarter turn plus the rod's 0.34
    // rad, which puts the rod through its middle.
    for (let i = 0; i < 8; i++)
      kit.torus(0.026, 0.0045, CHROME, x, 0.545 + 0.028 * i, -0.554 + 0.01 * i, 1.9, 0, 0, 12);
  }
  // The profile ends where it began, which closes the ring. Its outer radius of 0.092 is also how
  // far above and below the axle the two runs of the chain end.
  turned(
    kit,
    BRIGHT,
    [
      [0.05, -0.002],
      [0.092, -0.002],
      [0.092, 0.003],
      [0.05, 0.003],
      [0.05, -0.002],
    ],
    [CHAIN, wr, zr],
    30,
  );
  kit
    .seg(CHAIN, 0.465, -0.12, CHAIN, wr + 0.092, zr, 0.011, BLACK)
    .seg(CHAIN, 0.385, -0.12, CHAIN, wr - 0.092, zr, 0.011, BLACK)
    .rbox(0.03, 0.012, 0.46, 0.005, BLACK, CHAIN, 0.465, -0.45, 0.08);
  // Grab rail, round the rear seat
  tube(kit, 0.011, CHROME, [
    [0.095, 0.84, -0.46],
    [0.148, 0.9, -0.52],
    [0.148, 0.925, -0.78],
    [0.08, 0.955, -0.9],
    [-0.08, 0.955, -0.9],
    [-0.148, 0.925, -0.78],
    [-0.148, 0.9, -0.52],
    [-0.095, 0.84, -0.46],
  ]);
  // Pegs and pedals
  tubes(kit, 0.01, BRIGHT, [
    [0.09, 0.37, -0.08],
    [0.15, 0.345, -0.04],
    [0.25, 0.342, -0.04],
  ]);
  // A thicker sleeve over the outer part of the peg, ending where the peg does.
  tubes(
    kit,
    0.017,
    BLACK,
    [
      [0.165, 0.345, -0.04],
      [0.25, 0.342, -0.04],
    ],
    10,
  );
  tubes(
    kit,
    0.006,
    CHROME,
    [
      [0.16, 0.37, 0.0],
      [0.17, 0.34, 0.1],
      [0.2, 0.345, 0.13],
    ],
    6,
  );
  tubes(kit, 0.011, BLACK, [
    [0.1, 0.62, -0.3],
    [0.135, 0.45, -0.46],
    [0.14, 0.42, -0.5],
  ]);
  tubes(
    kit,
    0.015,
    BLACK,
    [
      [0.14, 0.415, -0.5],
      [0.24, 0.412, -0.5],
    ],
    10,
  );
  // What the number plate hangs on
  kit.rbox(0.05, 0.2, 0.012, 0.004, BLACK, 0, 0.74, -1.0, 0.25);
}

function exhaust(kit: Kit): void {
  // Both pipes end at x = -0.11, on the right. The left one crosses under the engine to get there,
  // by 0.035 and 0.005; the right one, by -0.075 and -0.105, hardly moves.
  for (const x of [0.055, -0.055]) {
    tube(
      kit,
      0.02,
      CHROME,
      [
        [x, 0.7, 0.24],
        [x, 0.69, 0.31],
        [x, 0.6, 0.365],
        [1.1 * x, 0.42, 0.36],
        [x - 0.02, 0.295, 0.25],
        [x - 0.05, 0.285, 0.05],
        [-0.11, 0.3, -0.12],
      ],
      12,
    );
  }
  // Starts 0.02 m before the two pipes end and is wider than they are, which hides their ends.
  tube(
    kit,
    0.028,
    CHROME,
    [
      [-0.11, 0.3, -0.1],
      [-0.15, 0.31, -0.22],
      [-0.185, 0.345, -0.38],
    ],
    12,
  );
  const tilt = -1.38; // rad, from upright
  // The silencer's axis, `m` metres from its front. Its direction is that of an upright piece
  // turned by `tilt`, so the pieces placed on it line up.
  const along = (m: number) =>
    [-0.19 - 0.02 * m, 0.35 + m * Math.cos(tilt), -0.39 + m * Math.sin(tilt)] as const;
  kit.cone(0.028, 0.052, 0.07, CHROME, ...along(0.03), tilt, 0, 0, 20);
  // The pieces meet end to end: the cone reaches to 0.065, this goes from there to 0.465, and the
  // rear cone on to 0.515. The black disc ends at 0.52, so it shows as the opening.
  kit.cyl(0.052, 0.4, BRIGHT, ...along(0.265), tilt, 0, 0, 20);
  kit.cone(0.054, 0.04, 0.05, CHROME, ...along(0.49), tilt, 0, 0, 20);
  kit.cyl(0.026, 0.03, BLACK, ...along(0.505), tilt, 0, 0, 16);
  tube(kit, 0.008, BLACK, [
    [-0.2, 0.47, -0.66],
    [-0.1, 0.82, -0.6],
  ]);
}
