// locks.ts: what holds a leaf: two hinges and a lock, each with hit points.

import { uniform } from '../core/random';
import { LOCK, LOWER, leafZone, UPPER } from './anchors';
import type { Doors } from './doors';
import type { DoorPiece, DoorRecord, Panel } from './records';

/**
 * 0 and 1 are also the hinges' places in door.hp; the lock, 2, has its points in door.lockHP.
 */
const ZONES: Record<number, number> = { [LOWER]: 0, [UPPER]: 1, [LOCK]: 2 };
const DRIFT = 0.4; // rad/s of a leaf whose lock has broken

export function zone(e: Panel, { x, y }: { x: number; y: number }): number {
  if (e.window || e.kind === 'pane') return -1;
  return ZONES[leafZone(e, x, y)] ?? -1;
}

/** Where the lock is; on a leaf without one, the heaviest piece. */
export function handlePiece({ ents }: DoorRecord): DoorPiece | null {
  // Stays null when every piece is free or fixed. Of two equally heavy pieces the first is kept.
  let heaviest: DoorPiece | null = null;
  for (const e of ents) {
    if (e.free || e.fixed) continue;
    if (e.hasLock) return e;
    if (!heaviest || e.mass > heaviest.mass) heaviest = e;
  }
  return heaviest;
}

/**
 * A mask of 3 has both low bits set, so a leaf that hangs by one hinge is not locked shut,
 * whatever its lock says.
 */
export function lockedShut(e: DoorPiece | null): boolean {
  if (!e?.latched || !e.hasLock || e.free || e.hingeMask !== 3) return false;
  const { kind, home, lockHP } = e.door;
  // An unset home.locked means locked for steel and unlocked for the other kinds.
  return lockHP > 0 && (kind === 'steel' ? home.locked !== false : home.locked === true);
}

export function canLatch({ door, hasLock, sag, free, fixed }: DoorPiece): boolean {
  return door.lockHP > 0 && hasLock && sag === 0 && !free && !fixed;
}

export function damage(D: Doors, e: Panel, which: number, amount: number): void {
  if (e.window || e.kind === 'pane' || amount <= 0) return;
  if (which === 2) wearLock(D, e, amount);
  else wearHinge(D, e, which, amount);
}

function wearLock(D: Doors, e: DoorPiece, amount: number): void {
  const { door } = e;
  if (door.lockHP <= 0) return;
  door.lockHP = Math.max(0, door.lockHP - amount);
  if (door.lockHP > 0) return;
  // The lock belongs to the door, so each latched piece is let go and drifts off to a random side.
  // The early return above keeps this to one time per broken lock.
  for (const piece of door.ents) {
    if (!piece.latched) continue;
    piece.latched = false;
    piece.om = uniform(0, 1) < 0.5 ? -DRIFT : DRIFT;
    piece.still = false;
  }
  D.game.audio.door('break', e.handle, door.kind, 1);
  D._navChanged(door);
}

function wearHinge(D: Doors, e: DoorPiece, which: number, amount: number): void {
  const { door } = e;
  // Written as a negation so that an index without hit points, such as the -1 from zone(), stops
  // here too: undefined > 0 is false, but so is undefined <= 0.
  if (!(door.hp[which] > 0)) return;
  door.hp[which] = Math.max(0, door.hp[which] - amount);
  if (door.hp[which] > 0) return;
  D.game.audio.door('break', e.handle, door.kind, 1.5);
  D._restructure(door, null);
}
