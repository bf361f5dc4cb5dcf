// steel.ts: a heavy steel door: a pressed frame, hazard stripes along the foot, a lock box and a slit to look through.

import { LOCK_Y } from '../kinds';
import { BRUSHED } from './fittings';
import { FACES, type Finish, LeafKit, shaded } from './leaf-kit';
import type { LeafShape } from './shape';

const PAINTED: Finish = { rough: 0.48, metal: 0.55 };
const STEEL = 0x9a9fa3;
const BLACK = 0x26282a;
const YELLOW = 0xc9a227;

export function steelLeaf(w: number, h: number, tk: number, color = 0x56636a): LeafShape {
  const k = new LeafKit(PAINTED);
  k.rbox(w, h, tk, 0.008, color, w / 2, h / 2, 0);
  for (const s of FACES) {
    pressedFrame(k, w, h, s * (tk / 2 + 0.002), shaded(color, 1.12));
    kickBand(k, w, tk, s, shaded(color, 0.7));
    // The box's back lies on the face and its front 0.03 out; handle() sets the key's cylinder
    // into that front.
    k.rbox(0.12, 0.2, 0.03, 0.006, shaded(color, 0.7), w - 0.12, LOCK_Y, s * (tk / 2 + 0.015));
  }
  k.finish = BRUSHED;
  for (const s of FACES) handle(k, w, tk, s);
  lookout(k, w / 2, h - 0.38, tk);
  for (const y of [0.25, h - 0.25]) k.cyl(0.018, 0.16, STEEL, -0.01, y, tk / 2 + 0.006, 0, 0, 0, 10);
  k.box(0.016, 0.05, 0.03, STEEL, w + 0.006, LOCK_Y, 0);
  return k.leaf();
}

function pressedFrame(k: LeafKit, w: number, h: number, z: number, light: ReturnType<typeof shaded>): void {
  for (const y of [0.22, h - 0.07]) k.box(w - 0.08, 0.05, 0.008, light, w / 2, y, z);
  // The uprights run from 0.22 to h - 0.07, the middle lines of the two crossbars, so the corners
  // close. At h = 2 they are 1.71 long.
  for (const x of [0.07, w - 0.07]) k.box(0.05, h - 0.29, 0.008, light, x, h / 2 + 0.075, z);
}

function kickBand(k: LeafKit, w: number, tk: number, s: number, dark: ReturnType<typeof shaded>): void {
  k.box(w - 0.04, 0.17, 0.004, dark, w / 2, 0.1, s * (tk / 2 + 0.001));
  for (let i = 0; i < 6; i++) {
    // Six centres spread evenly from 0.12 to w - 0.12: at w = 0.9 they are 0.132 apart. The row
    // starts yellow and ends black.
    const x = 0.12 + (i * (w - 0.24)) / 5;
    k.box(0.05, 0.2, 0.005, i % 2 ? BLACK : YELLOW, x, 0.1, s * (tk / 2 + 0.002), 0, 0, 0.7);
  }
}

/** With the key's cylinder below. */
function handle(k: LeafKit, w: number, tk: number, s: number): void {
  const z = (out: number) => s * (tk / 2 + out);
  k.rod(0.014, 0.008, STEEL, w - 0.12, LOCK_Y - 0.06, z(0.031), 12);
  k.rbox(0.16, 0.026, 0.026, 0.01, STEEL, w - 0.2, LOCK_Y + 0.04, z(0.065));
  for (const x of [w - 0.12, w - 0.27]) k.rod(0.01, 0.05, STEEL, x, LOCK_Y + 0.04, z(0.045), 8);
}

/**
 * One box serves both faces, as it is thicker than the leaf: the steel stands 0.001 out on each
 * side, the black 0.002. Were the depths equal, the surfaces would share a plane and flicker.
 * Nothing is cut out of the leaf, so it reports no glass.
 */
function lookout(k: LeafKit, x: number, y: number, tk: number): void {
  k.box(0.22, 0.16, tk + 0.002, STEEL, x, y, 0);
  k.box(0.18, 0.12, tk + 0.004, BLACK, x, y, 0);
}
