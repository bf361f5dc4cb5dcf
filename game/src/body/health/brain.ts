// brain.ts: oxygen for the brain, and with it consciousness and brain death.

import { clamp01, smoothstep } from '../../core/maths';
import { chance } from '../../core/random';
import { S } from '../../core/settings';
import type { Physiology, Step } from './physiology';

const ENOUGH = 0.55; // share of the normal oxygen supply that keeps a brain going
const STARVED = 0.2; // below it, an exhausted brain dies off
const RECOVERY_WINDOW = 600; // s after which a suffocated heart no longer starts under compressions
const RECOVERY_RATE = 0.02; // 1/s

export function supplyBrain(p: Physiology, { dt, neck, cpr }: Step): void {
  const perfusion = clamp01((p.map - 22) / 45) * (1 - 0.85 * neck) * Math.max(0.04, 1 - p._steal);
  const delivery = perfusion * clamp01((p.spo2 - 30) / 60);

  if (delivery < ENOUGH) {
    const want = (ENOUGH - delivery) / ENOUGH;
    p.brainO2 = Math.max(0, p.brainO2 - want * dt * (1 - 0.8 * cpr));
  } else {
    p.brainO2 = Math.min(S.physio.brainO2Reserve, p.brainO2 + (delivery - ENOUGH) * dt * 0.6);
  }
  if (p.brainO2 <= 0 && delivery < STARVED && !S.debug.godMode) {
    p.brainDamage = Math.min(1, p.brainDamage + (dt / S.physio.brainDeathTime) * (1 - 0.7 * cpr));
  }

  if (cpr > 0 && recoversUnderCpr(p) && chance(dt * RECOVERY_RATE * cpr)) p.rosc();
  checkDeath(p);
}

// A heart that stopped for want of oxygen, not through a fault of its own, may start again once blood moves.
function recoversUnderCpr(p: Physiology): boolean {
  return p.deathCause === 'hypoxia' && p.revivable && p.arrestT < RECOVERY_WINDOW && p._cprAcc > 15;
}

function checkDeath(p: Physiology): void {
  if (p.brainDamage >= 1 && !p.dead) {
    p.dead = true;
    p.cardiacArrest = true;
    if (!p.deathCause) p.deathCause = 'hypoxia';
  }
  if (p.cardiacArrest && p.brainO2 <= 0) p.dead = true;
}

/** Fainting is quick, waking is slow. */
export function checkConsciousness(p: Physiology, { dt, vf }: Step): void {
  const fed = smoothstep(0, 0.45 * S.physio.brainO2Reserve, p.brainO2);
  const capped = Math.min(fed, 1 - 1.6 * p.brainDamage, 0.35 + 1.1 * vf, 1 - p.concuss);
  const c = p.brainHit || p.dead ? 0 : Math.max(0, capped);
  p.concuss = Math.max(0, p.concuss - 0.035 * dt);
  p.conscious += (c - p.conscious) * Math.min(1, (c < p.conscious ? 6 : 0.4) * dt);
}
