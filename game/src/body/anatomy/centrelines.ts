// centrelines.ts: the courses of organs and ribs that tracing and the x-ray meshes share. Rest pose, m.

import type { RestPoint } from '../shape/body-def';

/** Oesophagus: from the pharynx behind the trachea, through the diaphragm, left and forward to the stomach. */
export const ESO_PTS: readonly RestPoint[] = [
  [0, 1.535, 0.014],
  [0, 1.445, -0.008],
  [0.008, 1.285, -0.024],
  [0.026, 1.228, -0.012],
  [0.046, 1.21, 0.008],
];

/** Stomach: cardia, fundus, body, antrum, pylorus; with its radius at each point. */
export const STOMACH_N: readonly RestPoint[] = [
  [0.046, 1.21, 0.008],
  [0.072, 1.234, 0.006],
  [0.078, 1.188, 0.024],
  [0.054, 1.15, 0.042],
  [0.022, 1.14, 0.052],
  [0.002, 1.134, 0.058],
  [-0.01, 1.126, 0.06],
];
export const STOMACH_R: readonly number[] = [0.014, 0.029, 0.036, 0.04, 0.033, 0.022, 0.012];

/** Large bowel: up the right side, across under liver and stomach, down the left, to the rectum; radius a segment. */
export const COLON_PTS: readonly RestPoint[] = [
  [-0.056, 0.995, 0.032],
  [-0.078, 1.045, 0.04],
  [-0.084, 1.082, 0.046],
  [-0.038, 1.074, 0.067],
  [0.035, 1.084, 0.064],
  [0.098, 1.104, 0.03],
  [0.08, 1.04, 0.028],
  [0.044, 0.972, 0.046],
  [0.03, 0.96, -0.01],
  [0.004, 0.935, -0.036],
];
export const COLON_R: readonly number[] = [0.021, 0.021, 0.021, 0.021, 0.02, 0.019, 0.018, 0.016, 0.016];

/** A pair of ribs on the ellipse of the chest. */
export interface Rib {
  y0: number; // height at the spine
  rx: number; // half width and half depth of the chest
  rz: number;
  drop: number; // from the back to the front
  end: number; // where it ends, in half turns from the spine: 1 would be the front midline
}

const rib = (y0: number, rx: number, rz: number, drop: number, end: number): Rib => ({
  y0,
  rx,
  rz,
  drop,
  end,
});

/** Ribs 1 to 12. */
export const RIB_TABLE: readonly Rib[] = [
  rib(1.452, 0.058, 0.055, 0.035, 0.86),
  rib(1.425, 0.09, 0.075, 0.055, 0.88),
  rib(1.398, 0.112, 0.088, 0.07, 0.88),
  rib(1.37, 0.126, 0.096, 0.08, 0.88),
  rib(1.342, 0.136, 0.101, 0.09, 0.87),
  rib(1.314, 0.142, 0.104, 0.098, 0.86),
  rib(1.286, 0.146, 0.105, 0.104, 0.84),
  rib(1.258, 0.148, 0.104, 0.1, 0.78),
  rib(1.23, 0.148, 0.102, 0.09, 0.72),
  rib(1.202, 0.146, 0.098, 0.075, 0.66),
  rib(1.176, 0.14, 0.092, 0.04, 0.48),
  rib(1.15, 0.126, 0.084, 0.02, 0.36),
];

/** Straight pieces a rib: with fewer, their chords would leave the inner wall of the chest loose. */
export const RIB_SEG = 6;

const RIB_START = 0.1; // half turns: beside the spine

/** The RIB_SEG + 1 points of a rib. Side: 1 left, -1 right. */
export function ribPoints({ y0, rx, rz, drop, end }: Rib, side: 1 | -1): RestPoint[] {
  return Array.from({ length: RIB_SEG + 1 }, (_, q) => {
    const angle = Math.PI * (RIB_START + ((end - RIB_START) * q) / RIB_SEG);
    const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
    return [side * rx * sin, y0 - (drop * (1 - cos)) / 2, -rz * cos];
  });
}

/** Depth of the front of the breastbone at a height: it slopes forward on the way down. */
export const sternumZ = (y: number): number => 0.092 + (1.452 - y) * 0.09;
