// car-glass.ts: the windows of vehicles. A blow knocks a small hole and cracks the glass around it; what cracks have cut
// off from the frame falls out.

import { Vector3 } from 'three';
import { uniform } from '../core/random';
import type { Doors } from './doors';
import type { Carrier, DoorPiece, DoorRecord } from './records';
import { glassCracks } from './sheet/cracks';
import { PROPS } from './sheet/materials';

const CELL_AREA = 0.0016; // m2, to which the strengths below belong
const CROSSED = 0.6; // of a bond's strength: where two cracks cross it, it parts
const PUNCHES = 150; // J from which a bullet always leaves a hole
const SURELY = 1e9; // hit points: more than any cell has

const at = new Vector3();
const center = new Vector3();

/** A blow of E J at a point of the pane. True when a cell broke. */
export function strikeCarGlass(
  D: Doors,
  e: DoorPiece,
  u: number,
  v: number,
  E: number,
  dir: Vector3 | null,
  blunt: boolean,
): boolean {
  if (E <= 0) return false;
  const { sheet: S, M, door } = e;
  const area = (S.cw * S.ch) / CELL_AREA;
  const before = S.killed.length;
  const root = Math.sqrt(E);
  if (!blunt && E > PUNCHES) S.hurt(S.cellAt(u, v), SURELY);
  const harm = area * (root / (blunt ? 5 : 8)); // hit points in the middle,
  const R = Math.min(0.5, blunt ? 0.08 + root / 250 : 0.05 + root / 450); // m, and none from here
  for (const c of e.cells) {
    const away = S.center(c, center).distanceTo(at.set(u, v, 0));
    if (away < R) S.hurt(c, harm * (1 - away / R) ** 2 * uniform(0.75, 1.25));
  }
  const length = blunt ? 0.12 + Math.min(0.45, E / 1500) : 0.08 + Math.min(0.4, E / 5000); // m
  const { rays, rings } = glassCracks(u, v, length * uniform(0.7, 1.3), Math.floor(uniform(7, 13)));
  const strain = CROSSED * Math.sqrt(area) * PROPS.glass.bh;
  for (const line of [...rays, ...rings]) S.crack(line, strain);
  for (const ray of rays) S.drawLine(ray, 0.0018, 0.95);
  for (const ring of rings) S.drawLine(ring, 0.0014, 0.8);
  S.dot(u, v, blunt ? 0.02 : 0.005, 0.9);
  D.game.audio.glassCrack(at.set(u, v, 0).applyMatrix4(M), 0.5);
  D._queue(door, dir, blunt ? 1.6 : 1.2);
  return S.killed.length > before;
}

/** Where the ray meets a pane of this vehicle, and meets it first. */
function paneOf(D: Doors, car: Carrier, o: Vector3, dir: Vector3, maxT: number) {
  const hit = D.raycast(o, dir, maxT);
  if (hit?.door.kind !== 'carglass' || hit.door.door.attach !== car) return null;
  return { e: hit.door, u: hit.lp.x, v: hit.lp.y };
}

export function hitCarGlass(
  D: Doors,
  car: Carrier,
  o: Vector3,
  dir: Vector3,
  maxT: number,
  E: number,
): boolean {
  const met = paneOf(D, car, o, dir, maxT);
  if (met) strikeCarGlass(D, met.e, met.u, met.v, E, dir, true);
  return met !== null;
}

export function crackCarGlass(
  D: Doors,
  car: Carrier,
  o: Vector3,
  dir: Vector3,
  maxT: number,
  E: number,
): boolean {
  const met = paneOf(D, car, o, dir, maxT);
  if (!met) return false;
  const { e, u, v } = met;
  const { sheet, M } = e;
  const length = (0.06 + Math.min(0.2, E / 600)) * uniform(0.7, 1.3); // m
  for (const ray of glassCracks(u, v, length, Math.floor(uniform(4, 8))).rays)
    sheet.drawLine(ray, 0.0016, 0.85);
  sheet.dot(u, v, 0.012, 0.8);
  D.game.audio.glassCrack(at.set(u, v, 0).applyMatrix4(M), 0.3);
  return true;
}

export function smashCarGlass(D: Doors, door: DoorRecord, dir: Vector3 | null): boolean {
  const { sheet: S, ents } = door;
  const before = S.killed.length;
  for (let c = 0; c < S.alive.length; c++) S.hurt(c, SURELY);
  if (S.killed.length === before) return false;
  if (ents.length > 0) D.game.audio.impact('glass', at.set(S.w / 2, S.h / 2, 0).applyMatrix4(ents[0].M));
  D._queue(door, dir, 0.8);
  return true;
}

type Polygon = readonly (readonly [u: number, v: number])[];

/** Whether a point lies within the convex outline grown by `e` m. */
export function inPoly(poly: Polygon, u: number, v: number, e = 0): boolean {
  return insideOf(poly, e)(u, v);
}

/** The same for many points: a bus asks for half a million. */
export function insideOf(poly: Polygon, e: number): (u: number, v: number) => boolean {
  let area = 0;
  const next = (k: number) => poly[(k + 1) % poly.length];
  poly.forEach(([u0, v0], k) => {
    area += u0 * next(k)[1] - next(k)[0] * v0;
  });
  // Each side as a u + b v + c, the metres to it from inside
  const sides = new Float64Array(3 * poly.length);
  poly.forEach(([u0, v0], k) => {
    const [u1, v1] = next(k);
    const length = Math.sign(area) * Math.hypot(u1 - u0, v1 - v0) || 1;
    const a = (v0 - v1) / length;
    const b = (u1 - u0) / length;
    sides.set([a, b, e - a * u0 - b * v0], 3 * k);
  });
  return (u, v) => {
    for (let k = 0; k < sides.length; k += 3)
      if (sides[k] * u + sides[k + 1] * v + sides[k + 2] < 0) return false;
    return true;
  };
}
