// amputation.ts: limbs, heads and trunks that come off, and what becomes of the pieces.

import type { Vector3 } from 'three';
import type { SkinBone } from '../shape/body-def';
import type { Creature } from './creature';

export function sever(
  _c: Creature,
  _ci: number,
  _dir: Vector3 | null,
  _speed: number,
  _at: Vector3 | null,
): boolean {
  return false;
}

export function erasePiece(_c: Creature, _d: number, _ox: number, _oy: number, _oz: number): boolean | null {
  return null;
}

export function launchPiece(
  _c: Creature,
  _ci: number,
  _vx: number,
  _vy: number,
  _vz: number,
  _spin: number,
): void {}

/** Whether a skin bone hangs on a severed piece. Both halves of a parted trunk count as the body. */
export function onPiece(c: Creature, bone: SkinBone): boolean {
  const piece = c.rag.detached[c.def.BONE_PARTICLES[bone].at(-1)!];
  return piece !== 0 && piece !== (c.def.CUT_TORSO ?? -1) + 1;
}
