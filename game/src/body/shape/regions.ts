// regions.ts: the codes that every vertex of a body mesh carries.

/** What a vertex shows: it decides the vertex's colour and how the skin material treats it. */
export const REGION = {
  SKIN: 0,
  SHIRT: 1, // sleeves included
  PANTS: 2,
  SHOES: 3,
  HAIR: 4, // and eyebrows
  EYES: 5, // and the dark seam between the lips
  LIPS: 6,
  FLESH: 7, // from here on: cut faces
  BONE: 8,
  MARROW: 9,
  FAT: 10,
} as const;

/** Cut codes: NO_CUT for ordinary skin, i for a face of cut i, BRIDGE + i for the skin across cut i. */
export const NO_CUT = -1;
export const BRIDGE = 100;

export const isCutFace = (cut: number): boolean => cut > NO_CUT && cut < BRIDGE;
