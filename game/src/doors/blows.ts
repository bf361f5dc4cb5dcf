// blows.ts: fists, bats, feet, thrown things and axes against doors and panes.

import type { Vector3 } from 'three';
import { either, uniform } from '../core/random';
import { strikeCarGlass } from './car-glass';
import type { Doors } from './doors';
import type { DoorHit, DoorRecord } from './records';
import { woodCrack } from './sheet/cracks';
import { BODY, GLASS } from './sheet/materials';
import type { Sheet } from './sheet/sheet';
import { crackWindow } from './window-cracks';

/**
 * Tells whether cells were lost, so a map window, which only cracks, gives false. The panel is
 * regrouped later, through the queue.
 */
export function bash(
  D: Doors,
  { door: e, cell, lp }: DoorHit,
  _p: Vector3,
  dir: Vector3,
  E: number,
): boolean {
  const { x: u, y: v } = lp;
  if (e.window) {
    crackWindow(D, e, u, v, 3 * E, true);
    return false;
  }
  if (e.kind === 'carglass') return strikeCarGlass(D, e, u, v, 2 * E, dir, true);
  // Compares lengths of one list, which must therefore grow in place while the damage is done.
  const { killed } = e.sheet;
  const before = killed.length;
  D._damageAt(e, cell, u, v, E, { blunt: true });
  D._queue(e.door, dir, 1.5);
  return killed.length > before;
}

// ---- the axe

const COLUMNS = [0, 1, -1, 2, -2, 3, -3]; // cells beside the blow: what is cut already grows wider
const ENOUGH = 2; // cells that a blow takes

/**
 * The axe cuts only where it meets the wood of a wooden leaf. Glass, steel and windows get a plain
 * `bash` with the same energy, but the chop has been counted by then.
 */
export function chop(D: Doors, hit: DoorHit, p: Vector3, dir: Vector3, E: number, tilt: number): boolean {
  const { door: e, mat, lp } = hit;
  if (e.door) countChops(D, e.door, p);
  if (e.window || e.sheet.bodyKind !== 'wood' || mat !== BODY) return bash(D, hit, p, dir, E);
  const { sheet, door } = e;
  const { x: u, y: v } = lp;
  const zone = D._zone(e, lp);
  const length = uniform(0.16, 0.2); // m
  const cut = slit(sheet, u, v, length, tilt);
  drawSlit(sheet, u, v, length, tilt);
  // The crack sets out from the upper or lower end of the slit: at 0.18 m and a tilt of 0.2 that
  // is 0.088 m above or below the blow.
  const end = v + 0.5 * length * Math.cos(tilt) * either(-1, 1);
  for (const line of woodCrack(u, end, uniform(0.08, 0.2))) {
    sheet.crack(line, 0.006 * E);
    sheet.drawLine(line, 0.0022, 0.7);
  }
  D._queue(door, dir, 1.2);
  if (zone >= 0) D.damage(e, zone, uniform(22, 30)); // last: without its hinge, the door regroups at once
  return cut > 0;
}

/** How many cells it took. */
function slit(S: Sheet, u: number, v: number, length: number, tilt: number): number {
  const { cw, ch, mat } = S;
  const [sin, cos] = [Math.sin(tilt), Math.cos(tilt)];
  // Three samples to a cell's shorter side, so that none is stepped over: 0.18 m across cells of
  // 0.04 m gives 14 steps, 15 points with both ends.
  const samples = Math.ceil((3 * length) / Math.min(cw, ch));
  let cut = 0;
  for (const column of COLUMNS) {
    for (let s = 0; s <= samples; s++) {
      const along = (s / samples - 0.5) * length;
      const beside = column * cw;
      const c = S.cellAt(u + along * sin + beside * cos, v + along * cos - beside * sin);
      // Several samples fall into one cell, so the count relies on `hurt` being true just once for
      // it.
      if (c >= 0 && mat[c] !== GLASS && S.hurt(c, 1e9)) cut++;
    }
    // Looked at after a whole column, so a blow on fresh wood can take more than two; in a worn
    // slit it goes on outwards.
    if (cut >= ENOUGH) break;
  }
  return cut;
}

/** The edges that the blade leaves. */
function drawSlit(S: Sheet, u: number, v: number, length: number, tilt: number): void {
  const [sin, cos] = [Math.sin(tilt), Math.cos(tilt)];
  // Longer than the cut, which reaches 0.5 of the length each way: 0.112 m instead of 0.09 m for a
  // slit of 0.18 m.
  const half = 0.62 * length;
  for (const side of [-1, 1]) {
    const beside = side * 0.55 * Math.min(S.cw, S.ch);
    const x = u + beside * cos;
    const y = v - beside * sin;
    S.drawLine([x - half * sin, y - half * cos, x + half * sin, y + half * cos], 0.003, 0.85);
  }
}

// ---- the bedroom

const VOICE = 'hij.mp3';
const HEARD_AT = 12; // chops

/** Somebody comments on who chops through that door. */
function countChops(D: Doors, door: DoorRecord, p: Vector3): void {
  if (door.home.egg !== 'bedroom') return;
  door.chopN++;
  // Asked for at the first chop, without a place, so that there are eleven more chops before it is
  // needed.
  if (door.chopN === 1) D.game.audio.file(VOICE, null, { load: true });
  if (door.chopN === HEARD_AT) D.game.audio.file(VOICE, p, { gain: 1 });
}
