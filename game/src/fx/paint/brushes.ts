// brushes.ts: what can be painted on surfaces. The shaders use the same numbers.

/** Kinds of marks; what their amounts and parameters mean stands at `BloodSurface.paint`. */
export const BR = {
  DROP: 1,
  MIST: 2,
  SMEAR: 3,
  STAMP: 4,
  POOL: 5,
  RUN: 6,
  SOOT: 7,
  HOLE: 8, // of a bullet or a fragment
  POWDER: 9, // of an extinguisher
  ERASE: 10, // the mop's
} as const;

/** The prints in the stamp picture, from left to right. */
export const STAMP = { HAND: 0, SHOE: 1, PAW: 2, WIPE: 3 } as const;

/** Instead of a smear's pressure: a tyre rolled there. */
export const TREAD = 2;

/** Half widths of a hole that its surface chips off beside it, at most. */
export const CHIPS = 3;

/** m: side of the square tiles that every face is cut into. */
export const TILE = 0.5;
