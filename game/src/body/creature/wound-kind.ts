// wound-kind.ts: the kinds of wounds, by the codes that the skin's shaders know.

export const WOUND = {
  ENTRY: 0,
  EXIT: 1,
  FRAGMENT: 2,
  STUMP: 3,
  MOUTH: 4, // no opening: blood runs from the mouth
  SLIT: 5,
  DEFECT: 6, // skin and flesh are gone, the inside shows
  HEAD_DEFECT: 7,
} as const;

export type WoundKind = (typeof WOUND)[keyof typeof WOUND];
