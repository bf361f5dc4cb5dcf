// blast.ts: an explosion near doors and panes: it breaks them, tears open hinges and latches, and throws what has come
// loose.

import { Matrix4, Vector3 } from 'three';
import { clamp } from '../core/maths';
import { either, uniform } from '../core/random';
import { ANY_WAY } from '../fx/blood/mark';
import { shatterRange, smashNear } from './blast-car-glass';
import type { Doors } from './doors';
import { markSoot } from './leaf-marks';
import type { DoorPiece, DoorRecord, MapWindow, Panel } from './records';
import { FRAME, GLASS } from './sheet/materials';
import type { Sheet } from './sheet/sheet';
import { crackWindow } from './window-cracks';

/** kPa at so many metres. */
export type Overpressure = (d: number) => number;

const FAR = 12; // m: nothing is pushed from here on,
const FELT = 4; // kPa, nor below this
const BREAKS = 6; // kPa from which it harms the panel itself
const CRACKS = 25; // kPa from which long cracks run through it
const CELL_AREA = 0.0016; // m2, to which the harm to a cell belongs
const FASTEST = 6; // m/s that a blast gives a piece
const BLACKENS = 1.6; // m

const from = new Vector3(); // where it went off, on the panel that is looked at,
const near = new Vector3(); // and the nearest point of that
const at = new Vector3();

export function blast(D: Doors, centre: Readonly<Vector3>, OP: Overpressure): void {
  for (const turn of blastInTurns(D, centre, OP)) turn();
}

/**
 * The same as pieces of work, one for each door or pane, the nearest first: a burst tank harms ten thousand cells of them.
 * Each is done with its door, or the push would be lost where a second explosion comes between.
 */
export function blastInTurns(D: Doors, centre: Readonly<Vector3>, OP: Overpressure): (() => void)[] {
  const shatters = shatterRange(OP);
  const struck = D.doors.map((door) => ({
    door,
    r: Math.max(0.05, Math.min(...door.ents.map((e) => toNearest(e, centre)))),
  }));
  return [
    () => crackWindows(D, centre, OP),
    ...struck
      .filter(({ r }) => OP(r) >= FELT)
      .sort((a, b) => a.r - b.r)
      .map(({ door }) => {
        const where = followed(door, centre);
        return () => strike(D, door, where(), OP, shatters);
      }),
  ];
}

const toCar = new Matrix4();

/** Where it went off as seen from the panel, whenever its turn comes: a vehicle drives on with its panes. */
function followed({ attach }: DoorRecord, centre: Readonly<Vector3>): () => Readonly<Vector3> {
  if (!attach) return () => centre;
  const beside = centre.clone().applyMatrix4(toCar.copy(attach.mat).invert());
  return () => beside.clone().applyMatrix4(attach.mat);
}

function strike(
  D: Doors,
  door: DoorRecord,
  centre: Readonly<Vector3>,
  OP: Overpressure,
  shatters: number,
): void {
  const pressed = [...door.ents];
  for (const e of pressed) press(D, e, centre, OP);
  if (door.kind === 'carglass') smashNear(D, door, centre, OP, shatters);
  else breakUp(D, door, centre, OP);
  for (const e of door.ents) if (!e.fixed) hurl(D, e);
  for (const e of pressed) e.blastN = e.blastP = null; // of those that are gone, too: a reset brings them back
  door.blastN = null;
}

/** m from there to the piece; writes `from` and `near`. */
function toNearest({ inv, bx0, by0, bx1, by1, t }: Panel, centre: Readonly<Vector3>): number {
  from.copy(centre).applyMatrix4(inv);
  near.set(clamp(from.x, bx0, bx1), clamp(from.y, by0, by1), clamp(from.z, -t / 2, t / 2));
  return from.distanceTo(near);
}

/** The same to the plane in which its cells lie. */
function toCells(e: Panel, centre: Readonly<Vector3>): number {
  toNearest(e, centre);
  return from.distanceTo(near.setZ(0));
}

function crackWindows(D: Doors, centre: Readonly<Vector3>, OP: Overpressure): void {
  for (const e of D.windows) crackAround(D, e, pressureOn(e, centre, OP));
}

/** kPa where it is nearest; writes `from` and `near`. */
function pressureOn(e: Panel, centre: Readonly<Vector3>, OP: Overpressure): number {
  const r = toNearest(e, centre);
  return r > FAR ? 0 : OP(Math.max(0.05, r));
}

