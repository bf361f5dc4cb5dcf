// feet.ts: upright triangles, of which the plan shows no more than a line.

import { clamp } from '../../../../core/maths';
import type { Rect } from '../../../course';
import { normalOf } from './normal';

const STEEP = 0.05; // of its normal, upwards: 3 degrees from upright

/** An upright triangle as seen by somebody who stands before it: s is the way along its foot, m. */
export interface Foot {
  x: number; // where it starts in plan
  z: number;
  dx: number; // its direction
  dz: number;
  length: number;
  from: number; // heights at both ends
  to: number;
  bend: number; // s of the third corner
  tip: number; // and its height
}

/** The stretch of height that the triangle fills at a point of its foot, m. */
export type VisitFoot = (foot: Foot, s: number, lo: number, hi: number) => void;

/** Follows each foot within the area, with a point at least every `step` m. Neighbouring stretches overlap. */
export function eachFoot(triangles: Float32Array, area: Rect, step: number, visit: VisitFoot): void {
  for (let o = 0; o < triangles.length; o += 9) {
    const { y, length } = normalOf(triangles, o);
    if (length <= 1e-12 || Math.abs(y) >= STEEP * length) continue;
    const foot = footOf(triangles, o);
    const [first, last] = within(foot, area);
    if (!(first <= last)) continue;
    const steps = Math.max(1, Math.ceil((last - first) / step));
    const apart = (last - first) / steps;
    for (let i = 0; i <= steps; i++) {
      const s = first + i * apart;
      const [lo, hi] = heights(foot, s - apart, s + apart);
      visit(foot, s, lo, hi);
    }
  }
}

/** Runs along the side that is longest in plan. */
function footOf(t: Float32Array, o: number): Foot {
  const sides = [0, 3, 6].map((k) => [o + k, o + ((k + 3) % 9), o + ((k + 6) % 9)]);
  const inPlan = ([a, b]: readonly number[]) => Math.hypot(t[b] - t[a], t[b + 2] - t[a + 2]);
  const [a, b, c] = sides.reduce((best, side) => (inPlan(side) > inPlan(best) ? side : best));
  const [x, from, z] = t.subarray(a, a + 3);
  const length = inPlan([a, b]);
  const [dx, dz] = [(t[b] - x) / length, (t[b + 2] - z) / length];
  const bend = clamp((t[c] - x) * dx + (t[c + 2] - z) * dz, 0, length);
  return { x, z, dx, dz, length, from, to: t[b + 1], bend, tip: t[c + 1] };
}

/** From where to where a foot runs in the area. */
function within({ x, z, dx, dz, length }: Foot, { x0, x1, z0, z1 }: Rect): [first: number, last: number] {
  const [ax, bx] = between(x, dx, x0, x1);
  const [az, bz] = between(z, dz, z0, z1);
  return [Math.max(0, ax, az), Math.min(length, bx, bz)];
}

function between(from: number, slope: number, lo: number, hi: number): [first: number, last: number] {
  if (slope === 0) return from >= lo && from <= hi ? [-Infinity, Infinity] : [Infinity, -Infinity];
  const [a, b] = [(lo - from) / slope, (hi - from) / slope];
  return a < b ? [a, b] : [b, a];
}

/** Lowest and highest of the triangle from a to b. */
function heights({ length, from, to, bend, tip }: Foot, a: number, b: number): [lo: number, hi: number] {
  let [lo, hi] = a <= bend && bend <= b ? [tip, tip] : [Infinity, -Infinity];
  for (const s of [Math.max(0, a), Math.min(length, b)]) {
    const straight = from + ((to - from) * s) / length;
    const bent =
      s < bend
        ? from + ((tip - from) * s) / bend
        : tip + ((to - tip) * (s - bend)) / Math.max(1e-9, length - bend);
    lo = Math.min(lo, straight, bent);
    hi = Math.max(hi, straight, bent);
  }
  return [lo, hi];
}
