// morale.ts: when a fighter has had enough, what it does then, and whether it comes back.

import { Vector3 } from 'three';
import { groundBetween, headOf, rootOf } from '../body/creature/points';
import type { Human } from '../body/human/human';
import type { Brain } from '../body/mind/brain';
import { chance } from '../core/random';
import type { Fighter } from './fighter';
import { stopPunches } from './fighter';
import { nearestEnemy } from './foes';
import { bothArms, lookAt, onGuard, turnTo } from './goals';

const head = new Vector3();

/** Below 0 it breaks. */
export function spirit({ phys, brain, loco }: Human, F: Fighter): number {
  // Blood costs nothing down to vf 0.9, fear nothing up to 1.15. With morale 1, pain 1, vf 0.7 and
  // fear 1.4, the sum is 1 - 0.22 - 0.5 - 0.2 = 0.08: just still fighting.
  const blood = 2.5 * Math.max(0, 0.9 - phys.vf);
  const fear = 0.8 * Math.max(0, brain.fear - 1.15);
  return F.morale - 0.22 * phys.perceivedPain - blood - fear - (loco.hop >= 0 ? 0.4 : 0);
}

export function recover(F: Fighter, rate: number, dt: number): void {
  // Never rises above morale0, the fighter's own ceiling.
  F.morale = Math.min(F.morale0, F.morale + rate * dt);
}

export function breakMorale(h: Human, b: Brain, F: Fighter): void {
  const enemy = nearestEnemy(h);
  F.foe = null;
  F.outT = 0;
  stopPunches(h);
  // Only an enemy within 3 m can be surrendered to, and then in 45 % of cases; everybody else
  // runs.
  if (enemy && groundBetween(h, enemy) < 3 && chance(0.45)) {
    F.out = 'surrender';
    onGuard(h, b);
    return;
  }
  run(h, b, F, 1);
  if (enemy) rootOf(enemy, b.threat).setY(1.5);
}

function run(h: Human, b: Brain, F: Fighter, fear: number): void {
  F.out = 'flee';
  // The clock starts again, so somebody who first surrendered has to flee for a full 10 s before
  // coming back.
  F.outT = 0;
  b.knowsThreat = true;
  // A floor, not a setting: somebody already more afraid stays so.
  b.fear = Math.max(fear, b.fear);
  b.repath = 0;
  h.setState('flee');
}

const WATCHED = 6; // m
const GIVEN_UP = 25; // s that it stands there at most

/** Out of the fight. True while it stands with raised hands. */
export function isOut(h: Human, b: Brain, F: Fighter, dt: number): boolean {
  F.outT += dt;
  recover(F, 0.03, dt);
  stopPunches(h);
  const enemy = nearestEnemy(h);
  const d = enemy ? groundBetween(h, enemy) : Number.POSITIVE_INFINITY;
  if (F.out === 'surrender') {
    // The surrender ends in flight when no enemy is left, the nearest is 6 m away or more, or 25 s
    // have passed.
    if (!enemy || d >= WATCHED || F.outT >= GIVEN_UP) {
      run(h, b, F, 0.6);
      return false;
    }
    b.alertT = 1;
    headOf(enemy, head);
    turnTo(h, head);
    lookAt(h, head);
    bothArms(h, 'surrender');
    h.loco.crouch = 0.08;
    return true;
  }
  const fit = h.phys.vf > 0.8 && h.phys.perceivedPain < 1 && b.stamina > 0.5 && F.morale > 0.45;
  // Scaled by dt, the chance doesn't depend on the frame rate: about 0.3 a second, so some 3 s on
  // average once all conditions hold.
  if (F.outT > 10 && d > 10 && fit && chance(0.3 * dt)) comeBack(h, F);
  return false;
}

function comeBack(h: Human, F: Fighter): void {
  F.out = null;
  // Set, not added: a morale of 0.8 falls to 0.5 as well.
  F.morale = 0.5;
  F.act = 'circle';
  F.cd = 1;
  h.setState('alert');
}

/** Hit by anything at all. */
export function fightOnHit({ fx, brain }: Human): void {
  if (!fx) return;
  fx.morale -= fx.committed ? 0.05 : 0.22;
  // From calm, hits bring fear to 0.8, 1.0, 1.2 and so on up to 1.5. Only above 1.15 does spirit
  // subtract it, so the third hit is the first whose fear costs anything there.
  brain.fear = Math.min(1.5, Math.max(0.6, brain.fear) + 0.2);
}
