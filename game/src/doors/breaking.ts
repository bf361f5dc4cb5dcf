// breaking.ts: what a blow does to a sheet, and which pieces are left of it.

import { Vector3 } from 'three';
import { hasRoom } from '../core/frame-time';
import { chance, uniform } from '../core/random';
import { FRAME_HELD, HINGE_AT, LOCK, LOWER, UPPER } from './anchors';
import { crackWeb } from './blast-car-glass';
import type { Doors } from './doors';
import { topple } from './falling';
import { clipGlass, GLASS_COL, MAX_ENTS } from './kinds';
import { drawEdge } from './pieces';
import type { DoorPiece, DoorRecord } from './records';
import { isBesideBurn } from './sheet/charred';
import { glassCracks, woodCrack } from './sheet/cracks';
import { FRAME, GLASS } from './sheet/materials';
import type { SheetComponent } from './sheet/pieces';
import type { Sheet } from './sheet/sheet';

export interface Blow {
  frag?: boolean; // a fragment of an explosion
  blunt?: boolean;
}

const SURELY = 1e9; // hit points or strength: more than anything has
const PARTS_GLASS = 99; // the same for bonds of glass

export function damageAt(
  D: Doors,
  { sheet }: DoorPiece,
  cell: number,
  u: number,
  v: number,
  E: number,
  blow: Blow,
): void {
  D.busy = true;
  if (sheet.mat[cell] === GLASS) breakGlass(sheet, cell, u, v, E, blow.blunt === true);
  else breakSolid(sheet, cell, u, v, E, blow);
}

function breakGlass(S: Sheet, cell: number, u: number, v: number, E: number, blunt: boolean): void {
  const hole = blunt ? 0.03 + Math.min(0.12, E / 3000) : 0.012 + Math.min(0.05, E / 40000); // m
  const { nu, nv, cw, ch } = S;
  const i = cell % nu;
  const j = (cell - i) / nu;
  const [di, dj] = [Math.ceil(hole / cw) + 1, Math.ceil(hole / ch) + 1];
  for (let b = Math.max(0, j - dj); b <= Math.min(nv - 1, j + dj); b++) {
    for (let a = Math.max(0, i - di); a <= Math.min(nu - 1, i + di); a++) {
      const c = b * nu + a;
      const away = Math.hypot((a + 0.5) * cw - u, (b + 0.5) * ch - v);
      if (S.mat[c] === GLASS && away < hole + 0.3 * cw * Math.random()) S.hurt(c, SURELY);
    }
  }
  const length = blunt ? 0.12 + Math.min(0.6, E / 600) : 0.1 + Math.min(0.9, E / 2600); // m
  const rays = Math.floor(uniform(7, 13));
  const cracks = glassCracks(u, v, length * uniform(0.7, 1.3), rays);
  for (const ray of cracks.rays) crackGlass(S, ray, 0.0019, 0.95);
  for (const ring of cracks.rings) crackGlass(S, ring, 0.0015, 0.8);
  if (S.bodyKind === 'glass') S.dot(u, v, 0.6 * hole, 0.6); // in a leaf it would stain the wood round its window
}

/** It ends where the glass does. */
function crackGlass(S: Sheet, line: readonly number[], width: number, alpha: number): void {
  for (const run of clipGlass(S, line)) {
    S.crack(run, PARTS_GLASS);
    S.drawLine(run, width, alpha);
  }
}

function breakSolid(S: Sheet, cell: number, u: number, v: number, E: number, blow: Blow): void {
  const { nu, nv, mat, bodyKind } = S;
  const steel = bodyKind === 'steel';
  const frame = bodyKind === 'frame' || mat[cell] === FRAME;
  const harm = E * (steel ? 0.02 : frame ? 0.03 : 0.11) * (blow.frag ? 0.4 : 1) * (blow.blunt ? 0.5 : 1);
  S.hurt(cell, harm);
  const i = cell % nu;
  const j = (cell - i) / nu;
  for (let b = Math.max(0, j - 1); b <= Math.min(nv - 1, j + 1); b++) {
    for (let a = Math.max(0, i - 1); a <= Math.min(nu - 1, i + 1); a++) {
      const c = b * nu + a;
      if (c === cell) continue;
      if (mat[c] !== GLASS) S.hurt(c, 0.45 * harm * Math.random());
      else if (E > 300 && chance(0.3)) S.hurt(c, SURELY);
    }
  }
  S.loosen(cell, 0.35 * harm);
  if (!steel && !frame && E > 150 && chance(0.75)) splitGrain(S, u, v, E);
}

/** Blow upon blow along one line, the leaf splits there. */
function splitGrain(S: Sheet, u: number, v: number, E: number): void {
  for (const line of woodCrack(u, v, 0.05 + Math.min(0.5, E / 4000) * uniform(0.4, 1.4))) {
    S.crack(line, 0.012 * E * uniform(0.6, 1.4));
    S.drawLine(line, 0.0025, 0.7);
  }
}

// ---- pieces

