// east-end.ts: the hall's closed doors, in its east wall: one for trucks, that rolls up, and one for people.

import { about } from '../blocks';
import { FACE, ROLL_UP } from './hall';
import { printed, type Site, STEEL, STEEL_D } from './site';

/**
 * `south` is measured to the exit door's middle, not to its near edge.
 */
const EXIT = { south: 2.2, wide: 0.96, high: 2.1 }; // m; south of the roll-up door's edge

export function buildEastEnd(site: Site): void {
  const { x1, ridge } = site.hall;
  // The wall's inner face, from which both doors are measured: a smaller x is further into the
  // hall, a larger one goes into the wall.
  const x = x1 - FACE;
  const z = ridge + ROLL_UP.north;
  rollUpDoor(site, x, z);
  exitDoor(site, x, z - ROLL_UP.wide / 2 - EXIT.south);
}

function rollUpDoor({ things: k }: Site, x: number, z: number): void {
  const { wide, high } = ROLL_UP;
  k.beam([x - 0.03, x + 0.12], [0, high], about(z, wide), 0xa4abb1);
  // Ribs across the door: each is sunk 2 mm into the sheet, whose front is at x - 0.03, and stands
  // 14 mm out of it.
  for (let y = 0.14; y < high; y += 0.11)
    k.beam(about(x - 0.036, 0.016), about(y, 0.04), about(z, wide), 0x8c939a);
  k.beam(about(x - 0.035, 0.05), [0.004, 0.07], about(z, wide - 0.02), 0x1d1e20);
  // The housing sits right on top of the opening, from `high` to 0.62 m above it. Its 6.5 m don't
  // follow ROLL_UP.wide, so a wider door needs this changed too.
  k.beam([x - 0.43, x + 0.12], about(high + 0.31, 0.62), about(z, 6.5), STEEL);
  for (const side of [-1, 1]) {
    k.beam([x - 0.1, x + 0.12], [0, high], about(z + side * (wide / 2 + 0.09), 0.18), STEEL_D);
  }
  // North of the door hang two strands 0.07 m apart, joined by a short piece at 0.7 m to make a
  // loop; the box with the buttons is further along.
  const beside = z + wide / 2 + 0.28;
  k.beam(about(x - 0.2, 0.012), [0.7, high + 0.1], about(beside, 0.012), 0xb8bcc0);
  k.beam(about(x - 0.2, 0.012), [0.7, high + 0.1], about(beside + 0.07, 0.012), 0xb8bcc0);
  k.box(0.012, 0.012, 0.08, 0xb8bcc0, x - 0.2, 0.7, beside + 0.035);
  k.rbox(0.09, 0.24, 0.15, 0.01, 0xd8b23a, x - 0.045, 1.3, beside + 0.32);
  for (const [up, color] of [[0.06, 0x2f8a4c] as const, [0, 0x1d1e20] as const, [-0.06, 0xc0161e] as const]) {
    // The quarter turn about Z lays the cylinder's axis along X, so its flat end looks into the
    // hall. The box's front is at x - 0.09, and the button reaches 13 mm past it.
    k.cyl(0.017, 0.014, color, x - 0.096, 1.3 + up, beside + 0.32, 0, 0, Math.PI / 2, 12);
  }
}

/** Each layer stands a little before the one behind it: no two faces share a plane. */
function exitDoor(site: Site, x: number, z: number): void {
  const k = site.things;
  const { wide, high } = EXIT;
  k.beam([x - 0.02, x + 0.1], [0, high], about(z, wide), 0x6d7378);
  for (const side of [-1, 1]) {
    k.beam([x - 0.05, x + 0.12], [0, high + 0.08], about(z + side * (wide / 2 + 0.04), 0.08), STEEL_D);
  }
  // 2 mm behind the front of the side posts, which run up past it at both ends; with equal depths
  // the faces would flicker where they meet.
  k.beam([x - 0.048, x + 0.12], [high, high + 0.08], about(z, wide), STEEL_D);
  k.box(0.02, 0.03, wide, 0x3f444a, x - 0.02, 0.016, z);
  k.box(0.022, 0.05, 0.74, 0xb8bcc0, x - 0.085, 1, z);
  // These two blocks bridge the space between the door leaf and the bar, which would otherwise
  // float in front of it.
  for (const side of [-1, 1]) k.box(0.07, 0.07, 0.05, 0x8d9399, x - 0.052, 1, z + 0.34 * side);
  k.box(0.06, 0.06, 0.24, 0x8d9399, x - 0.05, high - 0.09, z + 0.3);
  k.box(0.014, 0.014, 0.3, 0x8d9399, x - 0.085, high - 0.05, z + 0.1);
  k.beam([x - 0.07, x + 0.12], about(2.4, 0.2), about(z, 0.46), 0xe9ecee);
  const words = { text: 'EXIT', fg: '#ffffff', bg: '#1d9a4f' };
  // 3 mm in front of the box's face at x - 0.07, and turned by a quarter to look west into the
  // hall.
  printed(site, words, [0.42, 0.16], [x - 0.073, 2.4, z], -Math.PI / 2);
}
