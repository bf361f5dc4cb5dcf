// cornering.ts: how fast somebody may run before a bend. Who took a doorway at full speed would be carried past it,
// turn about and miss it again.

import type { Vector3 } from 'three';
import { flat } from '../../core/maths';
import type { Human } from '../human/human';

const GRIP = 4; // m/s2, sideways and in braking: legs manage 6 in all
const CUTS = 0.2; // m that a runner passes a corner inside or outside of it
const LOOKS = 3; // m along the way: as far as braking from a sprint takes
const SLOWEST = 1.3; // m/s
const RUNS = 2.3; // m/s: below this wish the body brakes only as a walker does
const SHARPEST = -0.9; // cosine of a turn that counts as turning about

/** m/s at which the person still gets round what comes next on its way to `next`. */
export function cornerSpeed(h: Human, pos: Vector3, next: Vector3): number {
  const { vel } = h.loco;
  const least = flat(vel.x, vel.z) > RUNS ? RUNS : SLOWEST;
  return Math.max(least, Math.sqrt(Math.min(reaches(h, pos, next), takesCorners(h, pos))));
}

/**
 * (m/s)2. The circle on which a body turns from where it runs to a point r m away, t rad aside, has the radius
 * r / (2 sin t).
 */
function reaches({ loco }: Human, pos: Vector3, next: Vector3): number {
  const { vel } = loco;
  const dx = next.x - pos.x;
  const dz = next.z - pos.z;
  const r = flat(dx, dz);
  const speed = flat(vel.x, vel.z);
  if (r < 0.01 || speed < SLOWEST) return Number.POSITIVE_INFINITY;
  const ahead = vel.x * dx + vel.z * dz;
  const aside = ahead > 0 ? Math.abs(vel.x * dz - vel.z * dx) / (r * speed) : 1;
  return (GRIP * r) / (2 * Math.max(aside, 1e-3));
}

/**
 * (m/s)2. An arc that passes CUTS m inside a corner of t rad has the radius CUTS / (1 / cos(t / 2) - 1). Several small
 * corners in a row count as one, so each is measured against the leg on which the person is.
 */
function takesCorners({ _nav: plan }: Human, pos: Vector3): number {
  let least = Number.POSITIVE_INFINITY;
  if (!plan?.pts) return least;
  const { pts } = plan;
  let o = 2 * plan.i;
  let along = flat(pts[o] - pos.x, pts[o + 1] - pos.z); // m to the corner
  if (along < 0.01) return least;
  const ux = (pts[o] - pos.x) / along;
  const uz = (pts[o + 1] - pos.z) / along;
  for (; o + 3 < pts.length && along < LOOKS; o += 2) {
    const dx = pts[o + 2] - pts[o];
    const dz = pts[o + 3] - pts[o + 1];
    const leg = flat(dx, dz);
    if (leg > 0.01) {
      const cos = Math.max(SHARPEST, Math.min(0.999, (ux * dx + uz * dz) / leg));
      const radius = CUTS / (1 / Math.sqrt((1 + cos) / 2) - 1);
      least = Math.min(least, GRIP * (radius + 2 * along));
    }
    along += leg;
  }
  return least;
}