export function queue(door: DoorRecord, kick: Vector3 | null, v: number): void {
  const { pending } = door;
  door.pending = { kick: kick?.clone() ?? pending?.kick ?? null, v: Math.max(v, pending?.v ?? 0) };
}

/** Of the windows of cars only one, the hardest hit: a blast breaks twenty, and nobody sees which came first. */
export function regroup(D: Doors): void {
  if (!D.broken) return;
  D.broken = false;
  let pane: DoorRecord | null = null;
  let hardest = Number.NEGATIVE_INFINITY;
  for (const door of D.doors) {
    if (!door.pending) continue;
    if (door.kind !== 'carglass') {
      regroupOne(D, door);
      continue;
    }
    if (pane) D.broken = true; // one of the two waits
    if (door.pending.v <= hardest) continue;
    pane = door;
    hardest = door.pending.v;
  }
  if (pane) regroupOne(D, pane);
}

function regroupOne(D: Doors, door: DoorRecord): void {
  const { pending } = door;
  if (!pending) return;
  door.pending = null;
  crackWeb(door);
  if (door.sheet.torn) D._restructure(door, pending.kick, pending.v);
}

/** What holds together, and whether anything holds it. */
interface Part extends SheetComponent {
  from: DoorPiece; // it was part of
  hinges: number; // LOWER, UPPER or both
  held: boolean; // by a hinge or a frame
}

const IDS = 254; // that the mask can tell apart

export function restructure(D: Doors, door: DoorRecord, kick: Vector3 | null, kickV: number): void {
  const { sheet, ents, sp } = door;
  if (door.hinge && sheet.bodyKind !== 'steel') cutNecks(D, door);
  sheet.torn = false;
  const parts = findParts(door);
  const heirs = new Map<DoorPiece, Part>(); // the largest part of each piece goes on as that piece
  for (const part of parts) {
    if (part.cells.length > (heirs.get(part.from)?.cells.length ?? 0)) heirs.set(part.from, part);
  }
  const kept = new Set<DoorPiece>();
  let opened = false; // a whole leaf that falls leaves the mask as it was
  for (const part of parts) {
    const { from, cells, held } = part;
    const heir = heirs.get(from) === part;
    const comesLoose = !held && !(heir && from.free);
    const id = heir ? from.pid : freeId(door);
    if (id === 0 || (!held && cells.length < sp.minCells) || (comesLoose && D.loose.length >= MAX_ENTS)) {
      crumble(sheet, cells);
      continue;
    }
    const e = heir
      ? from
      : D._ent(door, cells, { pid: id, hinged: part.hinges > 0, fixed: held && !part.hinges, from });
    kept.add(e);
    const melted = sheet.holes.length > 0; // a hole that grows may take no further cell
    if (heir && (melted || cells.length !== e.cells.length)) D._setCells(e, cells);
    if (held) hang(D, e, part);
    if (!comesLoose) continue;
    opened = true;
    if (heir) {
      D._makeFree(e);
      topple(D, e);
    }
    if (kick) e.free?.v.addScaledVector(kick, kickV * uniform(0.5, 1));
  }
  if (sheet.dirtyMask || opened) D._navChanged(door);
  D._emitKilled(door, null, kick, kickV);
  for (let n = ents.length - 1; n >= 0; n--) if (!kept.has(ents[n])) D._remove(ents[n]);
  if (sheet.dirtyMask && sheet.bodyKind !== 'glass') D.rough.add(door);
  sheet.updateMask();
  for (const e of ents) D._pose(e);
  if (door.kind !== 'carglass') D.busy = true;
}

const PATIENCE = 2; // frames

/** Once a frame. Where a door or pane was hit or regrouped, drawing cracks and edges too would make it twice as long. */
export function waitsToShow(D: Doors): boolean {
  const waits = (D.busy || !hasRoom()) && D.waited < PATIENCE;
  D.busy = false;
  D.waited = waits ? D.waited + 1 : 0;
  return waits;
}

export function drawEdges({ rough }: Doors): void {
  for (const { ents } of rough) ents.forEach(drawEdge);
  rough.clear();
}

function cutNecks(D: Doors, { ents, sheet, sp, kind }: DoorRecord): void {
  let cuts = 0;
  for (const e of ents) if (!e.free) cuts += sheet.necks(e.pid, 3 * sp.minCells);
  if (cuts > 0) D.game.audio.door('break', ents[0].handle, kind, 1.2);
}

/**
 * What stays comes first: what falls takes its angle and its swing from a piece that still hangs. What a frame holds
 * never moves: all that is left of a shattered pane, forty shards and more, stays one piece.
 */
