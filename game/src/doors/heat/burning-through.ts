// burning-through.ts: wood that has burnt for a while goes, cell by cell, and the leaf falls apart.

import { Vector3 } from 'three';
import type { FirePatch } from '../../fx/fire/patches';
import type { Doors } from '../doors';
import { markFlames } from '../leaf-marks';
import type { CharSpot, DoorPiece, HotSpot } from '../records';
import { burnStrips } from '../sheet/charred';
import { GLASS, PROPS } from '../sheet/materials';
import type { Sheet } from '../sheet/sheet';
import { hotSpotAt, showHot } from './hot';

// A hole opens half a minute after the wood has caught fire, and grows from there to where the fire moves.
const BEGINS = 7; // heat
const EATS = 2; // heat in which the wood in the middle burns away,
const REACH = 0.28; // m, and none from here
const CELL_AREA = 0.0016; // m2, to which the strength of wood belongs

// Flames come through and char the far face as well
const LICKED = 0.17; // m around the fire
const BLACKENS = 0.7;

const at = new Vector3();
const out = new Vector3();

export function burnThrough(
  D: Doors,
  e: DoorPiece,
  spot: CharSpot,
  amount: number,
  patch: FirePatch | null,
): void {
  if (spot.h < BEGINS) return;
  const { sheet: S, door, pid } = e;
  const { u, v } = spot;
  const harm = (PROPS.wood.hp * amount * S.cw * S.ch) / CELL_AREA / EATS; // hit points in the middle
  const before = S.killed.length;
  for (let c = 0; c < S.mat.length; c++) {
    if (S.mat[c] === GLASS || (S.alive[c] && S.owner[c] !== pid)) continue;
    const away = Math.hypot(S.center(c, at).x - u, at.y - v);
    if (away < REACH) S.burn(c, harm * (1 - away / REACH));
  }
  if (S.killed.length > before) {
    burnStrips(S, pid);
    D._queue(door, null, 0.2);
    for (const side of [-1, 1]) {
      markFlames(D, e, at.set(u, v, (side * e.t) / 2), out.set(0, 0, side), LICKED, BLACKENS);
    }
  }
  if (door.hot) {
    glow(S, door.hot, u, v);
    showHot(door);
  }
  const under = S.cellAt(u, v);
  if (patch?.hostKind === 'door' && (under < 0 || !S.alive[under] || S.owner[under] !== pid)) {
    creep(e, spot, patch.lp);
  }
}

// ---- the fire moves

const CREEPS = 0.3; // m at once

/** Flames stand on wood, not in a hole: when theirs is gone they move to the rim, upwards if they can. */
function creep({ sheet: S, cells }: DoorPiece, spot: CharSpot, lp: Vector3): void {
  let least = CREEPS;
  const { u, v } = spot;
  for (const c of cells) {
    if (!S.alive[c] || S.mat[c] === GLASS) continue;
    const dv = S.center(c, at).y - v;
    const away = Math.hypot(at.x - u, dv < 0 ? 2 * dv : dv);
    if (away >= least) continue;
    least = away;
    spot.u = lp.x = at.x;
    spot.v = lp.y = at.y;
  }
}

// ---- the hole's rim

const RIM_GLOWS = 0.5; // 0..1
const CHARRED = 1.1; // x the hole's radius: its edge is ragged, and must not show pale wood
const SAME_HOLE = 0.08; // m
const SEEN = 0.35; // m around the fire that are looked at for its hole

/** It glows as long as it burns, and stays black. The shading knows holes as circles: this is the one that fits best. */
function glow(S: Sheet, hot: HotSpot[], u: number, v: number): void {
  let n = 0;
  let x = 0;
  let y = 0;
  for (let c = 0; c < S.alive.length; c++) {
    if (S.alive[c] || Math.hypot(S.center(c, at).x - u, at.y - v) > SEEN) continue;
    n++;
    x += at.x;
    y += at.y;
  }
  if (n === 0) return;
  const R = CHARRED * Math.sqrt((n * S.cw * S.ch) / Math.PI);
  const isNew = !hot.some((spot) => Math.hypot(spot.u - x / n, spot.v - y / n) < SAME_HOLE + spot.R);
  if (isNew && hot.length >= 4 && hot.every((spot) => spot.R > R)) return; // larger holes are seen first
  const spot = hotSpotAt(hot, x / n, y / n, SAME_HOLE);
  if (R >= spot.R) Object.assign(spot, { u: x / n, v: y / n, R });
  spot.T = Math.max(spot.T, RIM_GLOWS);
}
