// wound-courses.ts: wounds and rescues whose course is worth watching, and the clock that plays them.

import { STRUCTS } from '../../game/src/body/anatomy/human-structures';
import { Physiology } from '../../game/src/body/health/physiology';

export interface Course {
  about: string;
  minutes: number;
  begin(p: Physiology): void;
  /** Every step; t and dt in s. */
  meanwhile?(p: Physiology, t: number, dt: number): void;
}

/**
 * A wound's course is reckoned in 30 steps a second.
 */
export const STEP = 1 / 30; // s

/** Plays a course; `look` sees the body after every step. */
export function play(course: Course, look: (p: Physiology, t: number) => void): Physiology {
  // Each call makes a new body, so courses leave no trace in one another.
  const p = new Physiology(5000, 72);
  course.begin(p);
  // Rounded because 1/30 has no exact binary form; 10 minutes make 18000 steps.
  const steps = Math.round((course.minutes * 60) / STEP);
  for (let i = 1; i <= steps; i++) {
    // Multiplied rather than summed, so that rounding errors don't pile up over thousands of
    // steps. It is the time at the step's end: the first is 1/30 s, not 0.
    const t = i * STEP;
    // Comes before the update, so that help or harm given now already counts in this step.
    course.meanwhile?.(p, t, STEP);
    p.update(STEP);
    look(p, t);
  }
  return p;
}

/**
 * `satisfies` checks every entry but keeps the exact names, from which the test takes the type of
 * its course names.
 */
export const COURSES = {
  graze: {
    about: 'a bullet grazes the upper arm',
    minutes: 10,
    begin: (p) => skinWound(p, 0.45, 0.2),
  },
  femoral: {
    about: 'the femoral artery is cut, nobody helps',
    minutes: 12,
    begin: (p) => cutFemoral(p),
  },
  tourniquet: {
    about: 'the femoral artery is cut, a tourniquet sits after 60 s',
    minutes: 12,
    begin: (p) => cutFemoral(p),
    meanwhile: (p, t) => {
      // Goes over all injuries in every step from then on, so the skin wound is dressed along with
      // the artery.
      if (t > 60) for (const injury of p.injuries) injury.dress = 1;
    },
  },
  carotid: {
    about: 'one carotid is cut',
    minutes: 6,
    begin: (p) => {
      skinWound(p, 2, 0.25);
      p.addBleed('artery', 'a.carotid_l', flow('carotid_l'), false, null, 0.2);
    },
  },
  lung: {
    about: 'a bullet through the left lung, which collapses',
    minutes: 30,
    begin: (p) => {
      skinWound(p, 1.35, 0.5);
      p.lungL -= 0.3;
      // addBleed returns the new wound, on which the link to the lung is then set.
      p.addBleed('organ', 'a.lung_l', 0.9 * flow('lung_l'), true, null, 0.6).pneumo = 'lungL';
    },
    meanwhile: (p, _t, dt) => {
      // Scaled by dt, so the pace doesn't depend on the step: a further 0.3 is lost in 50 s. It
      // stops at 0.05.
      p.lungL = Math.max(0.05, p.lungL - 0.006 * dt);
    },
  },
  liver: {
    about: 'a bullet through the liver',
    minutes: 60,
    begin: (p) => {
      skinWound(p, 1.35, 0.5);
      p.addBleed('organ', 'a.liver', flow('liver'), true, null, 0.65);
    },
  },
  heart: {
    about: 'a bullet through the middle of the heart',
    minutes: 6,
    begin: (p) => shootHeart(p, 1),
  },
  'heart-edge': {
    about: 'a bullet nicks the edge of the heart',
    minutes: 12,
    begin: (p) => shootHeart(p, 0.1),
  },
  brainstem: {
    about: 'a bullet through the brainstem',
    minutes: 1,
    begin: (p) => p.kill('brainstem'),
  },
  drowning: {
    about: 'held under water, nobody helps',
    minutes: 10,
    begin: (p) => dive(p, true),
  },
  rescue: {
    about: 'held under water, pulled out after 2 min',
    minutes: 10,
    begin: (p) => dive(p, true),
    meanwhile: (p, t) => {
      if (t > 120) dive(p, false);
    },
  },
  drowned: {
    about: 'drowned, pulled out as the heart stops, chest compressions from then on',
    minutes: 12,
    begin: (p) => dive(p, true),
    meanwhile: (p) => {
      // This order lets compressions begin in the very step in which the body leaves the water,
      // since dive has just cleared mouthUnder.
      if (p.cardiacArrest) dive(p, false);
      if (!p.mouthUnder) p.cpr = 1;
    },
  },
  untreated: {
    about: 'an electric shock stops the heart, nobody helps',
    minutes: 10,
    begin: (p) => stopHeart(p),
  },
  compressions: {
    about: 'an electric shock stops the heart; chest compressions after 30 s, but no defibrillator',
    minutes: 12,
    begin: (p) => stopHeart(p),
    meanwhile: (p, t) => {
      if (t > 30) p.cpr = 1;
    },
  },
  defibrillator: {
    about: 'an electric shock stops the heart; compressions after 30 s, a defibrillator every 2 min',
    minutes: 12,
    begin: (p) => stopHeart(p),
    meanwhile: (p, t, dt) => {
      if (t > 30) p.cpr = 1;
      // The remainder is smaller than one step only just after a multiple of 120 s, so a shock
      // comes at about 2, 4 and 6 min and so on, not in every step.
      if (t > 60 && t % 120 < dt) p.shock();
    },
  },
  noose: {
    about: 'hanged by the neck',
    minutes: 10,
    begin: () => {},
    meanwhile: (p) => {
      p.neckPress = 1;
    },
  },
} satisfies Record<string, Course>;

/** ml/s from a severed structure, as the anatomy has it. */
function flow(id: string): number {
  // An unknown id and a structure without bleeding both throw, so that a misspelt name can't pass
  // for a wound that doesn't bleed.
  const struct = STRUCTS.find((s) => s.id === id);
  if (!struct?.bleed) throw new Error(`Nothing bleeds from "${id}"`);
  return struct.bleed;
}

function skinWound(p: Physiology, mlPerS: number, pain: number): void {
  p.addBleed('tissue', 'a.muscle', mlPerS, false, null, pain);
  p.scare(0.7);
}

function cutFemoral(p: Physiology): void {
  skinWound(p, 0.45, 0.2);
  p.addBleed('artery', 'a.femoral_l', flow('femoral_l'), false, null, 0.2);
}

/** middle: 0 at the edge of the heart, 1 through its centre. */
function shootHeart(p: Physiology, middle: number): void {
  skinWound(p, 0.45, 0.2);
  // Through the centre this takes 0.55 + 0.45 = 1, at the nicked edge (0.1) 0.595. The result
  // never falls below 0.
  p.heart = Math.max(0, p.heart - (0.55 + 0.45 * middle));
  // The nicked edge bleeds at 0.6 of the full flow; from a middle of 0.5 upwards it is the whole
  // flow.
  p.addBleed('organ', 'a.heart', flow('heart') * Math.min(1, 0.5 + middle), true, null, 0.8);
}

/**
 * Sets all three together, both on going under and on coming out. Courses may call it again in
 * every step, as it only assigns.
 */
function dive(p: Physiology, under: boolean): void {
  p.mouthUnder = under;
  p.faceUnder = under;
  p.hold = under;
}

function stopHeart(p: Physiology): void {
  p.cardiacArrest = true;
  p.deathCause = 'arrhythmia';
}
