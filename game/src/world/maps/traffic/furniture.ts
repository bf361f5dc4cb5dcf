// furniture.ts: what stands on the pavements: trees, lamps, benches, bins and all the rest. Only what is as high as a knee
// stops people.

import type { Kit } from '../../kit';
import { about, block, every, post, type Side, type Span } from '../blocks';
import { aFrame, busShelter } from './shelter';
import { atCrossing, type Site, WALK } from './site';

/**
 * Measured from the middle of the road and multiplied by the side, -1 or 1. posts.ts hangs the
 * street's name at the same x, so both move together.
 */
export const LAMP_X = 11.15; // m, |x|
const TREE_X = 11.6;
/**
 * Serves twice: the shelter stands here, and treePlaces keeps a gap around it.
 */
const SHELTER_Z = 14;

/**
 * For boxes handed to W that are not drawn. What one sees there is built apart from Kit parts, so
 * a change of shape has to be made in both.
 */
const HIDDEN = { hidden: true };
const CAST = 0x34373a; // iron
const CONCRETE = 0xa9aba8;
const SOIL = 0x3b3129;

type Spot = readonly [x: number, z: number];

/**
 * Places are plain numbers: x below 0 is one pavement, x above 0 the other. Only trees and meters
 * are tested against the crossing; all else stands exactly where it is put.
 */
export function buildFurniture(site: Site): void {
  for (const z of treePlaces(-84)) tree(site, -TREE_X, z);
  for (const z of treePlaces(-77)) tree(site, TREE_X, z);
  // Two of these lamps carry the street's name in posts.ts: -70 + 3 * 20 = -10 in this row, and
  // -77 + 4 * 20 = 3 in the next. Another start or step would leave those plates hanging on
  // nothing.
  for (const z of every(20, -70, 86)) lamp(site, -1, z);
  for (const z of every(20, -77, 86)) lamp(site, 1, z);
  for (const z of every(7.2, -36, 37)) if (meterAt(z)) meter(site.things, -10.98, z);
  for (const spot of HYDRANTS) hydrant(site, spot);
  for (const spot of BINS) bin(site, spot);
  for (const spot of BENCHES) bench(site, spot);
  for (const spot of PLANTERS) planter(site, spot);
  for (const spot of RACKS) bicycleRack(site, spot);
  aFrame(site, -12.6, 4.6, ['TODAY', 'COFFEE  2.50', 'BAGEL  3.00', 'SOUP  4.75']);
  aFrame(site, 12.6, 26.5, ['OPEN', 'LUNCH SPECIAL', 'TACOS 3 FOR 6']);
  aFrame(site, 12.6, -21, ['SALE', 'ALL ITEMS', '20% OFF']);
  busShelter(site, 12.75, SHELTER_Z);
  mailbox(site, 12.95, -8);
  cabinet(site, -12.9, 26);
  // The boxes stand 0.7 m apart and their lids are 0.54 m wide along the street, which leaves a
  // gap of 0.16 m.
  newspapers(site, 12.95, 44, 0xc8141e);
  newspapers(site, 12.95, 44.7, 0x1f3a6e);
  newspapers(site, -12.95, -46, 0x2a5934);
}

// ---- trees and lamps

function treePlaces(from: number): number[] {
  // From -84 the steps of 14 m reach z = 14, which is dropped, being 0 m from the shelter. From
  // -77 the nearest are 7 and 21, both 7 m away, and they stay.
  return every(14, from, 86).filter((z) => Math.abs(z - SHELTER_Z) >= 3.5 && !atCrossing(z, 3));
}

/**
 * The tree is planted at this height. The soil in tree() is laid by WALK instead, so a new WALK
 * calls for a new number here.
 */
const PIT = 0.135; // m, top of its soil

