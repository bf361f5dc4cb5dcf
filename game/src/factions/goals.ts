// goals.ts: what a fighter asks of its body in a frame.

import type { Vector3 } from 'three';
import type { Human } from '../body/human/human';
import type { Brain } from '../body/mind/brain';
import type { ArmMode } from '../body/motion/locomotion';

/** The body is the fight's: its mind stays out of it for now. */
export function onGuard(h: Human, b: Brain): void {
  if (h.state !== 'alert') h.setState('alert');
  b.alertT = 1;
  b.calmT = 0; // or it would calm down and be called back in every frame
}

export function lookAt({ loco }: Human, at: Vector3): void {
  loco.look.copy(at);
  loco.lookActive = true;
}

/** And stays turned there. Returns the heading, rad. */
export function turnTo(h: Human, at: Vector3): number {
  const { root } = h.loco;
  const heading = Math.atan2(at.x - root.x, at.z - root.z);
  h.face = heading;
  h.faceLock = true;
  return heading;
}

export function bothArms({ loco }: Human, mode: ArmMode): void {
  loco.armMode[0] = loco.armMode[1] = mode;
}

export const stand = ({ want }: Human): Vector3 => want.set(0, 0, 0);

/** Nothing that was swung, thrown or struck goes on. */
export function dropBlows({ fx, loco, wpn }: Human): void {
  if (fx) fx.pt[0] = fx.pt[1] = -1;
  loco.punch[0] = loco.punch[1] = 0;
  loco.swing = loco.throwT = -1;
  if (!wpn) return;
  wpn.swing = wpn.throwT = -1;
  wpn.aimT = 0;
}
