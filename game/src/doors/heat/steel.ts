// steel.ts: a steel leaf glows in a fire, and burning magnesium melts holes into it.

import { Vector3 } from 'three';
import type { Doors } from '../doors';
import type { DoorPiece, HotSpot } from '../records';
import { hotSpotAt, showHot } from './hot';

const SPOT_R = 0.12; // m that heat spreads at once

// Of burning fuel: a dull red
const FIRE_HEAT = 2;
const FIRE_GLOW = 0.34;

// Of magnesium. A pellet gives up to 1, and a load holds 14: only most of one, in one place, melts through.
const MELTS = 6;
const HOLE = 0.05; // m
const HOLE_GROWS = 0.012; // m for each unit of heat above that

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
    spot.T = Math.max(spot.T, Math.min(FIRE_GLOW, 0.25 * spot.h));
  }
  showHot(e.door);
}

function meltHole(D: Doors, { sheet: S, door, cells }: DoorPiece, spot: HotSpot): void {
  spot.R = Math.max(spot.R, HOLE + HOLE_GROWS * (spot.h - MELTS));
  const before = S.killed.length;
  S.hurt(S.cellAt(spot.u, spot.v), 1e9);
  for (const c of cells) {
    S.center(c, center);
    if (Math.hypot(center.x - spot.u, center.y - spot.v) < spot.R) S.hurt(c, 1e9);
  }
  if (S.killed.length > before) D._queue(door, null, 0.5);
}
