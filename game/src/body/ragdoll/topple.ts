// topple.ts: how somebody who stands begins to fall. Muscles never let go at the same moment: a leg that still pushes for a
// tenth of a second, with 700 N beside the centre of mass, turns a body of 12 kg m2 by half a radian a second. Without
// that everybody sinks straight down.

import { flat } from '../../core/maths';
import { uniform } from '../../core/random';
import type { Particle } from '../shape/body-def';
import { P } from '../skeleton/particles';
import type { Ragdoll } from './ragdoll';

const ASIDE = 1.4; // rad/s about the feet, for a whole `sooner`
const BACK = -0.7; // rad/s
const AHEAD = 1; // more than back: people stand with their weight before the ankles
const LEAST = 0.9; // rad/s: with less, one in ten sank onto the knees and stayed there, folded over; of 160 now one does
const UPRIGHT = 0.7; // m from the ground to the hips of who stands

/** `sooner`: by how much the right leg gives way before the left, -0.5..0.5. */
export function topple({ x, px, wet, _air, _h }: Ragdoll, sooner: number): void {
  const ground = Math.min(x[P.HEEL_L * 3 + 1], x[P.HEEL_R * 3 + 1]);
  if (_air > 0 || wet > 0 || x[P.PELVIS * 3 + 1] - ground < UPRIGHT) return;
  const rx = x[P.HIP_R * 3] - x[P.HIP_L * 3];
  const rz = x[P.HIP_R * 3 + 2] - x[P.HIP_L * 3 + 2];
  const width = flat(rx, rz);
  if (width < 0.05) return; // lies on the side
  let aside = ASIDE * sooner;
  let ahead = uniform(BACK, AHEAD);
  const faster = Math.max(1, LEAST / (Math.hypot(aside, ahead) || 1));
  aside *= (faster * _h) / width;
  ahead *= (faster * _h) / width;
  for (let o = 0; o < x.length; o += 3) {
    const up = x[o + 1] - ground;
    px[o] -= up * (aside * rx + ahead * rz);
    px[o + 2] -= up * (aside * rz - ahead * rx);
  }
}

const SLUMPS = 4; // m/s2 at the neck: with 2.5, one in six stayed bent over its thighs
const SITS = 0.1; // m from the hips up to the neck of a trunk that still has to come down
const DOWN = 0.7; // m from the lower heel up to the hips of who has given way
const TRUNK: readonly Particle[] = [P.SPINE, P.CHEST, P.NECK, P.SHO_L, P.SHO_R, P.HEAD, P.FACE];

/**
 * Who fell onto the buttocks or knees doesn't stay there: without muscles nobody balances a trunk. It sinks to the side to
 * which it leans, unless something holds it. The solver alone would let it rest on its joint limits and on a stiff arm.
 */
export function slumpOver(rag: Ragdoll, dt: number): void {
  const { x, px, held, sleeping, wet, _air, _h } = rag;
  if (sleeping || held || wet > 0 || _air > 0) return;
  const hips = 3 * P.PELVIS;
  const neck = 3 * P.NECK;
  const high = x[neck + 1] - x[hips + 1];
  const ground = Math.min(x[P.HEEL_L * 3 + 1], x[P.HEEL_R * 3 + 1]);
  if (high < SITS || x[hips + 1] - ground > DOWN || isPropped(rag)) return;
  const rx = x[P.HIP_R * 3] - x[P.HIP_L * 3];
  const rz = x[P.HIP_R * 3 + 2] - x[P.HIP_L * 3 + 2];
  const width = flat(rx, rz);
  if (width < 0.05) return;
  const right = (x[neck] - x[hips]) * rx + (x[neck + 2] - x[hips + 2]) * rz > 0 ? 1 : -1;
  const push = (right * SLUMPS * dt * _h) / (width * high);
  for (const i of TRUNK) {
    const up = x[3 * i + 1] - x[hips + 1];
    px[3 * i] -= push * up * rx;
    px[3 * i + 2] -= push * up * rz;
  }
}

function isPropped({ contact, touchP }: Ragdoll): boolean {
  for (const i of TRUNK) if (contact[i] || touchP[i]) return true;
  return false;
}
