// profile.ts: the measures of a great white, 4.3 m long. Its frame: +Z to the snout, +Y up, the origin in its middle. A
// station t runs from 0 at the end of the tail stock to 1 at the snout; an angle round the body begins on the +X side, and
// the back is at pi / 2.

import { Vector3 } from 'three';
import { FRACTION, smooth } from '../core/maths';

export const LEN = 4.3; // m

/** Half the width and half the height of the body somewhere, and how high its middle is, m. */
export interface Section {
  w: number;
  h: number;
  y: number;
}

type Row = readonly [t: number, w: number, h: number, y: number];

const PROF: readonly Row[] = [
  [0, 0.045, 0.07, 0.03],
  [0.06, 0.065, 0.1, 0.025],
  [0.15, 0.13, 0.2, 0.02],
  [0.3, 0.26, 0.36, 0.01],
  [0.45, 0.355, 0.45, 0],
  [0.6, 0.39, 0.47, 0],
  [0.72, 0.36, 0.43, 0.01],
  [0.82, 0.29, 0.35, 0.03],
  [0.9, 0.2, 0.25, 0.05],
  [0.95, 0.13, 0.165, 0.06],
  [0.985, 0.06, 0.08, 0.065],
  [1, 0.012, 0.018, 0.06],
];

const section: Section = { w: FRACTION, h: FRACTION, y: FRACTION };

/** In one record that the next call overwrites. */
export function prof(t: number): Readonly<Section> {
  let i = 1;
  while (i < PROF.length - 1 && PROF[i][0] < t) i++;
  const a = PROF[i - 1];
  const b = PROF[i];
  const k = smooth((t - a[0]) / (b[0] - a[0]));
  section.w = a[1] + (b[1] - a[1]) * k;
  section.h = a[2] + (b[2] - a[2]) * k;
  section.y = a[3] + (b[3] - a[3]) * k;
  return section;
}

export const zOf = (t: number): number => (t - 0.5) * LEN;

const NSE = 2.4; // exponent of the cross-section: 2 is an ellipse, more is squarer
const FLAT_BELLY = 0.84; // x
const RIDGE = 0.05; // x half the height, along the back

/** The skin at station t and angle a. */
export function surf(t: number, a: number): Vector3 {
  const { w, h, y } = prof(t);
  const s = Math.sin(a);
  const up = s >= 0 ? h * (bulge(s) + RIDGE * s ** 12) : FLAT_BELLY * h * bulge(s);
  return new Vector3(w * bulge(Math.cos(a)), y + up, zOf(t));
}

const bulge = (v: number): number => Math.sign(v) * Math.abs(v) ** (2 / NSE);

// The mouth: the lower jaw is a part of the belly that turns about the line between its corners.

export const JAW_T = 0.8; // station of the corners
export const JAW_END = 0.95; // and of the chin
const PHI0 = 1; // rad, half the jaw's angle at the corners

/** Half of it at station t; it narrows to a round chin. */
export function phiAt(t: number): number {
  if (t <= JAW_T) return PHI0;
  if (t >= JAW_END) return 0;
  return PHI0 * Math.sqrt(1 - ((t - JAW_T) / (JAW_END - JAW_T)) ** 2.5);
}

export const HINGE = surf(JAW_T, -Math.PI / 2 + PHI0);

/** Where it holds what it has bitten. */
export const MOUTH = new Vector3(0, -0.14, LEN / 2 - 0.45);
