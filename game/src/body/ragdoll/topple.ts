// topple.ts: how somebody who stands begins to fall. Muscles never let go at the same moment: a leg that still pushes for a
// tenth of a second, with 700 N beside the centre of mass, turns a body of 12 kg m2 by half a radian a second. Without
// that everybody sinks straight down.

import { flat } from '../../core/maths';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import { P } from '../skeleton/particles';
import type { Ragdoll } from './ragdoll';

const ASIDE = 1.4; // rad/s about the feet, for a whole `sooner`
const BACK = -0.7; // rad/s
const AHEAD = 1; // more than back: people stand with their weight before the ankles
const LEAST = 0.9; // rad/s: with less, one in ten sank onto the knees and stayed there, folded over; of 160 now one does
const SLACKER = 1.8; // x: small steps leave joints so loose that, of 40, eight stayed on their knees; with this none does
const UPRIGHT = 0.7; // m from the ground to the hips of who stands

/** `sooner`: by how much the right leg gives way before the left, -0.5..0.5. */
export function topple({ x, px, TV, wet, _air, _h }: Ragdoll, sooner: number): void {
  const ground = Math.min(x[P.HEEL_L * 3 + 1], x[P.HEEL_R * 3 + 1]);
  if (_air > 0 || wet > 0 || x[P.PELVIS * 3 + 1] - ground < UPRIGHT) return;
  const rx = x[P.HIP_R * 3] - x[P.HIP_L * 3];
  const rz = x[P.HIP_R * 3 + 2] - x[P.HIP_L * 3 + 2];
  const width = flat(rx, rz);
  if (width < 0.05) return; // lies on the side
  let aside = ASIDE * sooner;
  let ahead = uniform(BACK, AHEAD);
  const faster = Math.max(1, LEAST / (Math.hypot(aside, ahead) || 1)) * (S.body.ragdollV2 ? SLACKER : 1);
  aside *= (faster * _h) / width;
  ahead *= (faster * _h) / width;
  for (let o = 0; o < x.length; o += 3) {
    const up = x[o + 1] - ground;
    const dx = up * (aside * rx + ahead * rz);
    const dz = up * (aside * rz - ahead * rx);
    px[o] -= dx;
    px[o + 2] -= dz;
    TV[o] += dx / _h; // what is left of the muscles doesn't brake it
    TV[o + 2] += dz / _h;
  }
}
