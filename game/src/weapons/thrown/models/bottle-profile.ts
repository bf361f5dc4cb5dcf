// bottle-profile.ts: the outline of the fire bottle, which glass, fuel, label and rag follow.

/** Radius and height above the bottom, mm: a domed bottom, square shoulders, a neck and a lip. */
export const BOTTLE: readonly (readonly [r: number, y: number])[] = [
  [0, 6],
  [20, 4],
  [30, 0],
  [34.5, 2],
  [36, 8],
  [36, 118],
  [35.2, 130],
  [31, 143],
  [22, 155],
  [14.5, 165],
  [12.2, 175],
  [11.8, 205],
  [13.5, 207],
  [13.8, 215],
  [11.8, 218],
  [10.5, 214],
];
export const MIDDLE = 110; // mm up
