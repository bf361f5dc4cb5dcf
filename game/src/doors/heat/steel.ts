// steel.ts: a steel leaf glows in a fire, and burning magnesium melts holes into it.

import type { Doors } from '../doors';
import type { DoorPiece, HotSpot } from '../records';
import { hotSpotAt, showHot } from './hot';

const SPOT_R = 0.12; // m that heat spreads at once

// Of burning fuel: a dull red
const FIRE_HEAT = 1.2;
const FIRE_GLOW = 0.28; // for each unit of it

// Of magnesium. A pellet gives up to 1, and a load holds 14: only from close by do enough of them hit one place.
const MELTS = 4.5;
const CELL_TAKES = 1.5; // heat above that for each further cell

export function heatSteel(D: Doors, e: DoorPiece, u: number, v: number, amount: number, melt: boolean): void {
  const { hot } = e.door;
  if (!hot || !(amount > 0)) return;
  const spot = hotSpotAt(hot, u, v, SPOT_R);
  if (melt) {
    spot.h += amount;
    spot.T = Math.max(spot.T, Math.min(1, 0.35 + spot.h / MELTS));
    if (spot.h > MELTS) meltHole(D, e, spot);
  } else {
    spot.h = Math.max(spot.h, Math.min(FIRE_HEAT, spot.h + amount));
    spot.T = Math.max(spot.T, FIRE_GLOW * Math.min(FIRE_HEAT, spot.h));
  }
  showHot(e.door);
}

function meltHole(D: Doors, { sheet: S, door }: DoorPiece, spot: HotSpot): void {
  const cells = 1 + Math.floor((spot.h - MELTS) / CELL_TAKES);
  const R = Math.sqrt((cells * S.cw * S.ch) / Math.PI);
  if (R <= spot.R) return;
  spot.R = R;
  S.melt(spot.u, spot.v, R);
  D._queue(door, null, 0);
}
