// goals.ts: what a mind asks of its body, as far as several behaviours ask for the same.

import type { Vector3 } from 'three';
import type { Creature } from '../../creature/creature';
import { rootOf } from '../../creature/points';
import type { Animal } from '../animal';

export function clearGoals({ loco, want }: Animal): void {
  want.set(0, 0, 0);
  loco.lookActive = false;
  loco.headDown = loco.crouch = 0;
}

export function lookAt({ loco }: Animal, p: Vector3): void {
  loco.look.copy(p);
  loco.lookActive = true;
}

/** At `over` m above the ground that the animal stands on. */
export function lookOver({ loco }: Animal, { x, z }: { x: number; z: number }, over: number): void {
  loco.look.set(x, loco.root.y + over, z);
  loco.lookActive = true;
}

export function watch(a: Animal, c: Creature, over: number): void {
  rootOf(c, a.loco.look);
  lookOver(a, a.loco.look, over);
}

/** m from the root to the muzzle on the ground. */
export const muzzleDown = ({ loco }: Animal): number => 0.8 * loco.Z.len;

export function turnTo(a: Animal, { x, z }: { x: number; z: number }): void {
  a.face = Math.atan2(x - a.loco.root.x, z - a.loco.root.z);
}
