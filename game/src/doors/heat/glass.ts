// glass.ts: hot glass cracks, and at last breaks in the way of its kind.

import { Vector3 } from 'three';
import { uniform } from '../../core/random';
import type { Doors } from '../doors';
import type { DoorPiece, GlassHeatSpot, Panel } from '../records';
import { PROPS } from '../sheet/materials';

/** Heat that it takes. The fuel of a flamethrower on a pane gives 0.9 a second. */
const WINDOW = { crack: 3, breaks: Number.POSITIVE_INFINITY };
const TEMPERED = { crack: 5, breaks: 17 }; // a vehicle's
const LAMINATED = { crack: 6, breaks: 20 }; // its windscreen
const PLAIN = { crack: 3.5, breaks: 11 };

const SPOTS = 8; // that a panel remembers
const SPOT_R = 0.14; // m around it that count as the same
const STAGES = 4; // of cracks at a spot
const BLOW = 900; // J that open a pane as its heat does
const AGAIN = 0.6; // of the heat that it took to break, with which it goes on

const at = new Vector3();

export function heatGlass(
  D: Doors,
  e: Panel,
  u: number,
  v: number,
  amount: number,
  { laminated }: { laminated?: boolean },
): void {
  if (!(amount > 0)) return;
  const spot = spotAt(e, u, v);
  spot.h += amount;
  const takes = e.window ? WINDOW : e.kind !== 'carglass' ? PLAIN : laminated ? LAMINATED : TEMPERED;
  while (spot.st < Math.min(STAGES, Math.floor(spot.h / takes.crack))) {
    spot.st++;
    thermalCrack(D, e, spot.u, spot.v, 0.25 + 0.15 * spot.st);
  }
  if (e.window || spot.h < takes.breaks) return;
  if (takes === TEMPERED) {
    if (D.smashCarGlass(e.door, null)) e.heat = [];
  } else if (takes === LAMINATED) burnOpen(D, e, spot, spot.h - takes.breaks);
  else breakOpen(D, e, spot, AGAIN * takes.breaks);
}

function spotAt({ heat }: Panel, u: number, v: number): GlassHeatSpot {
  const known = heat.find((spot) => Math.hypot(spot.u - u, spot.v - v) < SPOT_R);
  if (known) return known;
  if (heat.length >= SPOTS) heat.shift();
  const spot = { u, v, h: 0, st: 0 };
  heat.push(spot);
  return spot;
}

function breakOpen(D: Doors, e: DoorPiece, spot: GlassHeatSpot, left: number): void {
  const { u, v } = spot;
  const cell = e.sheet.cellAt(u, v);
  if (cell >= 0 && e.sheet.alive[cell]) {
    D._damageAt(e, cell, u, v, BLOW, { blunt: true });
    D._queue(e.door, null, 0.3);
    D.game.audio.glassCrack(at.set(u, v, 0).applyMatrix4(e.M), 0.5);
  }
  spot.h = left;
}

// Its plastic core chars through from the spot outwards and holds the rest in the frame: 5 cm at once, 30 cm after a
// minute of burning fuel.
const HOLE = 0.05; // m
const HOLE_GROWS = 0.005; // m for each unit of heat
const WIDEST = 0.3; // m

function burnOpen(
  D: Doors,
  { sheet: S, door, cells }: DoorPiece,
  { u, v }: GlassHeatSpot,
  over: number,
): void {
  const R = Math.min(WIDEST, HOLE + HOLE_GROWS * over);
  const before = S.killed.length;
  for (const c of cells) {
    S.center(c, at);
    const ragged = 1 + 0.2 * Math.sin(2.4 * c); // always the same for a cell, so that the hole grows by single ones
    if (Math.hypot(at.x - u, at.y - v) * ragged < R) S.hurt(c, 1e9);
  }
  if (S.killed.length > before) D._queue(door, null, 0.2);
}

/** Long and wandering, where a blow's cracks make a star. */
function thermalCrack(D: Doors, e: Panel, u: number, v: number, length: number): void {
  for (let n = Math.floor(uniform(2, 4)); n > 0; n--) {
    const line = [u, v];
    let a = uniform(0, 2 * Math.PI);
    for (let k = 0; k < 28; k += 2) {
      a += uniform(-0.35, 0.35);
      line.push(line[k] + (length / 14) * Math.cos(a), line[k + 1] + (length / 14) * Math.sin(a));
    }
    if (e.window) {
      e.cv.line(line, 0.0018, 0.85);
      continue;
    }
    e.sheet.drawLine(line, 0.0016, 0.9);
    if (e.kind === 'carglass') e.sheet.crack(line, 0.15 * PROPS.glass.bh);
  }
  D.game.audio.glassCrack(at.set(u, v, 0).applyMatrix4(e.M), 0.3);
}
