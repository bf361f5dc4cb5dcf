// types.ts: what the launcher under a rifle's barrel can be loaded with, and how its round flies.

export const GL_TYPES = ['he', 'flash', 'custom'] as const;
export type GlType = (typeof GL_TYPES)[number];

export const GL_V = 76; // m/s
const G = 9.81; // m/s2: what the sight reckons with, on every planet

/** Rad by which the barrel must be raised to reach R m over level ground. */
export const elev = (R: number): number => 0.5 * Math.asin(Math.min(1, (G * R) / GL_V ** 2));

export const ZERO = 25; // m at which it hits what the sight's tip covers

/** The reload, as shares of its length. */
export const RL = {
  latch: [0.08, 0.1],
  open: [0.14, 0.26],
  drop: 0.29,
  up: [0.36, 0.6],
  push: [0.62, 0.71],
  close: [0.75, 0.83],
  loaded: 0.84,
} as const;

export const RELOAD = 2.6; // s
