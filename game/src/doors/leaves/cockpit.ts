// cockpit.ts: an airliner's armoured door, with a louvre that lets the air through when the cabin loses pressure.

import { LOCK_Y } from '../kinds';
import { BRUSHED } from './fittings';
import { FACES, type Finish, LeafKit, shaded } from './leaf-kit';
import type { LeafShape } from './shape';

const PAINTED: Finish = { rough: 0.42, metal: 0.35 };
const STEEL = 0x9a9fa3;
const BLACK = 0x1d1f21;

export function cockpitLeaf(w: number, h: number, tk: number, color = 0xd5d8d6): LeafShape {
  const k = new LeafKit(PAINTED);
  k.rbox(w, h, tk, 0.006, color, w / 2, h / 2, 0);
  for (const s of FACES) {
    frame(k, w, h, s * (tk / 2 + 0.002), shaded(color, 1.06));
    louvre(k, w, tk, s, shaded(color, 0.62));
  }
  k.finish = BRUSHED;
  for (const s of FACES) {
    // Distance from the face to a part's centre, mirrored by s: with tk = 0.045, z(0.024) is
    // 0.0465 on one face and -0.0465 on the other.
    const z = (out: number) => s * (tk / 2 + out);
    k.rod(0.014, 0.008, BLACK, w / 2, 1.52, z(0.004), 12); // to see who knocks
    k.rod(0.032, 0.012, STEEL, w - 0.1, LOCK_Y, z(0.006), 16);
    // Half its depth of 0.022 on top of 0.024 puts its front 0.035 out, little more than the 0.03
    // that leaf.test.ts asks of a handle.
    k.rbox(0.13, 0.024, 0.022, 0.008, STEEL, w - 0.15, LOCK_Y, z(0.024));
  }
  for (const y of [0.25, h / 2, h - 0.25]) k.cyl(0.016, 0.14, STEEL, -0.008, y, tk / 2 + 0.004, 0, 0, 0, 10);
  k.box(0.016, 0.05, 0.03, STEEL, w + 0.006, LOCK_Y, 0);
  return k.leaf();
}

function frame(k: LeafKit, w: number, h: number, z: number, light: ReturnType<typeof shaded>): void {
  for (const y of [0.5, h - 0.045]) k.box(w - 0.06, 0.025, 0.004, light, w / 2, y, z);
  // The uprights run from 0.505 to h - 0.025, so they meet the lower bar at 0.5 and end just above
  // the upper one.
  for (const x of [0.045, w - 0.045]) k.box(0.025, h - 0.53, 0.004, light, x, (h + 0.48) / 2, z);
}

function louvre(k: LeafKit, w: number, tk: number, s: number, dark: ReturnType<typeof shaded>): void {
  k.box(w - 0.16, 0.32, 0.003, dark, w / 2, 0.27, s * (tk / 2 + 0.0015));
  // The slats' centres go from 0.14 to 0.392, inside the dark plate, which spans 0.11 to 0.43.
  for (let i = 0; i < 7; i++) {
    k.box(w - 0.2, 0.014, 0.006, BLACK, w / 2, 0.14 + 0.042 * i, s * (tk / 2 + 0.004));
  }
}
