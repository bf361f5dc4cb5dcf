// classroom.ts: a school's door: a window to look through, a panel below it, a plate where shoes push.

import { BRUSHED, hinges, lever } from './fittings';
import { FACES, type Finish, LeafKit, shaded } from './leaf-kit';
import { aroundGlass } from './opening';
import type { GlassRect, LeafShape } from './shape';

const PAINT: Finish = { rough: 0.55, metal: 0.05, grain: 0.2 };
const METAL = 0xb9bcbe;
const DARK = 0x6d7073;
const SIGN = 0xf6f3ea;

/**
 * LeafKit notes its current finish with each part that is added, so the painted parts must come
 * before the switch to BRUSHED and the metal ones after it.
 */
export function classLeaf(w: number, h: number, tk: number, gr: GlassRect, color = 0xe8e0cc): LeafShape {
  const k = new LeafKit(PAINT);
  const top = gr[3];
  aroundGlass(k, w, h, tk, gr, color);
  for (const s of FACES) {
    windowFrame(k, gr, s * (tk / 2 + 0.006), shaded(color, 0.86));
    lowerPanel(k, [0.14, 0.3, w - 0.14, gr[1] - 0.16], tk, s, color);
    // The sign sits 0.13 above the glass unless that is too near the leaf's top: with h = 2 and
    // glass up to 1.8 it would be at 1.93, so 1.9 is taken.
    k.box(0.22, 0.07, 0.006, SIGN, w / 2, Math.min(h - 0.1, top + 0.13), s * (tk / 2 + 0.003));
  }
  k.finish = BRUSHED;
  for (const s of FACES) k.box(w - 0.02, 0.2, 0.003, METAL, w / 2, 0.11, s * (tk / 2 + 0.0015));
  lever(k, w, tk, METAL, DARK);
  hinges(k, w, h, tk, METAL);
  return k.leaf([gr]);
}

function windowFrame(
  k: LeafKit,
  [x0, y0, x1, y1]: GlassRect,
  z: number,
  trim: ReturnType<typeof shaded>,
): void {
  const [wide, deep, over] = [0.04, 0.012, 0.01];
  // A bar is centred 0.01 outside the glass edge and is 0.04 wide, so it hides 0.01 of the glass
  // and 0.03 of the leaf.
  for (const y of [y0 - over, y1 + over]) k.box(x1 - x0 + 2 * wide, wide, deep, trim, (x0 + x1) / 2, y, z);
  for (const x of [x0 - over, x1 + over]) k.box(wide, y1 - y0, deep, trim, x, (y0 + y1) / 2, z);
}

function lowerPanel(k: LeafKit, [x0, y0, x1, y1]: GlassRect, tk: number, s: number, color: number): void {
  const [x, y, strip] = [(x0 + x1) / 2, (y0 + y1) / 2, 0.02];
  // The panel's back is sunk 0.002 into the leaf and its front stands 0.006 out. The strips reach
  // 0.01, so they rise 0.004 above it.
  k.rbox(x1 - x0, y1 - y0, 0.008, 0.003, shaded(color, 0.95), x, y, s * (tk / 2 + 0.002));
  const trim = shaded(color, 0.86);
  const z = s * (tk / 2 + 0.005);
  for (const v of [y0 + strip / 2, y1 - strip / 2]) k.box(x1 - x0, strip, 0.01, trim, x, v, z);
  for (const u of [x0 + strip / 2, x1 - strip / 2]) k.box(strip, y1 - y0, 0.01, trim, u, y, z);
}
