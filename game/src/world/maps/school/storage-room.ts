// storage-room.ts: the room behind the steel door: shelves, drums, a mop bucket, and nobody gets in or out by himself.

import type { Kit } from '../../kit';
import { doorCasing } from '../../props/door-casing';
import { PALE } from '../../white-box/palette';
import type { World } from '../../world';
import { block, lamp, post, type Span } from '../blocks';

const DEEP = 5; // m, along X
const WIDE = 5.7; // m, along Z
const H = 3.2; // m
const STEEL = 0x7d858b;
const CARDBOARD = 0xb08d62;
const PAPER = 0xe6e1d6;

/**
 * The middle comes first, then the full sizes: a carton at y 0.31 and 0.35 high has its bottom at
 * 0.135, the top of the lowest shelf.
 */
type Six = [x: number, y: number, z: number, sx: number, sy: number, sz: number];

/** X1: the wing's inner east face; CZ0: the room's south side; SD, SDH: half width and height of its doorway. */
export function storageRoom(
  W: World,
  k: Kit,
  X1: number,
  CZ0: number,
  T: number,
  SD: number,
  SDH: number,
): void {
  // Inner faces of the room. The wing's own east wall closes the west side, so no wall is built
  // there.
  const [x0, x1, z0, z1] = [X1 + T, X1 + T + DEEP, CZ0, CZ0 + WIDE];
  block(W, [x0, x1], [-0.05, 0.01], [z0, z1], 0x8e9294);
  block(W, [X1, x1 + T], [H, H + 0.2], [z0 - T, z1 + T], PALE.wall);
  // These two run on to x1 + T and fill the corners, so the east wall need only span z0 to z1.
  for (const wall of [[z0 - T, z0] as const, [z1, z1 + T] as const]) {
    block(W, [x0, x1 + T], [0, H], wall, PALE.wall2);
  }
  block(W, [x1, x1 + T], [0, H], [z0, z1], PALE.wall2);

  // The leaf has fixed measures: 1.08 by 2.09 fits a doorway 1.1 wide and 2.1 high. Change SD or
  // SDH and these must follow.
  W.doorSpecs.push({ kind: 'steel', x: X1 + T / 2, z: SD - 0.008, a0: Math.PI / 2, w: 1.08, h: 2.09 });
  doorCasing(k, -SD, SD, X1 + T / 2, SDH, T, 0x6a7176, 'z');

  // From here on places are absolute, for X1 = 24 and CZ0 = -1.5, which put the inner faces at x
  // 24.2 and 29.2, z -1.5 and 4.2. Other arguments would move the walls but not the things.
  shelves(W, [24.6, 27], [3.65, 4.15]);
  shelves(W, [28.65, 29.15], [-0.25, 2.15]);
  goods(W, k);
  cleaning(W, k);
  block(W, [29.08, 29.2], [1.3, 1.9], [-1.125, -0.675], 0x9aa0a4);
  k.box(0.01, 0.03, 0.03, 0xc8141e, 29.075, 1.8, -0.78);
  k.box(1.2, 0.04, 0.16, 0xffffff, 26.7, H - 0.03, 1.35);
  lamp(W, 0xf1f4ff, 2.2, 7, 1.4, 26.7, 2.9, 1.35);
}

function shelves(W: World, x: Span, z: Span): void {
  // Boards are 0.03 thick, so goods rest at 0.015 above these heights.
  for (const y of [0.12, 0.62, 1.12, 1.62]) block(W, x, [y - 0.015, y + 0.015], z, STEEL);
  const inset = 0.02; // m
  for (const px of [x[0] + inset, x[1] - inset]) {
    for (const pz of [z[0] + inset, z[1] - inset]) post(W, px, pz, 0.035, [0, 1.9], STEEL);
  }
}

function goods(W: World, k: Kit): void {
  const cartons: Six[] = [
    [25, 0.31, 3.9, 0.5, 0.35, 0.4],
    [25.6, 0.29, 3.9, 0.45, 0.3, 0.38],
    [26.5, 0.8, 3.9, 0.6, 0.33, 0.4],
    [28.9, 0.32, 0.2, 0.42, 0.36, 0.55],
    [28.9, 1.3, 1.6, 0.4, 0.33, 0.6],
  ];
  const packs: Six[] = [
    [25.2, 1.3, 3.88, 0.55, 0.32, 0.36],
    [28.9, 0.8, 0.02, 0.4, 0.3, 0.5],
  ];
  for (const carton of cartons) W._box(...carton, CARDBOARD);
  for (const pack of packs) W._box(...pack, PAPER);
  for (let i = 0; i < 6; i++) k.cyl(0.04, 0.24, i % 2 ? 0xd9c63a : 0x3e7fb0, 26 + 0.1 * i, 1.76, 3.88);
}

function cleaning(W: World, k: Kit): void {
  W._box(24.65, 0.45, -1.05, 0.56, 0.9, 0.56, 0x4f6f8f);
  W._box(25.3, 0.45, -1.08, 0.56, 0.9, 0.56, 0x4f6f8f);
  W._box(26.6, 0.16, -1.1, 0.42, 0.32, 0.36, 0xd8b23a);
  k.cyl(0.012, 1.3, 0x8a6a48, 26.65, 0.85, -1.15, 0.18, 0, 0.12);
}
