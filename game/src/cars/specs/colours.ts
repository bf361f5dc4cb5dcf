// colours.ts: of lamps and cabins, which no paint changes.

export type LampType = 'head' | 'tail' | 'ind';

/** Lenses while they are dark. */
export const LIGHT_ALBEDO: Readonly<Record<LampType, number>> = {
  head: 0xd8d6cc,
  tail: 0x551010,
  ind: 0x8a5e22,
};

/** What they emit, in linear light. */
export const LIGHT_EMIT: Readonly<Record<LampType, readonly [r: number, g: number, b: number]>> = {
  head: [1, 0.96, 0.86],
  tail: [0.85, 0.015, 0.01],
  ind: [1, 0.5, 0.04],
};

export const TRIM = 0x45474b;
export const LINER = 0xb9b6ae; // headliner
export const LINER_D = 0x2b2c2f; // in wheel arches
export const CARPET = 0x38393c;
export const DASH = 0x2f3134;
export const DASH_TOP = 0x37393c;
export const SEAT = 0x56595e;
export const SEAT_D = 0x4a4d52;
export const PLASTIC = 0x222326;
export const MIRROR = 0x7d858a;
export const METAL = 0x9a9da0;
export const BURNT_TYRE = 0x141312;

/** Cabins glow by this share of their own colour: little daylight finds its way in. */
export const CABIN = 0.34;
