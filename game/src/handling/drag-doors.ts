// drag-doors.ts: the wand takes hold of door leaves and of what is left of them.

import type { Vector3 } from 'three';
import type { DoorPiece } from '../doors/records';
import type { Game } from '../game';

export interface DoorGrab {
  d: DoorPiece;
  readonly lp: Vector3; // where it is held, on the panel
  dist: number; // m from the eye
}

const SHOVE = { steel: 160, other: 60 }; // N s

/** What nothing holds fast, within `reach` m. */
export function pickDoor({ doors }: Game, eye: Vector3, ahead: Vector3, reach: number): DoorGrab | null {
  const hit = doors?.raycast(eye, ahead, reach);
  if (!hit || hit.door.fixed) return null;
  return { d: hit.door, lp: hit.lp.clone(), dist: hit.t };
}

/** Away from the player, at the point that is held. */
export function shoveDoor({ doors }: Game, { d }: DoorGrab, at: Vector3, ahead: Vector3): void {
  const J = d.kind === 'steel' ? SHOVE.steel : SHOVE.other;
  doors?.impulse(d, at.x, at.y, at.z, J * ahead.x, J * ahead.y, J * ahead.z);
}
