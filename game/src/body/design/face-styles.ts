// face-styles.ts: the styles of each feature of a face. Sizes are those of the standard face's first style; what is
// built from them takes its own size times the ratio to that.

/** Half width and half height in m, tilt in degrees with the outer corner up, m that it hangs lower. */
const EYE_T = [
  [0.012, 0.0065, 0, 0],
  [0.013, 0.0095, 0, 0],
  [0.0135, 0.0036, 0, 0],
  [0.0085, 0.005, 0, 0],
  [0.015, 0.0058, 8, 0],
  [0.0125, 0.006, -12, 0],
  [0.0125, 0.005, 14, 0],
  [0.0125, 0.0028, -4, 0.002],
] as const;

/** Half width and half height in m, tilt in degrees with the outer end up, m that the middle is raised. */
const BROW_T = [
  [0.016, 0.0035, 0, 0],
  [0.017, 0.0062, 0, 0],
  [0.016, 0.0019, 0, 0.0015],
  [0.016, 0.0042, 18, 0],
  [0.016, 0.004, -16, 0],
  [0.016, 0.0035, 0, 0.0042],
  [0.0105, 0.0045, 0, 0],
  [0.018, 0.0075, 4, 0],
] as const;

/** Factors of width, projection and height, m that the tip is raised. */
const NOSE_T = [
  [1, 1, 1, 0],
  [0.75, 0.7, 0.8, 0],
  [1.3, 1.35, 1.15, 0],
  [1.6, 0.95, 0.95, 0],
  [0.9, 1.6, 1.1, -0.004],
  [1.1, 0.85, 0.7, 0.003],
  [1.3, 0.55, 0.9, 0],
  [1, 1.45, 1.2, -0.007],
] as const;

/** Factors of width and thickness, m that the corners are raised, m that the lips come forward. */
const MOUTH_T = [
  [1, 1, 0, 0],
  [1.35, 1, 0, 0],
  [0.7, 1, 0, 0],
  [1.05, 1.7, 0, 0.002],
  [1.05, 0.45, 0, 0],
  [1.1, 1, 0.0045, 0],
  [1, 1, -0.0045, 0],
  [0.85, 1.4, 0, 0.004],
] as const;

/** Factors of thickness, height and depth, m that it stands off the head, m of its pointed tip. */
const EAR_T = [
  [1, 1, 1, 0, 0],
  [0.9, 0.75, 0.75, 0, 0],
  [1.1, 1.3, 1.25, 0.002, 0],
  [0.9, 1.05, 0.85, 0, 0.012],
  [1.05, 0.85, 1.3, 0, 0],
  [1, 1.05, 1.05, 0.006, 0],
] as const;

export const STYLE_T = { eye: EYE_T, brow: BROW_T, nose: NOSE_T, mouth: MOUTH_T, ear: EAR_T } as const;

export const STYLE_COUNTS = {
  face: 7,
  eye: EYE_T.length,
  brow: BROW_T.length,
  nose: NOSE_T.length,
  mouth: MOUTH_T.length,
  ear: EAR_T.length,
} as const;
