// wood.ts: a painted door with four raised panels on each face.

import { BRUSHED, hinges, lever } from './fittings';
import { FACES, type Finish, LeafKit, shaded } from './leaf-kit';
import type { LeafShape } from './shape';

const PAINT: Finish = { rough: 0.62, metal: 0.05, grain: 0.25 };
const METAL = 0xb8b3a6;
const DARK = 0x7f7a70;

const MARGIN = 0.11; // m from the leaf's edge to its panels
const GAP = 0.1; // m between them
const MOULDING = 0.016; // m around each

export function woodLeaf(w: number, h: number, tk: number, color = 0xe9e5dc): LeafShape {
  const k = new LeafKit(PAINT);
  k.rbox(w, h, tk, 0.006, color, w / 2, h / 2, 0);
  const wide = (w - 2 * MARGIN - GAP) / 2;
  const rows = [
    [0.13, 0.56 * h - 0.1],
    [0.56 * h, h - 0.13],
  ];
  for (const s of FACES) {
    for (const [low, high] of rows) {
      for (const left of [MARGIN, MARGIN + wide + GAP]) {
        const middle = [left + wide / 2, (low + high) / 2] as const;
        const edge = 2 * MOULDING;
        k.rbox(wide + edge, high - low + edge, 0.006, 0.0025, color, ...middle, s * (tk / 2));
        k.rbox(wide, high - low, 0.01, 0.004, shaded(color, 0.93), ...middle, s * (tk / 2 + 0.001));
      }
    }
  }
  k.finish = BRUSHED;
  lever(k, w, tk, METAL, DARK);
  hinges(k, w, h, tk, METAL);
  return k.leaf();
}
