// slots.ts: which tile has which slot of the atlases. A tile gets one with its first mark. When the main atlas is full,
// the tile painted longest ago moves to the coarse one; it stays visible, only blurred. The player should not see that
// happen: what lies around them counts as younger.
//
// Work that is queued for a slot lands there at the next flush. Until then the slot changes its owner only together
// with that work, and is free for others only afterwards (`relC`, `relE`).

import { NALL, NSLOT, NSLOT_C } from './atlas';
import type { BloodSurface } from './blood-surface';

export function openSlots(surf: BloodSurface): void {
  surf.slotOwner = new Int32Array(NALL);
  surf.slotT = new Float32Array(NALL);
  surf.slotW = new Float32Array(NALL);
  surf.slotQ = new Uint32Array(NALL);
  surf.slotE = new Float32Array(NALL).fill(1);
  surf.slotX = new Float32Array(NALL);
  surf.slotZ = new Float32Array(NALL);
  freeAll(surf);
}

export function freeAll(surf: BloodSurface): void {
  const downFrom = (last: number, count: number) => Array.from({ length: count }, (_, i) => last - i);
  surf.slotOwner.fill(-1);
  surf.free = downFrom(NSLOT - 1, NSLOT); // the lowest on top
  surf.freeC = downFrom(NALL - 1, NSLOT_C);
  surf.used = 0;
  surf.usedC = 0;
  for (const list of [surf.clears, surf.clearsC, surf.relC, surf.relE]) list.length = 0;
}

/** A slot for the tile pi; `low` asks for the coarse atlas. -1 when all have work waiting. */
export function alloc(surf: BloodSurface, pi: number, low: boolean): number {
  let s = low ? -1 : takeMain(surf);
  if (s < 0) s = allocC(surf);
  if (s < 0) return -1;
  surf.slotW[s] = 0;
  own(surf, s, pi);
  (s < NSLOT ? surf.clears : surf.clearsC).push(s);
  return s;
}

function own(surf: BloodSurface, s: number, pi: number): void {
  surf.slotOwner[s] = pi;
  surf.pt[pi] = s;
  surf._ptMark(pi);
}

function takeMain(surf: BloodSurface): number {
  const s = surf.free.pop();
  if (s !== undefined) {
    surf.used++;
    return s;
  }
  const old = oldest(surf, 0, NSLOT);
  return old >= 0 && surf._demote(old) ? old : -1;
}

/** A slot of the coarse atlas without an owner. In a full one the oldest paint is lost. */
export function allocC(surf: BloodSurface): number {
  const s = surf.freeC.pop();
  if (s !== undefined) {
    surf.usedC++;
    return s;
  }
  const old = oldest(surf, NSLOT, NALL);
  if (old >= 0) forget(surf, old);
  return old;
}

/** Painted longest ago among the slots of an atlas that have an owner and nothing queued. */
function oldest(surf: BloodSurface, from: number, to: number): number {
  const { slotOwner, slotQ, slotT, _flushN } = surf;
  let found = -1;
  let least = Number.POSITIVE_INFINITY;
  for (let s = from; s < to; s++) {
    if (slotT[s] >= least || slotQ[s] === _flushN || slotOwner[s] < 0) continue;
    const t = slotT[s] + spared(surf, s);
    if (t >= least) continue;
    found = s;
    least = t;
  }
  return found;
}

const NEAR = 8; // m
const NEAR_SPARES = 300; // s

/**
 * s that a tile counts as younger, the more the nearer it is, and on a thing that moves. The sun's shadows lie around what
 * the player looks at.
 */
export function spared({ world, slotX, slotZ }: BloodSurface, s: number): number {
  const { x, z } = world.sun.target.position;
  const dx = slotX[s] - x;
  const dz = slotZ[s] - z;
  const far = (dx * dx + dz * dz) / (NEAR * NEAR) || 0; // NaN: it moves
  return far > 1 ? 0 : NEAR_SPARES * (1 - far);
}

/** The tile in slot s loses its paint. */
function forget(surf: BloodSurface, s: number): void {
  const pi = surf.slotOwner[s];
  surf.pt[pi] = -1;
  surf.ptF[pi] = 0;
  surf._ptMark(pi);
  surf.slotOwner[s] = -1;
}

/** Moves the tile of a main slot to the coarse atlas; the slot stays with the caller. */
export function demote(surf: BloodSurface, s: number): boolean {
  const c = surf._allocC();
  if (c < 0) return false;
  move(surf, s, c);
  return true;
}

/** Moves the tile pi from the coarse slot c to a free main one. */
export function promote(surf: BloodSurface, c: number): number {
  const s = surf.free.pop();
  if (s === undefined) return c;
  surf.used++;
  move(surf, c, s);
  surf.slotW[c] = 0;
  surf.relC.push(c);
  return s;
}

function move(surf: BloodSurface, from: number, to: number): void {
  const { slotOwner, slotT, slotW, slotE, slotX, slotZ } = surf;
  surf._queueCopy(from, to);
  slotT[to] = slotT[from];
  slotW[to] = slotW[from];
  slotE[to] = slotE[from];
  slotX[to] = slotX[from];
  slotZ[to] = slotZ[from];
  own(surf, to, slotOwner[from]);
  slotOwner[from] = -1;
}

export function release(surf: BloodSurface, s: number): void {
  surf.slotOwner[s] = -1;
  surf.slotW[s] = 0;
  if (s < NSLOT) {
    surf.free.push(s);
    surf.used--;
  } else {
    surf.freeC.push(s);
    surf.usedC--;
  }
}

/** The tile in slot s is given up: at once, or with the flush that draws what is queued for it. */
export function giveUp(surf: BloodSurface, s: number): void {
  forget(surf, s);
  if (surf.slotQ[s] === surf._flushN) surf.relE.push(s);
  else surf._release(s);
}

/** After a flush. */
export function releaseDrawn(surf: BloodSurface): void {
  for (const s of surf.relC) surf._release(s);
  for (const s of surf.relE) surf._release(s);
  surf.relC.length = 0;
  surf.relE.length = 0;
}
