// drill.ts: what every duty of an officer is made of: to draw the right weapon, to aim, to walk up, to call out.

import type { Vector3 } from 'three';
import type { Human } from '../body/human/human';
import { isPerson } from '../body/human/person';
import { bothArms, lookAt, turnTo } from '../factions/goals';
import { equip } from '../weapons/carried/equip';
import { canHold } from '../weapons/carried/grip';
import { lowReady } from '../weapons/carried/holding';
import type { CopState, CopTask } from './officer';

const SWAP = 0.5; // s

/** Whether he has that weapon ready in his hand. Draws it otherwise. */
export function hold(h: Human, cop: CopState, kind: 'glock' | 'taser'): boolean {
  const { wpn } = h;
  if (wpn?.kind === kind && !wpn.dropped) {
    if (wpn.worn) cop.swapT = SWAP;
    wpn.worn = false;
    return cop.swapT <= 0;
  }
  if (!canHold(h)) return false;
  dropShot(h, cop);
  equip(h, kind);
  cop.swapT = SWAP;
  return false;
}

/** Both hands are needed. */
export function holster({ wpn }: Human): void {
  if (wpn && !wpn.dropped) wpn.worn = true;
}

/** Lets go of the cartridge that he has fired. */
export function dropShot(h: Human, cop: CopState): void {
  h.game.taser.npcDrop(cop.tz);
  cop.tz = null;
}

/** True in the first frame of a job. */
export function take(cop: CopState, task: CopTask, target: Human | null): boolean {
  const anew = cop.task !== task || cop.target !== target;
  cop.task = task;
  cop.target = target;
  if (anew) cop.jobT = 0;
  return anew;
}

export function aimAt(h: Human, p: Vector3): void {
  bothArms(h, 'aim');
  h.loco.aimRifle = false;
  h.loco.aimPt.copy(p);
  turnTo(h, p);
  lookAt(h, p);
}

/** Muzzle down, eyes on it. */
export function watch(h: Human, p: Vector3): void {
  lowReady(h, p);
  turnTo(h, p);
  lookAt(h, p);
}

/** Calls out when it is time again; null: only waits. `pause`: s until the next. */
export function shout(
  h: Human,
  cop: CopState,
  dt: number,
  what: 'taser' | 'staydown' | null,
  pause = 0,
): void {
  if (what && cop.sayT <= 0) {
    cop.sayT = pause;
    h.game.scenario?.say?.(h, what);
  }
  cop.sayT = Math.max(0, cop.sayT - dt);
}

/** Keeps somebody on the ground for so many seconds more. */
export function holdDown(s: Human, seconds: number): void {
  s.holdDown = Math.max(s.holdDown ?? 0, s.time + seconds);
}

/** Whether he has decided anything of late: not once he is down. */
const isOnDuty = ({ time }: Human, { onDutyT }: CopState): boolean => time - onDutyT < 0.2;

/** Whether some officer is still at it with somebody who stands with his back to him. */
export function isHeld(s: Human): boolean {
  for (const o of s.game.creatures) {
    if (isPerson(o) && o.cop?.cuffingS === s && s.cuffing === o.loco.root && isOnDuty(o, o.cop)) return true;
  }
  return false;
}

/** Whether another officer has that job. */
export function isTaken(h: Human, s: Human, task: CopTask): boolean {
  for (const o of h.game.creatures) {
    if (o === h || !isPerson(o) || o.cop?.task !== task || o.cop.target !== s) continue;
    if (isOnDuty(o, o.cop)) return true;
  }
  return false;
}

/** Whether hands other than his own are putting the cuffs on. */
export const isInHands = (h: Human, s: Human): boolean => !!s.cuffing && s.cuffing !== h.loco.root;
