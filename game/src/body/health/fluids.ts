// fluids.ts: what bodies lose, as the effects tell it apart in the air and on the ground.

/** Kinds of drops and grains in the air. */
export const DROP = {
  BLOOD: 0,
  DUST: 1,
  ARTERIAL: 2,
  VOMIT: 3,
  URINE: 4,
  BLOODY_VOMIT: 5,
} as const;

/** Kinds of puddles; the shader uses the same numbers. */
export const FL = { URINE: 0, FECES: 1, VOMIT: 2, BVOMIT: 3 } as const; // BVOMIT: with blood in it
