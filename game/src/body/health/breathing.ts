// breathing.ts: breath, oxygen and drowning. The body lives on a store of oxygen that every breath refills.
// Under water the breath is held until carbon dioxide forces a gasp; the water that it draws in keeps the
// oxygen down even after a rescue. The heart holds out for minutes longer.

import { smoothstep } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Physiology, Step } from './physiology';

export type DrownStage =
  | ''
  | 'arrest'
  | 'hypoxic'
  | 'recovering'
  | 'laryngospasm'
  | 'aspirating'
  | 'breathhold'
  | 'coughing'
  | 'surface';

const EDEMA_TIME = 240; // s for a burnt airway to swell shut
const RESTING_USE = 0.25 / 60; // l/s of oxygen
const RESTING_STORE = 0.71; // l, the store of quiet breathing
const FLOODED = 3.5; // ml of water per kg that let almost no oxygen through
const TICKLES = 5; // ml of water that make a person cough
const ABSORBED = 0.1; // ml/s of the rest, taken up by the blood
const FULL_OF_WATER = 22; // ml per kg that fill lungs and airway

const HOLDS = 1.5 / S.sim.physicsHz; // s

/**
 * Ropes and wheels press in the substeps of physics. In slow motion and on fast displays there are frames without one:
 * nobody draws breath in between.
 */
export function press(p: Physiology, step: Step): void {
  p._pressT += step.dtReal;
  if (p.neckPress > 0 || p.chestPress > 0 || p._pressT > HOLDS) {
    p._neckHeld = p.neckPress;
    p._chestHeld = p.chestPress;
    p._pressT = 0;
  }
  step.neck = p._neckHeld;
  step.chest = p._chestHeld;
  p.neckPress = p.chestPress = 0;
}

/** How much of a full breath could reach the blood through these lungs and this neck. */
export function ventilate(p: Physiology, step: Step): void {
  if (p.airwayEdema < p._edemaTarget) {
    p.airwayEdema = Math.min(p._edemaTarget, p.airwayEdema + step.dt / EDEMA_TIME);
  }
  const lungs = (p.lungL + p.lungR) / 2;
  step.ventilation =
    lungs * p.airway * (1 - p.airwayEdema) * (1 - step.neck) * (1 - step.chest) * p.breathDrive;
}

export function breathe(p: Physiology, step: Step): void {
  const { dt, ventilation } = step;
  p.coughEv = 0;
  p.gaspEv = 0;
  p.aspEv = 0;
  p.vomitEv = false;
  if (p.laryngo > 0) p.laryngo -= dt;

  p.o2Max = 0.35 + 0.12 * p.lungAir;
  p.o2L = Math.min(p.o2L, p.o2Max);
  if (p.mouthUnder || p.lungWater > 1) p._waterMode = true;

  const driven = !p.cardiacArrest && !p.dead && p.breathDrive > 0.15;
  const shut = p.mouthUnder || p.laryngo > 0 || (p.hold && p.conscious > 0.4);
  if (driven && !shut && ventilation > 0.02) {
    breatheAir(p, step);
  } else {
    suffocate(p, step);
    if (driven && p.laryngo <= 0) fightForAir(p, step);
    if (p.mouthUnder) p.lungAir = Math.max(0.2, p.lungAir - dt * (0.004 + 0.03 * p.exertion)); // bubbles
  }
  seize(p, step);
}

function breatheAir(p: Physiology, { dt, ventilation }: Step): void {
  if (p.apneaT > 1.5) {
    p.gaspEv = 1;
    p.lungAir = Math.max(p.lungAir, 4.4);
  }
  p.apneaT = 0;
  p.broke = false;

  const flooded = Math.min(0.92, p.lungWater / (FLOODED * p.mass));
  const reach = p.o2Max * (1 - flooded) * Math.min(1, 1.3 * ventilation);
  p.o2L += (reach - p.o2L) * Math.min(1, dt / 3.5);
  p.paco2 += (40 - p.paco2) * Math.min(1, dt / 8);
  p.lungAir += (2.9 + 1.4 * p.exertion - p.lungAir) * Math.min(1, 1.5 * dt);

  if (p.lungWater > TICKLES) coughUpWater(p, dt);
  else p.lungWater = Math.max(0, p.lungWater - ABSORBED * dt);
  if (p.stomachWater > 120) vomitWater(p, dt);
  // Measured against what these lungs can reach: shot ones would otherwise never be done recovering.
  if (p.lungWater < 1 && p.o2L > 0.97 * reach) p._waterMode = false;
}

