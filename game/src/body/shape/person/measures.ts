// measures.ts: the measures of the human body mesh. All in rest coordinates: metres, +Y up,
// +Z forward, +X the body's left; where a side matters, the left one is given.

import { REGION } from '../regions';

const { SKIN, SHIRT, PANTS, HAIR, EYES, LIPS } = REGION;

/** Cross-sections from the neck down to the crotch: [y, rx, rz, centre z, region]. */
export const TORSO_R: readonly number[][] = [
  [1.575, 0.051, 0.053, -0.012, SKIN],
  [1.53, 0.054, 0.055, -0.016, SKIN],
  [1.49, 0.058, 0.056, -0.022, SKIN],
  [1.474, 0.088, 0.064, -0.025, SHIRT],
  [1.453, 0.138, 0.08, -0.021, SHIRT],
  [1.425, 0.174, 0.096, -0.01, SHIRT],
  [1.39, 0.182, 0.111, 0.002, SHIRT],
  [1.35, 0.177, 0.121, 0.01, SHIRT],
  [1.3, 0.171, 0.123, 0.014, SHIRT],
  [1.25, 0.165, 0.118, 0.012, SHIRT],
  [1.2, 0.157, 0.111, 0.008, SHIRT],
  [1.15, 0.149, 0.104, 0.004, SHIRT],
  [1.1, 0.145, 0.101, 0, SHIRT],
  [1.06, 0.15, 0.104, -0.002, SHIRT],
  [1.03, 0.158, 0.108, -0.008, PANTS],
  [0.98, 0.167, 0.116, -0.016, PANTS],
  [0.93, 0.163, 0.112, -0.012, PANTS],
  [0.898, 0.128, 0.094, -0.004, PANTS],
  [0.872, 0.06, 0.052, 0, PANTS],
];

/** Cross-sections of the head from the chin up: [y, rx, rz, centre z]. */
export const HEAD_R: readonly number[][] = [
  [1.545, 0.034, 0.03, 0.07],
  [1.556, 0.05, 0.054, 0.046],
  [1.576, 0.062, 0.075, 0.03],
  [1.6, 0.07, 0.088, 0.018],
  [1.625, 0.076, 0.096, 0.01],
  [1.655, 0.079, 0.1, 0.006],
  [1.685, 0.079, 0.1, 0.004],
  [1.715, 0.074, 0.095, 0],
  [1.74, 0.062, 0.082, -0.004],
  [1.758, 0.042, 0.058, -0.006],
  [1.768, 0.018, 0.026, -0.006],
];

/** An ellipsoid of the face, with its points around and its bands. */
export interface Feature {
  c: readonly [number, number, number];
  r: readonly [number, number, number];
  seg: number;
  stacks: number;
  region: number;
}

/** Upper lip, lower lip, and the dark seam where they meet. */
export const MOUTH: readonly Feature[] = [
  { c: [0, 1.589, 0], r: [0.0228, 0.0045, 0.003], seg: 12, stacks: 5, region: LIPS },
  { c: [0, 1.58, 0], r: [0.021, 0.0046, 0.0032], seg: 12, stacks: 5, region: LIPS },
  { c: [0, 1.585, 0], r: [0.0208, 0.0007, 0.0008], seg: 10, stacks: 3, region: EYES },
];

export const EYE: Feature = {
  c: [0.031, 1.661, 0.097],
  r: [0.0134, 0.0072, 0.006],
  seg: 12,
  stacks: 6,
  region: EYES,
};
export const BROW: Feature = {
  c: [0.033, 1.679, 0],
  r: [0.019, 0.0032, 0.002],
  seg: 12,
  stacks: 4,
  region: HAIR,
};
export const EAR: Feature = {
  c: [0.08, 1.648, 0.002],
  r: [0.011, 0.028, 0.018],
  seg: 14,
  stacks: 8,
  region: SKIN,
};

/** The nose: bridge, left and right wing, tip, and the point under the tip. */
export const NOSE = {
  points: [
    [0, 1.655, 0.098],
    [0.013, 1.622, 0.096],
    [-0.013, 1.622, 0.096],
    [0, 1.624, 0.121],
    [0, 1.618, 0.103],
  ],
  triangles: [
    [0, 3, 1],
    [0, 2, 3],
    [1, 3, 4],
    [2, 4, 3],
  ],
  inside: [0, 1.634, 0.097], // a point behind all four triangles
} as const;