function tree({ W, things: k, plants }: Site, x: number, z: number): void {
  // Only the trunk is given to W, from 0.15 to 2.45 m up. The edging, the grate and the fence are
  // Kit parts.
  W._box(x, 1.3, z, 0.22, 2.3, 0.22, 0, HIDDEN);
  k.beam(about(x, 1.2), [0.1, WALK + 0.003], about(z, 1.2), SOIL);
  for (const end of [-0.62, 0.62]) {
    k.beam(about(x, 1.32), [0.1, 0.16], about(z + end, 0.08), CONCRETE);
    // 1.16 is the 1.32 of the other two strips less their thickness at both ends, 2 * 0.08, so the
    // four meet at the corners without overlapping.
    k.beam(about(x + end, 0.08), [0.1, 0.16], about(z, 1.16), CONCRETE);
  }
  // Sixteen bars, 22.5 degrees apart, like spokes. Each is 0.3 m long around a middle 0.4 m out,
  // so it runs from 0.25 to 0.55 m, the radii of the two rings below. The sine is taken from z
  // because a turn by a about the upright axis swings +x towards -z.
  for (let i = 0; i < 16; i++) {
    const a = (i * Math.PI) / 8;
    k.box(0.3, 0.012, 0.045, CAST, x + 0.4 * Math.cos(a), 0.15, z - 0.4 * Math.sin(a), 0, a);
  }
  k.torus(0.25, 0.018, CAST, x, 0.148, z, Math.PI / 2, 0, 0, 20);
  k.torus(0.55, 0.018, CAST, x, 0.148, z, Math.PI / 2, 0, 0, 24);
  fence(k, x, z);
  plants.tree(x, z, { y0: PIT });
}

function fence(k: Kit, x: number, z: number): void {
  const half = 0.64; // m
  // Each pass makes one side along x and one along z, with two rails each, and two of the corner
  // posts. Rails end in the middle of a post, which is thicker and hides their ends.
  for (const end of [-half, half]) {
    for (const y of [0.3, 0.45]) {
      k.beam(about(x, 2 * half), about(y, 0.02), about(z + end, 0.02), CAST);
      k.beam(about(x + end, 0.02), about(y, 0.02), about(z, 2 * half), CAST);
    }
    for (const other of [-half, half])
      k.beam(about(x + end, 0.035), [0.1, 0.5], about(z + other, 0.035), CAST);
  }
}

function lamp({ W, things: k }: Site, side: Side, z: number): void {
  const x = LAMP_X * side;
  const steel = 0x6f757a;
  post(W, x, z, 0.18, [0, 7.2], steel);
  k.cyl(0.16, 0.5, 0x5c6267, x, WALK + 0.25, z, 0, 0, 0, 12);
  k.cone(0.16, 0.1, 0.1, 0x5c6267, x, WALK + 0.55, z, 0, 0, 0, 12);
  k.seg(x, 7.05, z, x - 1.8 * side, 7.15, z, 0.08, steel);
  // Side turns the arm and head to the road: for side 1 the post is at 11.15 and the head at 9.4,
  // just short of the arm's end at 9.35.
  const head = x - 1.75 * side;
  k.rbox(0.66, 0.13, 0.3, 0.05, 0x7c8287, head, 7.08, z);
  // The head's underside is at 7.015 m and this reaches down to 7.0, so the pale plate shows from
  // below.
  k.box(0.5, 0.02, 0.22, 0xe9ecdf, head, 7.01, z);
  k.box(0.2, 0.34, 0.2, 0x7c8287, x, 4.2, z);
}

// ---- along the kerb

/** Not where the doors of the patrol car and of whoever it stops open. */
function meterAt(z: number): boolean {
  // Of the places 7.2 m apart from -36, -7.2 falls out, being 2.3 m from -9.5, and so does 0;
  // -14.4 is 4.9 m away and stays.
  return Math.abs(z + 9.5) >= 2.5 && Math.abs(z) >= 2.5 && !atCrossing(z, 3);
}

function meter(k: Kit, x: number, z: number): void {
  k.cyl(0.035, 1.1, 0x70767b, x, WALK + 0.55, z, 0, 0, 0, 10);
  k.rbox(0.18, 0.32, 0.16, 0.05, 0x50565c, x, 1.38, z);
  // The housing ends 0.08 m from its middle; this and the slot below stand 6 mm out of its -z
  // face.
  k.box(0.12, 0.1, 0.01, 0x14181a, x, 1.44, z - 0.081);
  k.box(0.08, 0.025, 0.01, 0xb9bcc0, x, 1.33, z - 0.081);
}

