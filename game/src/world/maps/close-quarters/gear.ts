// gear.ts: what lies and stands around in the assembly area: radio, magazines, ammunition, a bag, lockers, targets, cones.

import { about, block } from '../blocks';
import { LUMBER, type Site } from './site';

const BLACK = 0x1d1e20;
const OLIVE = { box: 0x4b5320, lid: 0x434a1d };
const LOCKER = 0x5d6b78;

/** At the table's west end: a radio on its back, magazines and a clipboard. */
export function onTable({ things: k }: Site, x: number, y: number, z: number): void {
  // x is the table's middle and y its top surface; everything below is set from these, so the
  // whole group moves with the table.
  const radio = x - 0.76;
  k.rbox(0.062, 0.035, 0.13, 0.007, BLACK, radio, y + 0.018, z + 0.08);
  // The radio's upper face is at y + 0.0355. Centred on it, the screen and the keys are half sunk
  // and stand 1.5 mm out.
  k.box(0.036, 0.003, 0.026, 0x7f9a86, radio, y + 0.0355, z + 0.045);
  for (let i = 0; i < 4; i++) k.box(0.04, 0.003, 0.004, 0x3a3d42, radio, y + 0.0355, z + 0.085 + 0.011 * i);
  // Turned about X to lie along Z. It starts inside the body and comes out at its south end.
  k.cyl(0.006, 0.15, BLACK, radio - 0.018, y + 0.018, z - 0.055, Math.PI / 2, 0, 0, 8);
  k.cyl(0.008, 0.014, 0x3a3d42, radio + 0.014, y + 0.018, z + 0.01, Math.PI / 2, 0, 0, 10);
  for (let i = 0; i < 3; i++) {
    const at = x - 0.64 + 0.045 * i;
    k.rbox(0.026, 0.022, 0.17, 0.004, 0x2b2d30, at, y + 0.011, z - 0.02);
    // Mostly hidden in the magazine: about 14 mm of the round show at its south end.
    k.cyl(0.005, 0.022, 0xb08d3f, at, y + 0.014, z - 0.108, Math.PI / 2, 0, 0, 8);
  }
  const board = [x - 0.62, y + 0.004, z + 0.22] as const;
  k.box(0.23, 0.006, 0.32, 0x8a6a48, ...board, 0, 0.12);
  k.box(0.21, 0.003, 0.29, 0xf4f4f0, board[0], board[1] + 0.0045, board[2], 0, 0.12);
  // A box turns about its own middle, so the clip's middle has to be moved by hand to follow the
  // board's turn: 0.14 m along it, 0.14 × sin 0.12 is about 0.017 m in x. Change the angle and
  // this offset must change too.
  k.box(0.1, 0.012, 0.025, 0xb8bcc0, board[0] + 0.018, board[1] + 0.009, board[2] + 0.14, 0, 0.12);
}

export function ammoBoxes({ W, things: k }: Site, x: number, z: number): void {
  for (const [i, dx, turn] of [[0, 0, 0.04] as const, [1, 0.012, -0.05] as const]) {
    // A closed box with its handle is exactly 0.19 m high, so the second one stands on the first.
    // Two of them give the 0.38 m of the block below.
    const y = 0.19 * i;
    k.box(0.3, 0.155, 0.15, OLIVE.box, x + dx, y + 0.0775, z, 0, turn);
    k.box(0.308, 0.034, 0.158, OLIVE.lid, x + dx, y + 0.172, z, 0, turn);
    k.box(0.12, 0.008, 0.02, 0x2f3417, x + dx, y + 0.186, z, 0, turn);
    k.box(0.012, 0.06, 0.04, 0x2f3417, x + dx + 0.156, y + 0.135, z, 0, turn);
    k.box(0.14, 0.03, 0.002, 0xd8c95a, x + dx, y + 0.09, z - 0.0765, 0, turn);
  }
  // One hidden block serves both boxes and ignores their slight turns.
  block(W, about(x, 0.32), [0, 0.38], about(z, 0.17), 0, { hidden: true });
}

