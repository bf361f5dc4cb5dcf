// bus-fittings.ts: what a bus carries outside.

import type { Kit } from '../../world/kit';
import { windowTrim } from '../shell/trims';
import { TRIM } from '../specs/colours';
import { BUS_DOORS } from '../specs/doors';
import type { CarSpec } from '../specs/spec';
import { fuelFrame } from './car-fittings';
import type { Shades } from './details';
import { SEAL } from './surface-parts';

const AMBER = 0xd98a1c;

export function busFittings(kit: Kit, spec: CarSpec, { base, dark }: Shades): void {
  const { len, wid, cuts = [], fuel } = spec;
  const front = len / 2;
  // Its outer face lies at front + 0.021, just where the backs of the 2 mm dots begin. Move one
  // and the other has to follow, or the dots sink in or float.
  kit.rbox(1.5, 0.14, 0.03, 0.015, SEAL, 0, 2.7, front + 0.006);
  destination(kit, front + 0.022);
  for (const sx of [1, -1]) {
    // Arm, drop and housing run into each other
    kit.rbox(0.38, 0.06, 0.06, 0.025, base, sx * 1.44, 2.72, front - 0.25);
    kit.rbox(0.06, 0.3, 0.06, 0.025, base, sx * 1.6, 2.6, front - 0.25);
    kit.rbox(0.1, 0.4, 0.18, 0.035, base, sx * 1.62, 2.33, front - 0.27);
    // Faces rearwards: the housing ends at front - 0.36, and this plate is sunk 1 mm into it.
    kit.rbox(0.08, 0.34, 0.012, 0.004, dark, sx * 1.62, 2.33, front - 0.365);
  }
  const x = -(wid / 2 - 0.012);
  for (const [z0, z1] of BUS_DOORS) {
    const middle = (z0 + z1) / 2;
    for (const [a, b, side] of [
      [z0, middle, -1],
      [middle, z1, 1],
    ]) {
      // The two strips start 4 mm either side of the middle, which leaves a gap of 8 mm between
      // the leaves.
      kit.box(0.05, 2, 0.024, SEAL, x, 1.59, middle + side * 0.016);
      kit.box(0.05, 0.06, b - a - 0.08, SEAL, x, 1.25, (a + b) / 2);
    }
  }
  // Counts on the doorways being the last entries of `cuts`, one for each pair in BUS_DOORS.
  for (const doorway of cuts.slice(-BUS_DOORS.length)) windowTrim(kit, doorway, 0.06, 0.03, 0.04, SEAL, TRIM);
  if (fuel?.cap) fuelFrame(kit, spec, fuel.cap, 0.18);
}

/** "12", in dots of light. */
function destination(kit: Kit, z: number): void {
  // Three columns a digit and an empty one between; c - 3 and 2 - r centre the 7 by 5 grid, top
  // row first.
  const rows = ['0100110', '1100001', '0100010', '0100100', '1110111'];
  rows.forEach((row, r) => {
    [...row].forEach((dot, c) => {
      if (dot === '1') kit.box(0.017, 0.017, 0.002, AMBER, 0.019 * (c - 3), 2.7 + 0.019 * (2 - r), z);
    });
  });
}