function crackAround(D: Doors, e: MapWindow, P: number): void {
  if (P <= 12) return;
  const { x, y } = near;
  for (let n = Math.min(5, Math.ceil(P / 40)); n > 0; n--) {
    const u = clamp(x + uniform(-0.4, 0.4), 0.05, e.w - 0.05);
    const v = clamp(y + uniform(-0.3, 0.3), 0.05, e.h - 0.05);
    crackWindow(D, e, u, v, 25 * P);
  }
}

// ---- the push

/** Notes how it will be pushed, once it is known what is left of it. */
function press(D: Doors, e: DoorPiece, centre: Readonly<Vector3>, OP: Overpressure): void {
  if (e.removed) return; // it fell apart when its neighbour's hinge broke
  const P = pressureOn(e, centre, OP);
  if (P < FELT) return;
  const r = from.distanceTo(near);
  const { bx0, by0, bx1, by1, mass, com, M, door, t } = e;
  const { x: u, y: v } = near;
  const side = from.z >= 0 ? 1 : -1; // of the panel where it went off
  const facing = Math.min(1, Math.abs(from.z - near.z) / Math.max(0.05, r) + 0.25);
  const J = Math.min(FASTEST * mass, 1.2 * P * (bx1 - bx0) * (by1 - by0) * facing); // N s: 1.2 ms of it
  e.blastN = new Vector3(0, 0, -side).transformDirection(M);
  e.blastJ = J;
  e.blastP = new Vector3((com.x + u) / 2, (com.y + v) / 2, 0).applyMatrix4(M);
  if (r < BLACKENS) {
    at.set(u, v, (side * t) / 2);
    markSoot(D, e, at, from.set(0, 0, side), 0.55 * (BLACKENS - r), 0.7, 0.4, ANY_WAY);
  }
  if (!e.free && !e.fixed && e === door.ents[0]) tearOpen(D, e, P, J, u < e.w / 2);
}

function tearOpen(D: Doors, e: DoorPiece, P: number, J: number, atHinges: boolean): void {
  const { door, sp, kind } = e;
  const harm = P * sp.blastK;
  D.damage(e, 2, 1.1 * harm);
  for (const hinge of [0, 1]) D.damage(e, hinge, (atHinges ? 1.2 : 0.8) * harm);
  if (J <= 2 * sp.latchJ && (P <= 60 || kind === 'steel')) return;
  for (const piece of door.ents) {
    if (!piece.latched || piece.free || D._lockedShut(piece)) continue;
    D._unlatch(piece, true);
    piece.still = false;
  }
}

const way = new Vector3();

function hurl(D: Doors, e: DoorPiece): void {
  const { door, mass, free, blastN, com, M } = e;
  const dir = blastN ?? door.blastN;
  if (!dir) return;
  const share = blastN ? e.blastJ : (door.blastJ * mass) / Math.max(1, door.ents[0].mass);
  const J = Math.min(FASTEST * mass, share); // of what was pushed as a whole, only a part may be left
  if (!free) {
    const { x, y, z } = e.blastP ?? at.copy(com).applyMatrix4(M);
    D.impulse(e, x, y, z, J * dir.x, J * dir.y, J * dir.z);
    return;
  }
  const dv = J / mass; // m/s
  free.rest = 0;
  free.v.addScaledVector(dir, dv);
  free.v.y += Math.min(3, 0.2 * dv);
  const spin = Math.min(14, 3 * dv) / 2; // rad/s
  free.w.add(way.set(uniform(-spin, spin), uniform(-spin, spin), uniform(-spin, spin)));
}

// ---- the panel

function breakUp(D: Doors, door: DoorRecord, centre: Readonly<Vector3>, OP: Overpressure): void {
  const { sheet: S, ents } = door;
  const P = OP(Math.max(0.05, Math.min(...ents.map((e) => toCells(e, centre))))); // kPa where it is nearest
  if (P < BREAKS) return;
  const nearest = harmCells(S, ents, centre, OP);
  if (nearest < 0) return;
  if (P > CRACKS) crackFrom(S, nearest, P);
  const [first] = ents;
  const { M } = ents.find(({ pid }) => pid === S.owner[nearest]) ?? first;
  const push = first.blastN ?? S.center(nearest, new Vector3()).applyMatrix4(M).sub(centre).normalize();
  door.blastN = push;
  door.blastJ = first.blastN ? first.blastJ : 0;
  D._restructure(door, push, Math.min(4, P / 60));
}

