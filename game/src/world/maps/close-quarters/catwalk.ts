// catwalk.ts: the instructors' way across the house, over its rooms, and the ladder up to it.

import type { Rect } from '../../course';
import { about, block, type Span } from '../blocks';
import type { Layout } from './layout';
import { LUMBER, LUMBER_D, printed, type Site } from './site';

const CATWALK_Y = 2.56; // m, where people walk
const WIDE = 0.9; // m
const BEYOND = 0.3; // m past the house at either end
/**
 * `off` runs from the walkway's middle to each railing, `high` is how tall the railing is drawn,
 * and `keeps` how tall its hidden block is: 0.1 m more than what is seen.
 */
const RAIL = { off: 0.42, high: 1, keeps: 1.1 }; // m
const BOARD = 1.22; // m

/** Where somebody is up there, or climbs off the ladder. */
export function catwalkArea({ x0, x1, catZ }: Layout): Rect & { y: number } {
  // Wider than the boards on purpose: 0.55 m to either side of the middle against their 0.45, and
  // at the east 0.5 m past their end, to take in the ladder.
  return { x0: x0 - BEYOND, x1: x1 + 0.8, z0: catZ - 0.55, z1: catZ + 0.55, y: CATWALK_Y };
}

export function buildCatwalk(site: Site): void {
  const { W, house } = site;
  const x: Span = [house.x0 - BEYOND, house.x1 + BEYOND];
  boards(site, x);
  for (const side of [-1, 1]) railing(site, x, side);
  // Only the west end is closed, by a panel and a hidden block across the whole width. The east
  // end stays open, because the ladder comes up there.
  const end = x[0] + 0.03;
  site.things.beam(about(end, 0.06), [CATWALK_Y, CATWALK_Y + 1], about(house.catZ, WIDE), LUMBER);
  block(W, about(end, 0.06), [CATWALK_Y, CATWALK_Y + RAIL.keeps], about(house.catZ, WIDE), 0, {
    hidden: true,
  });
  ladder(site, x[1]);
  sign(site);
}

function boards({ W, house, marked }: Site, x: Span): void {
  const { catZ } = house;
  const y: Span = [CATWALK_Y - 0.04, CATWALK_Y];
  marked.beam(x, y, about(catZ, WIDE), LUMBER);
  // The beam above is only the picture; this hidden block of the same size is what the world knows
  // of the floor. Change both together.
  block(W, x, y, about(catZ, WIDE), 0, { hidden: true });
  for (let u = x[0] + 0.6; u < x[1]; u += BOARD) {
    // A dark seam between boards, 2 mm higher and wider than the deck, so that it shows 1 mm on
    // each face instead of sharing its planes.
    marked.box(0.012, 0.042, WIDE + 0.002, LUMBER_D, u, CATWALK_Y - 0.02, catZ);
  }
  // Nine joists make eight equal gaps from wall to wall: i = 0 lies on x0, 4 in the middle, 8 on
  // x1. Their tops reach 1 cm into the boards.
  for (let i = 0; i < 9; i++) {
    marked.box(0.09, 0.12, 1, LUMBER_D, house.x0 + ((house.x1 - house.x0) * i) / 8, CATWALK_Y - 0.09, catZ);
  }
}

function railing({ W, house, things }: Site, x: Span, side: number): void {
  const z = house.catZ + side * RAIL.off;
  for (let u = x[0] + 0.02; u <= x[1]; u += BOARD) {
    things.box(0.06, RAIL.high, 0.06, LUMBER, u, CATWALK_Y + RAIL.high / 2, z);
  }
  things.beam(x, about(CATWALK_Y + RAIL.high, 0.06), about(z, 0.06), LUMBER);
  things.beam(x, about(CATWALK_Y + 0.5, 0.04), about(z, 0.05), LUMBER_D);
  things.beam(x, [CATWALK_Y, CATWALK_Y + 0.12], about(z + 0.01 * side, 0.02), LUMBER_D);
  block(W, x, [CATWALK_Y, CATWALK_Y + RAIL.keeps], about(z, 0.06), 0, { hidden: true });
}

/** Outside the east wall. Its top rungs are handholds. */
function ladder({ W, house, things }: Site, end: number): void {
  const { x, z } = house.ladder;
  for (const side of [-1, 1]) {
    things.beam(about(x, 0.09), [0, CATWALK_Y + 1.05], about(z + 0.27 * side, 0.045), LUMBER);
    things.box(0.08, 0.3, 0.08, LUMBER_D, x + 0.06, 0.12, z + 0.33 * side);
  }
  // Rungs at 0.28, 0.58 and so on up to 3.28 m. The last three, from 2.68 m, are above the boards
  // at 2.56 m.
  for (let y = 0.28; y < CATWALK_Y + 0.9; y += 0.3) {
    things.cyl(0.017, 0.54, LUMBER_D, x, y, z, Math.PI / 2, 0, 0, 8);
  }
  const boards: Span = [CATWALK_Y - 0.04, CATWALK_Y];
  things.beam([end, x - 0.02], boards, about(z, 0.6), LUMBER);
  // Ends at x - 0.02 like the beam above, and reaches 0.4 m back towards the deck, under whoever
  // steps across.
  block(W, about(x - 0.22, 0.4), boards, about(z, 0.6), 0, { hidden: true });
  // The climb goes from the floor to the boards; `tx` sets the arrival 0.45 m inside the deck's
  // end, not on its edge.
  W.ladders.push({ x, z, nx: 1, nz: 0, y0: 0, y1: CATWALK_Y, tx: end - 0.45, tz: z });
}

function sign(site: Site): void {
  const { house, things } = site;
  const [x, y] = [house.x1 - 1.3, CATWALK_Y + 0.75];
  // On the south railing's outer side: the rail is 0.03 m thick from its middle and the plate
  // 0.006 m from its own, which leaves 2 mm between them. The print is turned by half a circle to
  // face south.
  const z = house.catZ - RAIL.off - 0.038;
  things.box(1.44, 0.42, 0.012, 0xd8dcdf, x, y, z);
  for (const side of [-1, 1]) {
    for (const up of [CATWALK_Y + 0.95, CATWALK_Y + 0.55]) {
      things.box(0.014, 0.08, 0.05, 0x1a1b1d, x + 0.6 * side, up, z + 0.012);
    }
  }
  const words = { text: 'INSTRUCTOR CATWALK', sub: 'AUTHORIZED ONLY', fg: '#ffffff', bg: '#b3161c' };
  printed(site, words, [1.4, 0.38], [x, y, z - 0.013], Math.PI);
}
