// glass-door.ts: glass in a narrow frame of aluminium, with a bar to push.

import { LOCK_Y } from '../kinds';
import { BRUSHED, hinges } from './fittings';
import { FACES, type Finish, LeafKit } from './leaf-kit';
import { aroundGlass } from './opening';
import type { GlassRect, LeafShape } from './shape';

const ALUMINIUM: Finish = { rough: 0.4, metal: 0.45 };
const RUBBER: Finish = { rough: 0.85, metal: 0 };
const METAL = 0xc4c8cb;
const DARK = 0x2a2d30;

export function glassLeaf(w: number, h: number, tk: number, gr: GlassRect, color = 0x3d4246): LeafShape {
  const k = new LeafKit(ALUMINIUM);
  aroundGlass(k, w, h, tk, gr, color);
  k.finish = RUBBER;
  // Measured from the leaf's middle, not from its face: the beads take up 0.003 to 0.015 on either
  // side, which leaves a slot of 0.006 between them.
  for (const s of FACES) bead(k, gr, 0.009 * s);
  k.finish = BRUSHED;
  for (const s of FACES) pushBar(k, w - 0.04, tk, s);
  k.rod(0.012, 0.008, DARK, w - 0.04, LOCK_Y - 0.45, tk / 2 + 0.004, 10);
  hinges(k, w, h, tk, METAL);
  return k.leaf([gr]);
}

/** What the glass is bedded in. */
function bead(k: LeafKit, [x0, y0, x1, y1]: GlassRect, z: number): void {
  const [thick, half] = [0.012, 0.006];
  // Moved inwards by half a bead, so the outer edges lie on the rectangle's and the beads cover
  // 0.012 of the opening all round.
  for (const y of [y0 + half, y1 - half]) k.box(x1 - x0, thick, thick, DARK, (x0 + x1) / 2, y, z);
  for (const x of [x0 + half, x1 - half]) k.box(thick, y1 - y0, thick, DARK, x, (y0 + y1) / 2, z);
}

function pushBar(k: LeafKit, x: number, tk: number, s: number): void {
  // It stands upright, from 0.325 below LOCK_Y to 0.425 above, so each post is 0.075 from an end.
  k.cyl(0.014, 0.75, METAL, x, LOCK_Y + 0.05, s * (tk / 2 + 0.05), 0, 0, 0, 12);
  for (const up of [-0.25, 0.35]) k.rod(0.009, 0.05, METAL, x, LOCK_Y + up, s * (tk / 2 + 0.025), 8);
}
