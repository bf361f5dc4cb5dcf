// moves.ts: how people who help walk up and look at their work.

import type { Vector3 } from 'three';
import type { Human } from '../../body/human/human';

/** Returns whether it is there, and then stands. */
export function walk(h: Human, to: Vector3, speed: number, arrive: number): boolean {
  const there = h.brain._steer(to, speed, arrive);
  if (there) h.want.set(0, 0, 0);
  return there;
}

export function look({ loco }: Human, point: Vector3): void {
  loco.look.copy(point);
  loco.lookActive = true;
}

export function faceTo(h: Human, { x, z }: { x: number; z: number }): void {
  const { root } = h.loco;
  h.face = Math.atan2(x - root.x, z - root.z);
}