/** The trouser leg from the hip down to the hem, which hangs over the shoe: [y, rx, rz, centre z off the bone]. */
export const LEG_R: readonly number[][] = [
  [0.985, 0.046, 0.05, -0.004], // narrow: a raised leg must not push its open end out of the buttock
  [0.93, 0.084, 0.088, -0.006],
  [0.86, 0.084, 0.087, -0.004],
  [0.79, 0.079, 0.083, -0.002],
  [0.73, 0.074, 0.078, 0],
  [0.67, 0.069, 0.073, 0],
  [0.61, 0.065, 0.069, 0],
  [0.555, 0.061, 0.066, 0],
  [0.5, 0.059, 0.064, 0.003],
  [0.45, 0.058, 0.064, -0.002],
  [0.4, 0.058, 0.065, -0.006],
  [0.34, 0.057, 0.064, -0.007],
  [0.28, 0.055, 0.062, -0.006],
  [0.22, 0.054, 0.061, -0.006],
  [0.16, 0.054, 0.062, -0.006],
  [0.115, 0.056, 0.065, -0.006],
  [0.078, 0.058, 0.069, -0.006],
];

/** The shoe from heel to toe: [z, centre height, half width, upper radius, lower radius, outward, exponent]. */
export const SHOE_R: readonly (readonly [number, number, number, number, number, number, number])[] = [
  [-0.097, 0.04, 0.024, 0.026, 0.026, 0, 2.4],
  [-0.09, 0.046, 0.036, 0.036, 0.038, 0, 2.8],
  [-0.072, 0.052, 0.043, 0.045, 0.046, 0, 3],
  [-0.04, 0.057, 0.045, 0.052, 0.051, 0.001, 3],
  [0, 0.06, 0.045, 0.056, 0.054, 0.002, 3],
  [0.04, 0.055, 0.047, 0.048, 0.049, 0.004, 3],
  [0.08, 0.046, 0.05, 0.036, 0.04, 0.006, 3.2],
  [0.12, 0.039, 0.05, 0.028, 0.033, 0.007, 3.2],
  [0.155, 0.035, 0.047, 0.024, 0.029, 0.007, 3],
  [0.183, 0.034, 0.041, 0.021, 0.026, 0.006, 2.8],
  [0.203, 0.035, 0.031, 0.017, 0.021, 0.005, 2.5],
  [0.215, 0.037, 0.018, 0.011, 0.013, 0.004, 2.2],
];

/** The arm from the shoulder down to the wrist: [y, rx, rz, 1 under the sleeve]. */
export const ARM_R: readonly number[][] = [
  [1.462, 0.024, 0.026, 1], // narrow at the top, or the arm's end sticks out of the shoulder
  [1.43, 0.05, 0.05, 1],
  [1.38, 0.055, 0.052, 1],
  [1.33, 0.053, 0.051, 1],
  [1.2925, 0.0535, 0.0515, 1], // the sleeve's hem stands off the arm
  [1.2905, 0.046, 0.044, 0],
  [1.268, 0.045, 0.043, 0],
  [1.22, 0.042, 0.041, 0],
  [1.17, 0.039, 0.039, 0],
  [1.135, 0.037, 0.038, 0],
  [1.09, 0.039, 0.037, 0],
  [1.04, 0.037, 0.034, 0],
  [0.99, 0.033, 0.03, 0],
  [0.94, 0.028, 0.027, 0],
  [0.9, 0.021, 0.028, 0],
];

/** The palm from the wrist to the knuckles: [y, thickness (x), width (z), toward the palm, toward the thumb]. */
export const PALM_R: readonly (readonly [number, number, number, number, number])[] = [
  [0.886, 0.0185, 0.027, 0, 0],
  [0.87, 0.0172, 0.033, 0.0006, 0.001],
  [0.852, 0.0168, 0.0395, 0.0014, 0.0016],
  [0.83, 0.0163, 0.0416, 0.0016, 0.0018],
  [0.812, 0.0148, 0.039, 0.001, 0.002],
  [0.802, 0.0125, 0.033, 0.0012, 0.002],
];

/** Index, middle, ring and little finger. */
export const FINGERS = [
  { z: 0.0275, knuckle: 0.7995, length: 0.071, r: 0.0086 },
  { z: 0.0095, knuckle: 0.7975, length: 0.079, r: 0.009 },
  { z: -0.0085, knuckle: 0.7985, length: 0.074, r: 0.0084 },
  { z: -0.0245, knuckle: 0.803, length: 0.058, r: 0.0073 },
] as const;
