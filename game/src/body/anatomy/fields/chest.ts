// chest.ts: the borders that the organs of the trunk share: the dome of the diaphragm, the inner wall of the chest and
// the bones of its cage. Rest pose, m.

import { clamp, flat, smoothstep } from '../../../core/maths';
import type { RestPoint } from '../../shape/body-def';
import { RIB_SEG, RIB_TABLE } from '../centrelines';
import type { StructSource } from '../structures';
import { cap, ell2 } from './distances';

/**
 * Height of the diaphragm's dome: high and flat on top, steep near the wall of the chest. The right half rises over the
 * liver, the left one less; between them lies the tendon on which the heart rests.
 */
export function diaphragm(x: number, z: number): number {
  const top =
    1.268 + 0.032 * Math.exp(-((x + 0.06) ** 2) / 0.0018) + 0.018 * Math.exp(-((x - 0.066) ** 2) / 0.0018);
  const rim = 1.255 - 0.055 * smoothstep(0.02, -0.09, z);
  const out = Math.min(1.15, flat(x / 0.134, (z + 0.002) / 0.092));
  return top - (top - rim) * out ** 6;
}

/** The lower edge of its skirt: along the costal arch in front, above the kidneys at the back. */
export function skirtLow(x: number, z: number): number {
  const front = 1.195 + 0.053 * Math.exp((-x * x) / 0.001);
  return front + (1.172 - front) * smoothstep(0, -0.06, z);
}

const RIB_R = 0.0055;
const CHORD = 0.146 * (1 - Math.cos((Math.PI * 0.76) / RIB_SEG / 2)); // by which a straight piece cuts into the ellipse
const PLEURA = 0.003;
const RIB_IN = RIB_R + CHORD + PLEURA; // from the ribs' ellipses to the wall's inner side

const DOME = 0.032; // height of the pleura above the first rib

/** The inner wall of the chest, measured level. Below the last rib it goes straight down. */
export function cavity(x: number, y: number, z: number): number {
  const u = Math.abs(x);
  let h0 = 0;
  let rx0 = 0;
  let rz0 = 0;
  for (let n = 0; n < RIB_TABLE.length; n++) {
    const { y0, rx, rz, drop, end } = RIB_TABLE[n];
    const angle = Math.atan2(u / rx, -z / rz); // 0 at the spine
    if (end < 0.6 && angle > Math.PI * (end + 0.08)) continue; // before the free end of a floating rib
    const h = y0 - drop * (1 - Math.cos(clamp(angle, 0.1 * Math.PI, end * Math.PI))) * 0.5;
    if (y >= h) {
      if (n === 0) {
        const s = clamp((y - h) / DOME, 0, 1);
        const k = Math.sqrt(Math.max(0, 1 - s * s));
        return k < 0.05 ? 0.02 : ell2(u, z, rx * k, rz * k) + RIB_IN;
      }
      const t = (h0 - y) / Math.max(1e-6, h0 - h);
      return ell2(u, z, rx0 + (rx - rx0) * t, rz0 + (rz - rz0) * t) + RIB_IN;
    }
    h0 = h;
    rx0 = rx;
    rz0 = rz;
  }
  return ell2(u, z, rx0, rz0) + RIB_IN;
}

interface CageBone {
  a: RestPoint;
  b: RestPoint;
  r: number;
  front: boolean; // cartilage, breastbone or collarbone
  lo: RestPoint; // a box that nothing nearer than REACH lies outside of
  hi: RestPoint;
}

const REACH = 0.02;

let cage: CageBone[] = [];

/** The bones from which lungs, liver and spleen then keep clear. */
export function setBones(structs: readonly StructSource[]): void {
  cage = structs.flatMap(({ id, a, b, r: radius, shape }) => {
    if (!b || !/^(rib|costal|sternum|clavicle)/.test(id)) return [];
    const r = shape === 'flat' ? 1.4 * radius : radius;
    const corner = (pick: typeof Math.min, margin: number): RestPoint => [
      pick(a[0], b[0]) + margin,
      pick(a[1], b[1]) + margin,
      pick(a[2], b[2]) + margin,
    ];
    return {
      a,
      b,
      r,
      front: !id.startsWith('rib'),
      lo: corner(Math.min, -r - REACH),
      hi: corner(Math.max, r + REACH),
    };
  });
}

/** Distance to the nearest of them, REACH at most. `front`: ribs don't count. */
export function boneDist(x: number, y: number, z: number, front = false): number {
  let d = REACH;
  for (const bone of cage) {
    const { lo, hi } = bone;
    if (front && !bone.front) continue;
    if (x < lo[0] || x > hi[0] || y < lo[1] || y > hi[1] || z < lo[2] || z > hi[2]) continue;
    d = Math.min(d, cap(x, y, z, bone.a, bone.b, bone.r));
  }
  return d;
}
