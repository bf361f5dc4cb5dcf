// wheel.ts: a motorbike's wheel, with a round tread: it leans on the tyre's shoulder.

import type { BufferGeometry } from 'three';
import { Kit } from '../../world/kit';
import type { CarDesign } from '../specs/spec';
import { BLACK, CASTING } from './body-kit';
import { finish, finished } from './finish';
import { turned } from './shapes';

/**
 * Builds one wheel as a single geometry round the origin, so that turning it about X makes it
 * roll. Tyre, rim and hub are lathe profiles, the spokes are boxes between hub and rim, and a disc
 * sits on either side. Sizes follow from the wheel's radius and width.
 */
const TYRE = 0x1b1c1e;
const RIM = 0xa7abb0;
const DISC = 0xb4b8bb;
const SPOKES = 5;

/** Its axle lies along X. */
export function wheelGeo({ wr: R, tw }: Pick<CarDesign, 'wr' | 'tw'>): BufferGeometry {
  const half = tw / 2;
  const rim = 0.7 * R;
  const kit = new Kit();
  // One flank, from the bead out to the tread. The bead lies 8 mm deeper than the rim's lip, which
  // leaves no gap between them.
  const side = [
    [rim - 0.004, half - 0.012],
    [rim + 0.02, half],
    [R - 0.03, half - 0.004],
    [R - 0.008, 0.55 * half],
  ];
  const mirrored = side.map(([r, x]) => [r, -x] as const);
  // Up the right flank, over the crown at R and down the left: in the opposite order the faces
  // would look inwards.
  turned(
    kit,
    TYRE,
    [...mirrored, [R, 0], ...side.toReversed().map(([r, x]) => [r, x] as const)],
    undefined,
    40,
  );
  finish(kit, 'rubber');

  // A well between two lips, open to the spokes
  const lip = half - 0.014;
  turned(
    kit,
    RIM,
    [
      [rim - 0.018, -lip],
      [rim + 0.004, -lip - 0.004],
      [rim + 0.004, lip + 0.004],
      [rim - 0.018, lip],
      [rim - 0.026, 0.5 * lip],
      [rim - 0.03, 0],
      [rim - 0.026, -0.5 * lip],
      [rim - 0.018, -lip],
    ],
    undefined,
    36,
  );
  turned(
    kit,
    CASTING,
    [
      [0.01, -half - 0.025],
      [0.035, -half - 0.02],
      [0.045, -0.03],
      [0.045, 0.03],
      [0.035, half + 0.02],
      [0.01, half + 0.025],
    ],
    undefined,
    18,
  );
  // From 0.03, inside the hub, to the rim's inner face at rim - 0.03. With R = 0.31 the rim is
  // 0.217 and a spoke 0.157 long.
  const long = rim - 0.03 - 0.03;
  for (let i = 0; i < SPOKES; i++) {
    for (const off of [-0.16, 0.16]) {
      // Spokes stand in pairs, 0.16 rad to either side of each fifth of a turn.
      const a = (i * 2 * Math.PI) / SPOKES + off;
      const r = 0.03 + long / 2;
      kit.rbox(0.026, long, 0.016, 0.006, RIM, 0, r * Math.cos(a), r * Math.sin(a), a);
    }
  }
  finish(kit, 'steel');
  for (const x of [half - 0.008, 0.008 - half]) addDisc(kit, x, 0.3 * R, 0.48 * R);
  finish(kit, 'cast');
  return finished(kit);
}

/** A brake disc on its arms. */
function addDisc(kit: Kit, x: number, inner: number, outer: number): void {
  const thick = 0.0025;
  turned(
    kit,
    DISC,
    [
      [inner, x - thick],
      [outer, x - thick],
      [outer, x + thick],
      [inner, x + thick],
      [inner, x - thick],
    ],
    undefined,
    32,
  );
  for (let i = 0; i < SPOKES; i++) {
    const a = (2 * Math.PI * (i + 0.5)) / SPOKES;
    // Each arm reaches from 0.01 to inner + 0.01, so it overlaps the disc by 1 cm.
    const r = inner / 2 + 0.01;
    kit.box(0.004, inner, 0.012, BLACK, x, r * Math.cos(a), r * Math.sin(a), a);
  }
}
