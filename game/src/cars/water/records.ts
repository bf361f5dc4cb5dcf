// records.ts: water that comes into a car, and who wants out of it.

import type { DoorState } from '../doors/door-state';

/** Water that pours in through an opening, in the car's frame. */
export interface Jet {
  x: number;
  z: number;
  ya: number; // of the falling sheet
  yb: number;
  q: number; // m3/s
  v: number; // m/s
  w: number; // m
  nx: number; // into the cabin
  nz: number;
  sub: boolean; // its lower edge is under the cabin's water
}

/** Somebody in a flooding car. */
export interface WaterEscape {
  t: number; // s
  belt: number; // s before it does anything
  tryT: number; // s until it decides again
  n: number; // pushes so far
  st: DoorState | null; // the door that it pushes
  pushT: number; // s of that push left
}

/** A door or a window. */
export type WaterExit = { readonly st: DoorState } | { readonly win: number };