/**
 * Pairs of x and z, as in the lists further down. Nothing checks them against trees, lamps or one
 * another, so a new one needs a look at all the others.
 */
const HYDRANTS: readonly Spot[] = [
  [-11.4, -20],
  [11.4, 6],
  [-11.4, 34.5],
  [11.4, -33],
];

function hydrant({ W, things: k }: Site, [x, z]: Spot): void {
  const red = 0xb3181f;
  W._box(x, 0.45, z, 0.3, 0.9, 0.3, 0, HIDDEN);
  k.cyl(0.18, 0.04, red, x, WALK + 0.02, z);
  k.cyl(0.13, 0.62, red, x, WALK + 0.31, z);
  k.cyl(0.155, 0.03, red, x, 0.75, z);
  k.sphere(0.13, red, x, 0.76, z, 14);
  k.cyl(0.03, 0.06, 0x9a9ea2, x, 0.91, z, 0, 0, 0, 6);
  // Turned to lie along z. It ends 0.18 m out on both sides, inside the caps, which reach from
  // 0.17 to 0.2.
  k.cyl(0.055, 0.36, red, x, 0.56, z, Math.PI / 2, 0, 0, 12);
  for (const end of [-0.185, 0.185]) k.cyl(0.065, 0.03, 0x9a9ea2, x, 0.56, z + end, Math.PI / 2, 0, 0, 8);
}

// ---- before the houses

const BINS: readonly Spot[] = [
  [-12.9, 8.5],
  [12.9, 10.2],
  [-12.9, -29],
  [12.9, 40.5],
  [-12.9, 44.5],
  [12.9, -45],
];

function bin({ W, things: k }: Site, [x, z]: Spot): void {
  post(W, x, z, 0.56, [0, 1], 0x3f4549);
  k.rbox(0.62, 0.09, 0.62, 0.03, 0x2f3438, x, 1.02, z);
  // The slot looks towards +z on both pavements, as nothing in here depends on the sign of x.
  k.box(0.36, 0.12, 0.012, 0x0e1011, x, 0.86, z + 0.282);
  k.box(0.42, 0.02, 0.03, 0x2f3438, x, 0.935, z + 0.29);
}

const BENCHES: readonly Spot[] = [
  [-13.1, -17],
  [13.1, 33],
];

function bench({ W, things: k }: Site, [x, z]: Spot): void {
  const wood = 0x6d5a44;
  // Away from the road on either side: at x = 13.1 the back is at 13.37 and the front legs at
  // 12.9, so one sits facing the traffic.
  const back = 0.27 * Math.sign(x);
  W._box(x, 0.45, z, 0.5, 0.06, 1.8, wood);
  for (const y of [0.62, 0.76, 0.9]) k.box(0.03, 0.1, 1.8, wood, x + back, y, z);
  for (const end of [-0.75, 0.75]) {
    k.box(0.04, 0.82, 0.05, CAST, x + back * 1.12, 0.55, z + end);
    k.box(0.04, 0.28, 0.05, CAST, x - 0.2 * Math.sign(x), 0.28, z + end);
    k.box(0.52, 0.04, 0.05, CAST, x, 0.4, z + end);
  }
}

const PLANTERS: readonly Spot[] = [
  [-12.9, 19],
  [12.9, -14],
  [-12.9, -39],
];

