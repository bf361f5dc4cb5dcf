// truce.ts: a ceasefire: both sides keep apart, and wait.

import { Vector3 } from 'three';
import { groundBetween, headOf } from '../body/creature/points';
import type { Human } from '../body/human/human';
import type { Brain } from '../body/mind/brain';
import { lowReady } from '../weapons/carried/holding';
import { retrieve } from '../weapons/carried/pick-up';
import type { Fighter } from './fighter';
import { nearestEnemy } from './foes';
import { bothArms, dropBlows, lookAt, onGuard, stand, turnTo } from './goals';

const WATCHED = 9; // m
const TOO_NEAR = 3;

const head = new Vector3();

/**
 * False only for somebody who flees, whose state is left untouched; for all others the truce takes
 * over the frame.
 */
export function truceTick(h: Human, b: Brain, F: Fighter, dt: number): boolean {
  if (F.out === 'flee') return false;
  F.out = null;
  dropBlows(h);
  onGuard(h, b);
  const enemy = nearestEnemy(h);
  // 99 stands for nobody there, well beyond WATCHED.
  const d = enemy ? groundBetween(h, enemy) : 99;
  bothArms(h, h.wpn?.kind === 'bat' && !h.wpn.dropped ? 'bat' : 'swing');
  // Fetching a weapon goes before standing and watching, and ends the frame's work here.
  if (retrieve(h, b, dt, d)) return true;
  stand(h);
  if (!enemy || d >= WATCHED) {
    lowReady(h);
    b._idleGaze(dt, h.loco.root);
    return true;
  }
  headOf(enemy, head);
  lookAt(h, head);
  const a = turnTo(h, head);
  lowReady(h, head);
  // Steps straight backwards at 0.9 m/s, still facing the enemy; it must follow stand(), as it
  // sets `want` for this frame.
  if (d < TOO_NEAR) h.want.set(-Math.sin(a), 0, -Math.cos(a)).multiplyScalar(0.9);
  return true;
}