function findParts(door: DoorRecord): Part[] {
  const { sheet, hinge, hp } = door;
  const hanging: Part[] = [];
  const loose: Part[] = [];
  const framed = new Map<DoorPiece, Part>();
  for (const { cells, anchor } of sheet.components()) {
    const from = ownerOf(door, cells[0]); // bonds never heal, so all of it was in one piece before
    if (!from) continue;
    const holds = from.free ? 0 : anchor; // what has fallen never hangs itself back
    const hinges = hinge ? (hp[0] > 0 ? holds & LOWER : 0) | (hp[1] > 0 ? holds & UPPER : 0) : 0;
    const inFrame = !hinge && (holds & FRAME_HELD) > 0;
    const first = inFrame ? framed.get(from) : undefined;
    if (first) {
      for (const c of cells) first.cells.push(c);
      continue;
    }
    const part = { cells, anchor, from, hinges, held: hinges > 0 || inFrame };
    if (inFrame) framed.set(from, part);
    if (part.held) hanging.push(part);
    else loose.push(part);
  }
  return hanging.concat(loose);
}

function ownerOf({ ents, sheet }: DoorRecord, cell: number): DoorPiece | undefined {
  const pid = sheet.owner[cell];
  for (let n = 0; n < ents.length; n++) if (ents[n].pid === pid) return ents[n];
  return undefined;
}

/** Those of pieces that are gone serve again; 0 when there is none. */
function freeId({ ents }: DoorRecord): number {
  for (let id = 1; id <= IDS; id++) if (!ents.some(({ pid }) => pid === id)) return id;
  return 0;
}

/** What fire has cut off is charred all round: the hole takes it in. */
function crumble(S: Sheet, cells: readonly number[]): void {
  const charred = S.burnt !== null && cells.some((c) => isBesideBurn(S, c));
  for (const c of cells) {
    if (charred && S.mat[c] !== GLASS) S.burn(c, SURELY);
    else S.hurt(c, SURELY);
  }
}

/** On one hinge a leaf droops until its tail drags. */
function hang(D: Doors, e: DoorPiece, { hinges, anchor }: Part): void {
  const mask = hinges || LOWER + UPPER;
  e.hasLock = (anchor & LOCK) > 0;
  if (mask !== e.hingeMask) {
    e.hingeMask = mask;
    e.still = false;
    e.sag = mask === UPPER ? -0.04 : mask === LOWER ? -0.03 : 0;
    e.sagPivot = mask === UPPER ? e.h - HINGE_AT : HINGE_AT;
    if (e.sag && e.latched) {
      D._unlatch(e, true);
      e.om += 0.3;
    }
  }
  if (e.latched && !e.hasLock) {
    D._unlatch(e, true);
    e.still = false;
  }
}

// ---- splinters

const MOST = 110; // splinters of one break
const MOST_OF_A_PIECE = 160; // that shatters
const LONGEST = 0.09; // m
const BURST_GAP = 0.1; // s
const CHARCOAL = 0x1d1815;

const at = new Vector3();
const vel = new Vector3();

/** `ent`: whose cells they were; without it, those whose ids they still carry. */
export function emitKilled(
  D: Doors,
  door: DoorRecord,
  ent: DoorPiece | null,
  kick: Vector3 | null,
  kickV: number,
  all: boolean,
): void {
  const { sheet: S, ents } = door;
  const killed = S.killed.splice(0);
  const step = Math.max(1, killed.length / (all ? MOST_OF_A_PIECE : MOST));
  let glass = 0;
  for (let k = 0; k < killed.length; k += step) {
    const c = killed[Math.floor(k)];
    const e = ent ?? ownerOf(door, c) ?? ents[0];
    if (!e) continue;
    const isGlass = S.mat[c] === GLASS;
    if (isGlass) glass++;
    S.center(c, at);
    at.x += uniform(-0.5, 0.5) * S.cw;
    at.y += uniform(-0.5, 0.5) * S.ch;
    at.applyMatrix4(e.M);
    if (!isGlass && chance(0.4)) continue;
    D.pointVel(e, at, vel);
    if (kick) vel.addScaledVector(kick, kickV * uniform(0.4, 1.6));
    const long = Math.max(S.cw, S.ch) * (isGlass ? uniform(0.6, 1.5) * Math.sqrt(step) : 0.5);
    D.shards.spawn(
      at.x,
      at.y,
      at.z,
      vel.x + uniform(-0.6, 0.6),
      vel.y + uniform(0, 0.8),
      vel.z + uniform(-0.6, 0.6),
      Math.min(LONGEST, long),
      isGlass ? GLASS_COL : S.burnt?.[c] ? CHARCOAL : S.prop(S.mat[c]).inner,
      isGlass,
    );
  }
  const { audio, simTime } = D.game;
  if (glass <= 6 || simTime - door.glassSndT < BURST_GAP) return;
  door.glassSndT = simTime;
  audio.impact('glass', at);
}

export function shatter(D: Doors, e: DoorPiece): void {
  const { door, sheet, cells, com, M } = e;
  for (const c of cells) sheet.hurt(c, SURELY); // not as fire does: what still hangs would lose more of its edge
  D._emitKilled(door, e, null, 1, true);
  D.game.audio.impact('glass', at.copy(com).applyMatrix4(M));
  D._remove(e);
  sheet.updateMask();
}
