// wood.ts: wooden leaves char, catch fire, burn on alone and pass it on. `burning-through.ts` takes the wood away.

import { Vector3 } from 'three';
import { uniform } from '../../core/random';
import type { FirePatch } from '../../fx/fire/patches';
import type { Doors } from '../doors';
import { markFlames } from '../leaf-marks';
import type { CharSpot, DoorPiece, Panel } from '../records';
import { woodCrack } from '../sheet/cracks';
import { GLASS } from '../sheet/materials';
import { burnThrough } from './burning-through';

// Heat that wood takes. Burning fuel of 10 and more gives 0.42 a second.
const CATCHES = 2.5;
const KINDLED = 2.6; // with which a spot begins that others have lit
const SPREADS = [4, 7, 10];
const BURNT_OUT = 30; // from then on the fire lives on its own fuel alone

const SPOTS = 10; // that a piece remembers
const SPOT_R = 0.2; // m around it that heat it
const APART = 0.12; // m from one to the next that is lit
const EDGE = 0.03; // m of a piece that never begin to burn
const FIRE_R = 0.16; // m
const KEEPS_FUEL = 2.5; // of a fire that lives on the wood

const STEEL_TAKES = 0.6; // of the heat

const at = new Vector3();
const out = new Vector3();

export function burnWood(
  D: Doors,
  e: Panel,
  lp: Vector3,
  ln: Vector3,
  amount: number,
  patch: FirePatch | null,
): void {
  D.scorch(e, lp, ln, 0.14);
  if (e.window || e.kind === 'carglass') return;
  if (e.kind === 'steel') D.heatSteel(e, lp.x, lp.y, STEEL_TAKES * amount, false);
  if (e.sheet.bodyKind !== 'wood' || (patch && burnsOnAnother(D, e, patch))) return;

  const spot = spotAt(e, lp);
  spot.h += amount;
  const { h } = spot;
  markFlames(D, e, lp, ln, Math.min(0.45, 0.12 + 0.025 * h), Math.min(0.9, 0.35 + 0.05 * h));
  crackGrain(e, spot);
  if (h > CATCHES && !spot.lit) {
    spot.lit = true;
    light(D, e, at.copy(lp).setX(spot.u).setY(spot.v), ln, 6);
  }
  if (!spot.lit) return;
  if (patch?.hostKind === 'door') patch.cell = -1; // not with the wood under it: it goes on at the rim
  if (patch && h < BURNT_OUT) patch.fuel = Math.max(patch.fuel, KEEPS_FUEL);
  if (h > (SPREADS[spot.kids] ?? Number.POSITIVE_INFINITY)) spread(D, e, spot, ln);
  burnThrough(D, e, spot, amount, patch);
}

function spotAt({ char }: DoorPiece, { x: u, y: v }: Vector3): CharSpot {
  let nearest: CharSpot | null = null;
  let least = SPOT_R;
  for (const spot of char) {
    const away = Math.hypot(spot.u - u, spot.v - v);
    if (away >= least) continue;
    least = away;
    nearest = spot;
  }
  return nearest ?? addSpot(char, { u, v, h: 0, cracks: 0, lit: false, kids: 0 });
}

function addSpot(char: CharSpot[], spot: CharSpot): CharSpot {
  if (char.length >= SPOTS) char.shift();
  char.push(spot);
  return spot;
}

/** They only show: the fire itself takes the wood's strength. */
function crackGrain({ sheet }: DoorPiece, spot: CharSpot): void {
  while (spot.cracks < Math.min(5, Math.floor(spot.h / 1.2))) {
    spot.cracks++;
    const u = spot.u + uniform(-0.05, 0.05);
    const v = spot.v + uniform(-0.05, 0.05);
    for (const line of woodCrack(u, v, 0.1 + 0.05 * spot.cracks)) sheet.drawLine(line, 0.003, 0.85);
  }
}

/** A fire on the piece that no cell holds: it stays where the wood under it burns away. */
function light({ game }: Doors, e: DoorPiece, lp: Vector3, ln: Vector3, fuel: number): void {
  const { x, y, z } = out.copy(lp).applyMatrix4(e.M);
  const { x: nx, y: ny, z: nz } = out.copy(ln).transformDirection(e.M);
  game.fire.addPatch(x, y, z, nx, ny, nz, fuel, { host: e, hostKind: 'door', lp, ln, cell: -1, r: FIRE_R });
}

/** True when the wood under the fire has broken off: both go on with that piece. */
function burnsOnAnother({ game }: Doors, e: DoorPiece, patch: FirePatch): boolean {
  if (patch.hostKind !== 'door') return false;
  const { x, y, z, nx, ny, nz, lp, ln, r, fuel } = patch;
  const { alive, owner } = e.sheet;
  const c = e.sheet.cellAt(lp.x, lp.y);
  if (c < 0 || !alive[c] || owner[c] === e.pid) return false;
  const host = e.door.ents.find(({ pid }) => pid === owner[c]);
  if (!host) return false;
  const spot = spotAt(e, lp);
  e.char.splice(e.char.indexOf(spot), 1);
  addSpot(host.char, spot);
  game.fire.addPatch(x, y, z, nx, ny, nz, fuel, { host, hostKind: 'door', lp, ln, cell: -1, r });
  patch.fuel = 0;
  return true;
}

// ---- how it spreads

/** First straight up, then to both sides above. */
function spread(D: Doors, e: DoorPiece, spot: CharSpot, ln: Vector3): void {
  spot.kids++;
  if (spot.kids === 1) kindle(D, e, spot.u + uniform(-0.04, 0.04), spot.v + 0.3, ln);
  else {
    const side = spot.kids === 2 ? -1 : 1;
    kindle(D, e, spot.u + side * uniform(0.18, 0.26), spot.v + uniform(0.12, 0.24), ln);
  }
}

function kindle(D: Doors, e: DoorPiece, u: number, v: number, ln: Vector3): void {
  const { bx0, by0, bx1, by1, sheet, char, t, pid } = e;
  if (u < bx0 + EDGE || u > bx1 - EDGE || v < by0 + EDGE || v > by1 - EDGE) return;
  const c = sheet.cellAt(u, v);
  if (c < 0 || !sheet.alive[c] || sheet.owner[c] !== pid || sheet.mat[c] === GLASS) return;
  if (char.some((spot) => Math.hypot(spot.u - u, spot.v - v) < APART)) return;
  addSpot(char, { u, v, h: KINDLED, cracks: 0, lit: true, kids: 0 });
  light(D, e, at.set(u, v, ((ln.z < 0 ? -1 : 1) * t) / 2), ln, 4);
}