function coughUpWater(p: Physiology, dt: number): void {
  p.coughT -= dt;
  if (p.coughT > 0) return;
  p.coughT = uniform(0.6, p.lungWater > 80 ? 1.8 : 4.1);
  p.coughEv = 1;
  p.lungWater = Math.max(0.55 * p.lungWater, p.lungWater - 12);
}

function vomitWater(p: Physiology, dt: number): void {
  p.vomitT += dt;
  if (p.vomitT <= uniform(6, 26)) return;
  p.vomitT = 0;
  p.vomitEv = true;
  p.stomachWater *= 0.35;
}

// At rest the store lasts about 170 s.
function suffocate(p: Physiology, { dt }: Step): void {
  const use = RESTING_USE * (1 + 2.6 * p.exertion) * (p.conscious > 0.1 ? 1 : 0.7);
  p.apneaT += dt;
  p._waterMode = true;
  p.o2L = Math.max(0, p.o2L - use * dt);
  p.paco2 = Math.min(120, p.paco2 + dt * (0.1 + 0.25 * p.exertion));
}

/** The urge to breathe grows until it wins: against a held breath in air, against all sense under water. */
function fightForAir(p: Physiology, { dt }: Step): void {
  p.gaspT -= dt;
  const acid = (p.paco2 - 40) / (14 + 14 * p.skill);
  const starved = 2.2 * Math.max(0, 0.8 - p.o2L / p.o2Max);
  const urge = acid + starved + (p.conscious < 0.3 ? 1 : 0);
  if (p.broke ? p.gaspT > 0 : urge <= 1) return;
  if (p.mouthUnder) inhaleWater(p);
  else p.hold = false;
}

function inhaleWater(p: Physiology): void {
  const awake = p.conscious > 0.3; // afterwards only the slow gasps of a dying body
  const drawn = awake ? uniform(120, 320) : uniform(50, 150); // ml
  const room = Math.max(0, FULL_OF_WATER * p.mass - p.lungWater);
  const inhaled = Math.min(room, drawn * (p.aspirations === 0 ? 0.3 : 0.45));
  p.lungWater += inhaled;
  p.stomachWater += drawn - inhaled;
  p.aspEv = inhaled;
  p.broke = true;
  p.gaspT = awake ? uniform(2, 4) : uniform(5, 12);
  if (p.aspirations === 0 && chance(0.35)) p.laryngo = uniform(5, 15);
  p.aspirations++;

  p.lungAir = Math.max(0.25, p.lungAir - uniform(0.5, 1)); // coughed out in a burst of bubbles
  p.coughEv = 2;
  p.pain = Math.min(3, p.pain + 0.4);
  p.scare(0.5);
}

function seize(p: Physiology, { dt }: Step): void {
  const starving = p._waterMode && p.conscious < 0.25 && p.spo2 < 50;
  if (!p._convDone && starving && !p.cardiacArrest) {
    p._convDone = true;
    if (chance(0.7)) p.convulse = uniform(10, 25);
  }
  if (p.convulse > 0) p.convulse -= dt;
}

/** Moves the blood's saturation on: with the store while there is no breath, else with the ventilation. */
export function saturate(p: Physiology, { dt, ventilation }: Step): void {
  if (p._waterMode) {
    const stored = 18 + 80 * smoothstep(0.02, 0.55, p.o2L / RESTING_STORE);
    p.spo2 += (stored - p.spo2) * Math.min(1, dt / 4);
    return;
  }
  const air = p.oxygen ? 1 : p.ambO2;
  let target = 0;
  if (ventilation > 0) {
    const enough = p.oxygen ? 0.4 : 0.62;
    target = Math.min(100, 22 + 76 * smoothstep(0, enough, ventilation) + 2 * p.oxygen);
  }
  if (air < 1) target = Math.min(target, 24 + 74 * smoothstep(0.15, 0.95, air));
  const thinAir = air < 0.9 && target < p.spo2; // drains the blood fast
  const time = ventilation <= 0 ? 55 : thinAir ? 7 : 22;
  p.spo2 += (target - p.spo2) * Math.min(1, dt / time);
}

export function drownStage(p: Physiology): DrownStage {
  if (!p._waterMode && p.lungWater < 1) return '';
  if (p.cardiacArrest) return 'arrest';
  if (p.conscious < 0.3) return p.apneaT > 0 ? 'hypoxic' : 'recovering';
  if (p.laryngo > 0) return 'laryngospasm';
  if (p.broke) return 'aspirating';
  if (p.apneaT > 0.5) return 'breathhold';
  return p.lungWater > TICKLES ? 'coughing' : 'surface';
}