/** The cell that is nearest to it; -1 where nothing is left. */
function harmCells(
  S: Sheet,
  ents: readonly DoorPiece[],
  centre: Readonly<Vector3>,
  OP: Overpressure,
): number {
  const area = (S.cw * S.ch) / CELL_AREA;
  const shards = S.mat.includes(GLASS) ? scatterShards(S) : [];
  let nearest = -1;
  let least = Number.POSITIVE_INFINITY;
  for (const e of ents) {
    from.copy(centre).applyMatrix4(e.inv);
    for (const c of e.cells) {
      if (!S.alive[c]) continue;
      const r = S.center(c, at).distanceTo(from);
      if (r < least) {
        least = r;
        nearest = c;
      }
      const P = OP(Math.max(0.05, r));
      if (S.mat[c] !== GLASS) S.hurt(c, P * softness(S, c) * area * (0.4 + 1.2 * Math.random() ** 2));
      else if (P > 7 && holds(shards, at) < (P - 7) / 40) S.hurt(c, 1e9);
    }
  }
  return nearest;
}

/** What glass breaks into: single cells would leave a sieve. */
interface Shard {
  u: number;
  v: number;
  holds: number; // 0..1
}

const SHARD_AREA = 0.015; // m2

/** From the left to the right. */
const scatterShards = ({ w, h }: Sheet): Shard[] =>
  Array.from({ length: Math.ceil((w * h) / SHARD_AREA) }, () => ({
    u: uniform(0, w),
    v: uniform(0, h),
    holds: Math.random(),
  })).sort((a, b) => a.u - b.u);

/** How well the shard holds to which the point belongs: thousands of cells ask, and look only as far as need be. */
function holds(shards: readonly Shard[], { x, y }: Vector3): number {
  let right = 0;
  for (let end = shards.length; right < end; ) {
    const middle = (right + end) >> 1;
    if (shards[middle].u < x) right = middle + 1;
    else end = middle;
  }
  let left = right - 1;
  let nearest = shards[0];
  let least = Number.POSITIVE_INFINITY;
  for (;;) {
    const toLeft = left >= 0 ? x - shards[left].u : Number.POSITIVE_INFINITY;
    const toRight = right < shards.length ? shards[right].u - x : Number.POSITIVE_INFINITY;
    const across = Math.min(toLeft, toRight);
    if (across ** 2 >= least) return nearest.holds;
    const shard = shards[toLeft < toRight ? left-- : right++];
    const d = across ** 2 + (shard.v - y) ** 2;
    if (d >= least) continue;
    least = d;
    nearest = shard;
  }
}

/** Hit points for each kPa. */
function softness({ bodyKind, mat }: Sheet, c: number): number {
  if (bodyKind === 'steel') return 0.012;
  return bodyKind === 'frame' || mat[c] === FRAME ? 0.09 : 0.06;
}

const CRACK_STEP = 0.04; // m

/** In wood they run along the grain. */
function crackFrom(S: Sheet, cell: number, P: number): void {
  const { bodyKind, cw, ch } = S;
  const { x, y } = S.center(cell, at);
  const longest = Math.min(1.8, 0.2 + P / 300); // m
  const strain =
    P * (bodyKind === 'steel' ? 0.05 : bodyKind === 'frame' ? 0.4 : 0.35) * Math.sqrt((cw * ch) / CELL_AREA);
  for (let n = Math.min(10, Math.round(P / 40)); n > 0; n--) {
    const grain = either(-1, 1) * (Math.PI / 2) + uniform(-0.65, 0.65);
    let a = bodyKind === 'wood' ? grain : uniform(0, 2 * Math.PI);
    const line = [x, y];
    for (let left = longest * uniform(0.4, 1.2); left > 0; left -= CRACK_STEP) {
      a += uniform(-0.25, 0.25);
      const k = line.length;
      line.push(line[k - 2] + CRACK_STEP * Math.cos(a), line[k - 1] + CRACK_STEP * Math.sin(a));
    }
    S.crack(line, strain * uniform(0.5, 1.5));
    S.drawLine(line, 0.002, 0.5);
  }
}