function planter({ W, things: k, plants }: Site, [x, z]: Spot): void {
  W._box(x, 0.32, z, 0.9, 0.5, 0.9, 0, HIDDEN);
  k.rbox(0.9, 0.46, 0.9, 0.05, CONCRETE, x, 0.4, z);
  for (const end of [-0.42, 0.42]) {
    k.beam(about(x, 0.96), [0.56, 0.64], about(z + end, 0.12), 0x9d9f9c);
    // 0.72 long, to fit between the two rims along x, whose inner edges lie 0.36 m from the
    // middle.
    k.beam(about(x + end, 0.12), [0.56, 0.64], about(z, 0.72), 0x9d9f9c);
    for (const other of [-0.3, 0.3])
      k.beam(about(x + 0.71 * end, 0.12), [WALK, 0.18], about(z + other, 0.12), CAST);
  }
  // Its top, 0.635, stays 5 mm under the rim's, and its edges run 1 cm in beneath the rim, so no
  // gap shows.
  k.box(0.74, 0.02, 0.74, SOIL, x, 0.625, z); // above the pot's own top
  plants.bush(x, 0.6, z, 0.36 + 0.08 * plants.rnd());
  for (let i = 0; i < 5; i++) {
    // Steps of 72 degrees: five tufts evenly round the bush, 0.33 m out, where the soil reaches
    // 0.37.
    const a = 0.4 * Math.PI * i;
    plants.tuft(x + 0.33 * Math.cos(a), 0.6, z + 0.33 * Math.sin(a), 0.22 + 0.1 * plants.rnd());
  }
}

const RACKS: readonly Spot[] = [
  [12.95, -4],
  [-13, 37.5],
];

function bicycleRack({ W, things: k }: Site, [x, z]: Spot): void {
  const steel = 0x9aa0a5;
  // 2 m long, as the outer hoops reach 0.7 + 0.3 m from the middle.
  W._box(x, 0.4, z, 0.08, 0.8, 2, 0, HIDDEN);
  for (const at of [z - 0.7, z, z + 0.7]) {
    k.torus(0.3, 0.022, steel, x, 0.42, at, 0, Math.PI / 2, 0, 24);
    k.cyl(0.05, 0.02, steel, x, WALK + 0.005, at);
  }
}

function mailbox({ W, things: k }: Site, x: number, z: number): void {
  const blue = 0x1f3a6e;
  const front = -0.26 * Math.sign(x);
  const deep: Span = about(z, 0.48);
  block(W, about(x, 0.5), [0.07, 1.17], deep, blue);
  // Its axis lies along x at the very top of the block, and its radius is half the block's depth,
  // so the upper half makes a round lid and the lower half is hidden.
  k.cyl(0.24, 0.5, blue, x, 1.17, z, 0, 0, Math.PI / 2, 20);
  k.box(0.02, 0.035, 0.34, 0x0c1422, x + front, 1.1, z);
  k.box(0.03, 0.02, 0.38, 0x17305c, x + front, 1.13, z);
  k.box(0.012, 0.2, 0.26, 0xe6e8ea, x + front * 0.98, 0.82, z);
}

function cabinet({ W, things: k }: Site, x: number, z: number): void {
  W._box(x, 0.7, z, 0.6, 1.4, 1, 0x6d7a72);
  k.box(0.68, 0.05, 1.08, 0x5c6860, x, 1.42, z);
  const door = x - 0.302 * Math.sign(x);
  k.box(0.012, 1.06, 0.012, 0x48524c, door, 0.8, z);
  k.box(0.02, 0.14, 0.03, 0x2c312e, door, 0.85, z + 0.08);
  for (let i = 0; i < 5; i++) k.box(0.012, 0.012, 0.3, 0x48524c, door, 1.2 + 0.03 * i, z - 0.25);
}

function newspapers({ W, things: k }: Site, x: number, z: number, color: number): void {
  const front = x - 0.23 * Math.sign(x);
  W._box(x, 0.55, z, 0.45, 1.1, 0.5, color);
  // This and the next two share one middle but grow thicker, 14, 16 and 18 mm, so each shows 1 mm
  // before the last and no faces coincide.
  k.box(0.014, 0.36, 0.4, 0x1b2026, front, 0.84, z);
  k.box(0.016, 0.28, 0.32, 0xd8d6cd, front, 0.82, z);
  k.box(0.018, 0.04, 0.28, 0x2a2a2a, front, 0.92, z);
  k.box(0.03, 0.03, 0.2, 0xb9bcc0, front, 0.6, z);
  k.box(0.49, 0.03, 0.54, color, x, 1.11, z);
}
