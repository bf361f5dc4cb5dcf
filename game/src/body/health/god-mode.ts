// god-mode.ts: what the physiology makes up for while nobody can die.

import { S } from '../../core/settings';
import type { DeathCause, Physiology } from './physiology';

/** With what did this to them, nobody lives on once people can die again. */
const FOR_GOOD: readonly DeathCause[] = ['decapitation', 'transection', 'crush'];

/** They should have died of it. */
export function putOff(p: Physiology, cause: DeathCause): void {
  if (FOR_GOOD.includes(cause)) p._godOwed = cause;
}

/** People can die again. */
export function letDie(p: Physiology): void {
  p._godOn = false;
  if (p._godOwed) p.kill(p._godOwed);
  p._godOwed = '';
}

/** Hurt, but alive and awake. Whoever was dead when that began stays dead. */
export function keepAlive(p: Physiology): void {
  if (!p._godOn) {
    p._godOn = true;
    p._godSkip = p.dead;
  }
  if (p._godSkip) return;
  p.dead = false;
  p.killed = false;
  p.cardiacArrest = false;
  p.brainHit = false;
  p.arrestT = 0;
  p._arrestTimer = 0;
  p.hypoxT = 0;
  p.brainDamage = 0;
  p.concuss = 0;
  p.ataxia = 0;
  p.convulse = 0;
  p.breathDrive = Math.max(1, p.breathDrive);
  p.heart = Math.max(0.8, p.heart);
  p.blood = Math.max(0.9 * p.volume, p.blood);
  p.brainO2 = S.physio.brainO2Reserve;
  p.spo2 = Math.max(95, p.spo2);
  p.conscious = 1;
}
