// measures.ts: where things are aboard. Metres, as in the game: +X to the nose, +Y up, +Z to the right wing, the cabin's
// floor at height 0.

import { AB } from '../../../game/src/world/maps/airliner/outline';

export type Side = -1 | 1;
export const SIDES: readonly Side[] = [-1, 1];
export type Span = readonly [from: number, to: number];

export const ROWS = 20;
export const PITCH = 0.8;
const FIRST_ROW = 7.55;
export const SEAT_Z = [0.52, 1.02, 1.5]; // |z| of aisle, middle and window seats
export const SEAT_Y = 0.43;

/** Of who sits in the row, counted from 0. */
export const rowX = (row: number): number => FIRST_ROW - PITCH * row;

/** A hole in the side wall. */
export interface Hole {
  x: number; // its middle
  y: number;
  w: number;
  h: number;
}

export const WINDOW = { w: 0.25, h: 0.355, y: 1.13 };
const WINDOW_PITCH = 0.533;
const EXIT = { w: 0.52, h: 0.98, y: 1.06 };
const EXITS = [rowX(8) + 0.36, rowX(9) + 0.36]; // over the wings
const DOOR = { w: 0.84, h: 1.86, y: 0.93 };
export const FRONT_DOOR = 10.08;
export const AFT_DOOR = -10.3;

export const doors: readonly Hole[] = [FRONT_DOOR, AFT_DOOR].map((x) => ({ x, ...DOOR }));
export const exits: readonly Hole[] = EXITS.map((x) => ({ x, ...EXIT }));

/** Of one side, from the front. None where an exit is, which has its own. */
export const windows: readonly Hole[] = Array.from({ length: 31 }, (_, i) => 7.86 - WINDOW_PITCH * i)
  .filter((x) => EXITS.every((exit) => Math.abs(exit - x) > (EXIT.w + WINDOW.w) / 2 + 0.06))
  .map((x) => ({ x, ...WINDOW }));

/** The row whose passengers look out of it. */
export const rowAt = (x: number): number =>
  Math.min(ROWS - 1, Math.max(0, Math.round((FIRST_ROW + 0.15 - x) / PITCH)));

// The bins hang from the first row to the last
export const BIN = { bottom: 1.76, top: 2.13, face: 0.7, back: 1.56 };
export const BINS: Span = [rowX(ROWS - 1) - 0.35, rowX(0) + 0.55];

const BIN_DOORS = 14; // on each side
export const BIN_LONG = (BINS[1] - BINS[0]) / BIN_DOORS;

/** The middles of the bins' doors, from the front. */
export const binPlaces = Array.from({ length: BIN_DOORS }, (_, i) => BINS[1] - BIN_LONG * (i + 0.5));

export const DOORWAY = { half: 0.4, top: 1.96 }; // to the cockpit
export { AB };
