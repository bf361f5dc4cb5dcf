// steel.ts: a steel leaf glows in a fire, and burning magnesium melts holes into it.

import { Vector3 } from 'three';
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

const center = new Vector3();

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

/** The nearest cells go first: the hole is round, or as round as ten of them can be. */
function meltHole(D: Doors, { sheet: S, door }: DoorPiece, spot: HotSpot): void {
  const n = 1 + Math.floor((spot.h - MELTS) / CELL_TAKES);
  spot.R = Math.max(spot.R, Math.sqrt((n * S.cw * S.ch) / Math.PI));
  const away = (c: number) => Math.hypot(S.center(c, center).x - spot.u, center.y - spot.v);
  const nearest = Array.from(S.alive.keys()).sort((a, b) => away(a) - away(b));
  const before = S.killed.length;
  for (const c of nearest.slice(0, n)) S.burn(c, 1e9);
  if (S.killed.length > before) D._queue(door, null, 0.5);
}
