// furniture.ts: what stands in the bedroom: bed, nightstands, wardrobe, desk and chair, dresser.

import type { Seat } from '../../course';
import type { Kit } from '../../kit';
import { laptop } from '../../props/computers';
import { plant } from '../../white-box/plants';
import type { World } from '../../world';
import { block } from '../blocks';

const WOOD = 0xa07a55;
const DARK_WOOD = 0x7c5b3e;
const LINEN = 0xf1efe9;
const SHEET = 0x9fb0c4;
const PAINTED = 0xe9e4da;
const METAL = 0x3a3d40;
const LINE = 0xc4bdae; // seams between doors and drawers

/** Boxes go into the World, trim into `k`, lampshades into `glow`. Returns the seats that are taken at first. */
export function furnish(W: World, k: Kit, glow: Kit): { desk: Seat; bed: Seat } {
  const bed = doubleBed(W, k);
  // bedroom.ts puts a point light at each of these two x, so both lists have to change together.
  for (const x of [-1.9, 0.3]) nightstand(W, k, glow, x);
  // It reaches from 0.010 to 0.022 m and so lies right on the floor, whose top is at 0.01.
  k.box(2.4, 0.012, 1.4, 0x8a5f5a, -0.6, 0.016, -0.2);
  wardrobe(W, k);
  const desk = deskAndChair(W, k);
  dresser(W, k);
  plant(W, k, 2.65, -2.05, 0.9);
  k.box(0.9, 0.6, 0.03, 0x2f3a46, -0.8, 1.65, 2.48);
  k.box(0.8, 0.5, 0.01, 0x9fb0a0, -0.8, 1.65, 2.46);
  return { desk, bed };
}

/**
 * The seat on the east side goes into W.seats and back to the caller as one object, which the
 * plan's sitter then refers to. Getting up has to clear the frame: from x -0.12, ex 0.45 leads to
 * 0.33, past the frame's edge at 0.03.
 */
function doubleBed(W: World, k: Kit): Seat {
  const x = -0.8;
  W._box(x, 0.16, 1.475, 1.66, 0.32, 2.05, DARK_WOOD);
  // Its underside, 0.31, sinks 1 cm into the frame, so no gap shows. Sheet and pillows begin at
  // its top, 0.51.
  W._box(x, 0.41, 1.475, 1.6, 0.2, 2, LINEN);
  W._box(x, 0.6, 2.45, 1.7, 1.2, 0.08, WOOD);
  k.rbox(1.62, 0.06, 1.27, 0.025, SHEET, x, 0.54, 1.13);
  for (const px of [-1.18, -0.42]) k.rbox(0.69, 0.12, 0.38, 0.05, 0xfbfaf6, px, 0.57, 2.18);
  const side: Seat = { x: -0.12, y: 0.52, z: 1.375, fx: 1, fz: 0, by: null, ex: 0.45, ez: 0 };
  W.seats.push(side, { x: -1.1, y: 0.52, z: 0.59, fx: 0, fz: -1, by: null, ex: 0, ez: -0.45 });
  return side;
}

function nightstand(W: World, k: Kit, glow: Kit, x: number): void {
  const z = 2.24;
  W._box(x, 0.28, z, 0.46, 0.56, 0.42, WOOD);
  // Its centre is 2 mm before the front at 2.03, so the seam stands out 7 mm and doesn't share the
  // front's plane.
  k.box(0.4, 0.008, 0.01, LINE, x, 0.32, z - 0.212);
  k.cyl(0.06, 0.02, METAL, x, 0.57, z);
  k.cyl(0.01, 0.28, METAL, x, 0.71, z);
  glow.cone(0.13, 0.08, 0.18, 0xfff2d8, x, 0.94, z);
}

function wardrobe(W: World, k: Kit): void {
  W._box(-2.7, 1.05, -1.35, 0.6, 2.1, 1.5, PAINTED);
  k.box(0.01, 2, 0.008, LINE, -2.398, 1.05, -1.35);
  for (const z of [-1.41, -1.29]) k.box(0.025, 0.2, 0.015, METAL, -2.39, 1.05, z);
}

function deskAndChair(W: World, k: Kit): Seat {
  W._box(2.68, 0.74, 0.6, 0.6, 0.04, 1.3, WOOD);
  for (const z of [0, 1.2]) W._box(2.68, 0.36, z, 0.56, 0.72, 0.04, DARK_WOOD);
  laptop(W, 2.55, 0.76, 0.58);
  k.cyl(0.05, 0.02, METAL, 2.78, 0.77, 1.1);
  k.cyl(0.01, 0.35, METAL, 2.78, 0.95, 1.1);

  block(W, [1.85, 2.27], [0.43, 0.47], [0.39, 0.81], 0x4a4d52);
  W._box(1.86, 0.74, 0.6, 0.04, 0.55, 0.4, 0x4a4d52);
  k.cyl(0.025, 0.42, 0x8a8d90, 2.06, 0.22, 0.6);
  // Five feet, 72 degrees apart, slope down from the column. For leg 1 the cosine is 0.31 and the
  // sine 0.95: it ends near x 2.13, z 0.83.
  for (let leg = 0; leg < 5; leg++) {
    const a = (2 * Math.PI * leg) / 5;
    k.seg(2.06, 0.06, 0.6, 2.06 + 0.24 * Math.cos(a), 0.03, 0.6 + 0.24 * Math.sin(a), 0.03, 0x8a8d90);
  }
  // The backrest stands behind: one gets up sideways.
  const seat: Seat = { x: 2.06, y: 0.47, z: 0.6, fx: 1, fz: 0, by: null, ex: 0, ez: -0.5 };
  W.seats.push(seat);
  return seat;
}

function dresser(W: World, k: Kit): void {
  W._box(-0.9, 0.4, -2.26, 1.1, 0.8, 0.45, PAINTED);
  // Each seam lies midway between two handles: 0.28 between 0.15 and 0.41, 0.54 between 0.41 and
  // 0.67.
  for (const y of [0.28, 0.54]) k.box(1.02, 0.008, 0.01, LINE, -0.9, y, -2.032);
  for (const y of [0.15, 0.41, 0.67]) k.box(0.16, 0.015, 0.02, METAL, -0.9, y, -2.026);
  k.box(0.78, 0.98, 0.02, DARK_WOOD, -0.9, 1.4, -2.488);
  k.box(0.7, 0.9, 0.01, 0xd9e6ec, -0.9, 1.4, -2.474);
  k.cyl(0.03, 0.12, 0xb8463f, -0.7, 0.86, -2.25);
  k.cyl(0.04, 0.08, 0xf4f4f2, -0.6, 0.84, -2.3);
}