/** Nobody stumbles over it. */
export function gearBag({ things: k }: Site, x: number, z: number): void {
  // Drawn only: unlike the ammunition boxes, the bag puts no block into W.
  k.rbox(0.62, 0.26, 0.3, 0.07, BLACK, x, 0.13, z);
  k.box(0.5, 0.006, 0.012, 0x55595d, x, 0.26, z);
  for (const side of [-1, 1]) {
    k.rbox(0.3, 0.15, 0.05, 0.02, 0x26282b, x, 0.12, z + 0.155 * side);
    for (const dx of [-0.16, 0.16]) k.box(0.035, 0.24, 0.008, 0x33363a, x + dx, 0.14, z + 0.152 * side);
    const grip = 0.3; // m
    // Each strap is three pieces: up from the side, across the top, down again. Both lean in to
    // 0.03 m from the middle, so that they nearly meet above the bag.
    k.seg(x - 0.16, 0.25, z + 0.1 * side, x - 0.07, grip, z + 0.03 * side, 0.018, 0x33363a);
    k.seg(x - 0.07, grip, z + 0.03 * side, x + 0.07, grip, z + 0.03 * side, 0.022, 0x33363a);
    k.seg(x + 0.07, grip, z + 0.03 * side, x + 0.16, 0.25, z + 0.1 * side, 0.018, 0x33363a);
  }
}

/** Along the west wall; their doors look east. */
export function lockers({ W, things: k, hall }: Site): void {
  const x = hall.x0 + 0.55;
  const face = x + 0.25;
  for (let i = 0; i < 8; i++) {
    // A step of 0.42 m for lockers 0.4 m wide leaves a 2 cm gap between neighbours, so their sides
    // never share a plane.
    const z = hall.z0 + 3 + 0.42 * i;
    // Not hidden, unlike most blocks here: this one is the locker's visible body as well, and the
    // kit adds only door, vents and handle.
    block(W, about(x, 0.5), [0, 1.9], about(z, 0.4), LOCKER);
    k.box(0.012, 1.78, 0.36, 0x667583, face + 0.006, 0.96, z);
    for (let vent = 0; vent < 3; vent++)
      k.box(0.004, 0.012, 0.2, 0x3c4650, face + 0.013, 1.62 + 0.05 * vent, z);
    k.box(0.02, 0.11, 0.018, 0xb8bcc0, face + 0.021, 1.02, z + 0.13);
  }
}

/** Paper on two sticks. */
export function paperTargets(site: Site): void {
  const { hall } = site;
  targetStand(site, hall.x1 - 5, hall.z0 + 3, 0.12);
  targetStand(site, hall.x1 - 3.5, hall.z0 + 3.2, -0.08);
}

function targetStand({ things: k, signs }: Site, x: number, z: number, ry: number): void {
  const steel = 0x3f444a;
  const [c, s] = [Math.cos(ry), Math.sin(ry)];
  k.box(0.62, 0.03, 0.04, steel, x, 0.03, z, 0, ry);
  for (const side of [-1, 1]) {
    // Moves each stick's foot along the turned crossbar. At ry = 0.12 the one with side 1 is about
    // 0.288 m in x and -0.035 m in z from the middle. The minus sign matches the direction in
    // which `ry` turns the boxes.
    const [px, pz] = [x + 0.29 * side * c, z - 0.29 * side * s];
    k.box(0.04, 0.025, 0.5, steel, px, 0.013, pz, 0, ry);
    k.box(0.055, 0.12, 0.045, steel, px, 0.075, pz, 0, ry);
    k.box(0.04, 1.62, 0.02, LUMBER, px, 0.85, pz, 0, ry);
  }
  // Measured along the way the target faces, (s, c), so it holds at any turn. The sticks are 0.01
  // m deep from their middle, which leaves 4 mm before them.
  const before = 0.014; // m: on the sticks
  signs.add({
    kind: 'target',
    x: x + before * s,
    y: 1.31,
    z: z + before * c,
    w: 0.58,
    h: 0.82,
    ry,
    back: -0.004,
    seed: x,
  });
}

/**
 * Only drawn, with no block in W. The cone starts at 0.02 m, inside the 0.03 m base, so no gap
 * shows between them.
 */
export function cone({ things: k }: Site, x: number, z: number): void {
  const orange = 0xd8641e;
  k.box(0.34, 0.03, 0.34, orange, x, 0.015, z);
  k.cone(0.15, 0.02, 0.5, orange, x, 0.27, z, 0, 0, 0, 20);
  k.cone(0.1085, 0.0735, 0.13, 0xf2f2f2, x, 0.325, z, 0, 0, 0, 20);
}
