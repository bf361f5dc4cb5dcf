// circulation.ts: blood pressure, heartbeat and the moment the heart gives up.

import { S } from '../../core/settings';
import type { Physiology, Step } from './physiology';

export const NORMAL_PRESSURE = 93; // mmHg
const COMPRESSION_OUTPUT = 0.28; // of a beating heart's, through chest compressions
const ARREST_AFTER = 8; // s of failed circulation
const ARREST_AFTER_HYPOXIA = 150; // s under HYPOXIC saturation: the heart slows for minutes before it stops
const HYPOXIC = 30; // %

/** Moves blood pressure and heart rate on. */
export function circulate(p: Physiology, { dt, vf, cpr }: Step): void {
  if (cpr > 0) p._cprAcc += dt;
  const pump = p.cardiacArrest ? COMPRESSION_OUTPUT * cpr : p.heart;
  const pressure = NORMAL_PRESSURE * pump * volumeFactor(vf) * (1 + 0.08 * p.adrenaline);
  p.map += (pressure - p.map) * Math.min(1, 1.5 * dt);

  if (p.cardiacArrest) p.hr -= p.hr * Math.min(1, 3 * dt);
  else p.hr += (Math.min(185, wantedRate(p, vf)) - p.hr) * Math.min(1, 0.8 * dt);
}

/** How well the vessels hold the pressure: untouched by a loss of 15 %, gone at 70 %. */
function volumeFactor(vf: number): number {
  if (vf >= 0.85) return 1;
  if (vf >= 0.7) return 0.85 + (vf - 0.7);
  if (vf >= 0.6) return 0.55 + (vf - 0.6) * 3;
  if (vf >= 0.45) return 0.2 + ((vf - 0.45) / 0.15) * 0.35;
  return Math.max(0, ((vf - 0.3) / 0.15) * 0.2);
}

function wantedRate(p: Physiology, vf: number): number {
  let rate = 72 + 45 * p.adrenaline + Math.min(95, 260 * (1 - vf)) + Math.min(20, 8 * p.pain);
  if (p.map < 35) rate = 40 + p.map; // an empty heart slows before it stops
  if (p.spo2 < 60) rate *= 0.6 + p.spo2 / 150;
  if (p.hypoxT > 0) rate *= Math.max(0.2, 1 - p.hypoxT / 170);
  if (p.faceUnder) rate *= 0.8 + 0.15 * p.exertion; // diving reflex
  return rate;
}

/** The visible heartbeat keeps real time, however fast the body's clocks run. */
export function pulse(p: Physiology, { dt, dtReal }: Step): void {
  p.beatPulse *= Math.exp(-9 * dt);
  if (p.hr <= 1) return;
  p.beat += (dtReal * p.hr) / 60;
  if (p.beat >= 1) {
    p.beat -= 1;
    p.beatPulse = 1;
  }
}

export function checkArrest(p: Physiology, { dt, vf }: Step): void {
  if (!p.cardiacArrest && !S.debug.godMode) {
    const failing = p.heart < 0.12 || p.map < 12 || vf < 0.32;
    p._arrestTimer = Math.max(0, p._arrestTimer + (failing ? dt : -dt));
    if (p._arrestTimer > ARREST_AFTER) arrest(p, 'arrest');
    p.hypoxT = Math.max(0, p.hypoxT + (p.spo2 < HYPOXIC ? dt : -3 * dt));
    if (p.hypoxT > ARREST_AFTER_HYPOXIA) arrest(p, 'hypoxia');
  }
  if (p.cardiacArrest) p.arrestT += dt;
}

function arrest(p: Physiology, cause: 'arrest' | 'hypoxia'): void {
  p.cardiacArrest = true;
  if (!p.deathCause) p.deathCause = cause;
}
