// treatment.ts: what brings a patient back: defibrillator, returning heartbeat and drugs.

import { chance } from '../../core/random';
import type { Physiology, Step } from './physiology';

const SHOCKABLE_FOR = 420; // s of arrest

export function shockable(p: Physiology): boolean {
  // Suffocation leaves a heart that stands still, not one that flutters.
  const flutters = p.deathCause !== 'hypoxia' && !p._vfGone;
  return p.cardiacArrest && p.revivable && p.arrestT < SHOCKABLE_FOR && flutters;
}

export function shock(p: Physiology): boolean {
  if (!shockable(p)) return false;
  const prepared = p._cprAcc > 20 ? 1.25 : 0.7;
  const odds = (0.55 - p.arrestT / 900) * prepared * (1 + 0.35 * p.epi);
  if (chance(odds)) {
    rosc(p);
    return true;
  }
  if (chance(0.15)) p._vfGone = true;
  return false;
}

/** Return of spontaneous circulation. The brain keeps whatever harm it took. */
export function rosc(p: Physiology): void {
  p.cardiacArrest = false;
  p.dead = false;
  p.deathCause = '';
  p._arrestTimer = 0;
  p.hypoxT = 0;
  p.arrestT = 0;
  p._cprAcc = 0;
  p._vfGone = false;
  p.hr = 110;
  p.map = Math.max(p.map, 55);
  p.brainO2 = Math.max(p.brainO2, 1.5);
  p.heart = Math.max(p.heart, 0.5);
  p.roscN++;
}

export function giveAnalgesic(p: Physiology): void {
  p.analgesia = 1;
  p.pain *= 0.35;
  p.painBase *= 0.7;
}

/** Tranexamic acid firms up the clots there are and speeds up new ones. */
export function giveTXA(p: Physiology): void {
  p.txa = 1;
  for (const injury of p.injuries) {
    if (injury.bleed <= 0) continue;
    const firmer = injury.type === 'artery' ? 0.15 : 0.4;
    const clot = Math.min(0.97, injury.clot + firmer * (1 - injury.clot));
    injury.clot = Math.max(injury.clot, clot); // a second dose must not open what the first one closed
  }
}

export function giveSedative(p: Physiology): void {
  p.sedation = 1;
  p.adrenaline *= 0.4;
}

/** Each full dose wears off evenly, in as many seconds. */
export function wearOff(p: Physiology, { dt }: Step): void {
  p.analgesia = Math.max(0, p.analgesia - dt / 1200);
  p.txa = Math.max(0, p.txa - dt / 1800);
  p.epi = Math.max(0, p.epi - dt / 240);
  p.sedation = Math.max(0, p.sedation - dt / 60);
}
