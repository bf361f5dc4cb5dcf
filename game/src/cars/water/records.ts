// records.ts: water that comes into a car, and who wants out of it.

import { FRACTION } from '../../core/maths';
import type { CabinWater } from '../../fx/water/cabin-surface';
import type { DoorState } from '../doors/door-state';
import { beltOf } from '../specs/kinds';
import type { CarSpec } from '../specs/spec';

const MOST_JETS = 6;

/** Water that pours in through an opening, in the car's frame. */
export class Jet {
  x = FRACTION; // m
  z = FRACTION;
  ya = FRACTION; // of the falling sheet
  yb = FRACTION;
  q = FRACTION; // m3/s
  v = FRACTION; // m/s
  w = FRACTION; // m
  nx = 0; // into the cabin
  nz = 0;
  sub = false; // its lower edge is under the cabin's water
}

/** What of a window is open. Heights in m of the car's frame. */
export class WindowHole {
  share = FRACTION; // 0..1
  ya = FRACTION; // of the whole window
  yb = FRACTION;
  readonly w = new Float64Array(4); // m, as wide as a hole would be that filled each quarter of its height
  seenT = Number.NEGATIVE_INFINITY; // s of world time, when this was counted
}

/** What a car keeps of the water round it and in its cabin, beside the fields that others read. */
export class Bilge {
  wet = false; // otherwise it is dry and far from any pool
  inflow = FRACTION; // m3/s into the cabin
  slx = FRACTION; // m/m, by which a level plane rises in the car's frame: to its left
  slz = FRACTION; // and ahead
  readonly zc: number; // m, the cabin's middle, where its levels are measured
  readonly belt: number; // m, the lowest side window
  readonly jets: readonly Jet[] = Array.from({ length: MOST_JETS }, () => new Jet());
  jetN = 0;
  readonly holes: WindowHole[] = []; // by window, as they are asked for
  draining = false; // it stands ashore and runs out
  dripT = FRACTION; // s that it goes on dripping
  wetT = FRACTION; // s that the battery has been wet, more for deep water
  shortAt = FRACTION; // s of that until it fails
  pours = false; // one hears it
  surface: CabinWater | null = null; // as it is drawn

  constructor(spec: CarSpec) {
    this.zc = spec.cab ? (spec.cab.z0 + spec.cab.z1) / 2 : 0;
    this.belt = spec.car ? beltOf(spec) : 0;
  }
}

/** Somebody in a flooding car. */
export interface WaterEscape {
  t: number; // s
  readonly belt: number; // s before it does anything
  tryT: number; // s until it decides again
  n: number; // pushes so far
  st: DoorState | null; // the door that it pushes
  pushT: number; // s of that push left
}

/** A door or a window. */
export type WaterExit = { readonly st: DoorState } | { readonly win: number };
