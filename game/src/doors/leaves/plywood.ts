// plywood.ts: a sheet of plywood on battens, as doors are knocked together on a building site.

import { hinges } from './fittings';
import { FACES, type Finish, LeafKit } from './leaf-kit';
import type { LeafShape } from './shape';

const PLY: Finish = { rough: 0.8, metal: 0.02, grain: 0.8 };
/**
 * Below zero the shader swaps x and y, so the grain runs along the battens; its strength is still
 * 0.9.
 */
const ACROSS: Finish = { ...PLY, grain: -0.9 };
const IRON: Finish = { rough: 0.5, metal: 0.7 };
const BATTENS = 0xb8915e;
const METAL = 0x8f9396;
const DARK = 0x55595d;

const WIDE = 0.089; // m, a batten
const DEEP = 0.038;

export function plyLeaf(w: number, h: number, tk: number, color = 0xc9a878): LeafShape {
  const k = new LeafKit(PLY);
  k.box(w, h, tk, color, w / 2, h / 2, 0);
  k.finish = ACROSS;
  const out = tk / 2 + DEEP / 2;
  for (const s of FACES) {
    for (const y of [0.16, h / 2, h - 0.16]) k.box(w - 0.08, WIDE, DEEP, BATTENS, w / 2, y, s * out);
  }
  // `out` goes in without a sign, so the brace is on the +Z face only.
  brace(k, 0.12, 0.22, w - 0.12, h / 2 - 0.06, out);
  k.finish = IRON;
  for (const s of FACES) pullHandle(k, w - 0.1, 0.47 * h, tk, s);
  hinges(k, w, h, tk, DARK);
  return k.leaf();
}

function brace(k: LeafKit, x0: number, y0: number, x1: number, y1: number, z: number): void {
  // With w = 0.9 and h = 2 it goes from (0.12, 0.22) to (0.78, 0.94): 0.977 long, turned by 0.83
  // rad.
  const [long, turn] = [Math.hypot(x1 - x0, y1 - y0), Math.atan2(y1 - y0, x1 - x0)];
  k.box(long, WIDE, DEEP, BATTENS, (x0 + x1) / 2, (y0 + y1) / 2, z, 0, 0, turn);
}

function pullHandle(k: LeafKit, x: number, y: number, tk: number, s: number): void {
  // The grip's back is 0.05 off the face, so it clears a batten, which is 0.038 deep, by 0.012.
  k.box(0.02, 0.16, 0.02, METAL, x, y, s * (tk / 2 + 0.06));
  for (const up of [0.07, -0.07]) k.box(0.02, 0.02, 0.05, METAL, x, y + up, s * (tk / 2 + 0.035));
}
