// table.ts: every generated sound, and how many variants of it there are.

import { debris, explosionFar, explosionNear } from './blasts';
import type { Random } from './blocks';
import { batFlesh, batHard, punch, whoosh } from './blows';
import { bite, boneCrack, fleshExit, fleshHit, tear } from './bodies';
import { shellHit, shellRoll } from './cases';
import { growl, zGroan, zGurgle, zSnarl } from './creatures';
import { fireCrackle, fireRoar, flameIgnite, flameJet, flameTail } from './fire';
import { bandaid, cprPush, gauze, hiss, syringe, tourniquet, zipper } from './first-aid';
import { glass, impactHard, impactMetal } from './impacts';
import { footstep } from './steps';
import { bubbles, underwaterBed, waterBig, waterBullet, waterSmall } from './water';

/** Samples of one variant at `sr` samples/s, drawn from `rnd` alone. */
export type Generator = (sr: number, rnd: Random) => Float32Array;

/** In the order in which they are computed, but for those that are needed first. */
const SOUNDS: Readonly<Record<string, readonly [Generator, variants: number]>> = {
  boomNear: [explosionNear, 3],
  boomBig: [(sr, rnd) => explosionNear(sr, rnd, 2.4), 2],
  boomFar: [explosionFar, 2],
  debris: [debris, 2],

  sh9: [shellHit, 6],
  sh762: [(sr, rnd) => shellHit(sr, rnd, '762'), 6],
  sh50: [(sr, rnd) => shellHit(sr, rnd, '50'), 4],
  shHull: [(sr, rnd) => shellHit(sr, rnd, 'hull'), 3],
  roll9: [shellRoll, 2],
  roll762: [(sr, rnd) => shellRoll(sr, rnd, '762'), 2],
  roll50: [(sr, rnd) => shellRoll(sr, rnd, '50'), 2],

  wBullet: [waterBullet, 4],
  wSmall: [waterSmall, 3],
  wBig: [waterBig, 2],
  bubbles: [bubbles, 3],
  uwBed: [underwaterBed, 1],

  flesh: [fleshHit, 6],
  fleshHeavy: [(sr, rnd) => fleshHit(sr, rnd, 1), 4],
  exit: [fleshExit, 4],
  bone: [boneCrack, 5],
  boneBig: [(sr, rnd) => boneCrack(sr, rnd, true), 3],
  skull: [(sr, rnd) => boneCrack(sr, rnd, false, true), 3],
  tear: [tear, 3],

  whFist: [whoosh, 4],
  whBat: [(sr, rnd) => whoosh(sr, rnd, 'bat'), 3],
  whBlade: [(sr, rnd) => whoosh(sr, rnd, 'blade'), 3],
  whHeavy: [(sr, rnd) => whoosh(sr, rnd, 'heavy'), 3],
  punch: [punch, 5],
  batFlesh: [batFlesh, 4],
  batHard: [batHard, 3],

  hard: [impactHard, 6],
  ric: [(sr, rnd) => impactHard(sr, rnd, true), 3],
  metal: [impactMetal, 4],
  glass: [glass, 2],

  bite: [bite, 4],
  biteBig: [(sr, rnd) => bite(sr, rnd, true), 3],
  zGroan: [zGroan, 5],
  zSnarl: [zSnarl, 4],
  zGurgle: [zGurgle, 4],
  zGroanS: [(sr, rnd) => zGroan(sr, rnd, 1.5), 3],
  zGroanL: [(sr, rnd) => zGroan(sr, rnd, 0.7), 3],
  growlBig: [growl, 4],
  growlSmall: [(sr, rnd) => growl(sr, rnd, false), 4],

  fireRoar: [fireRoar, 1],
  fireCrackle: [fireCrackle, 1],
  flameJet: [flameJet, 1],
  flameIgnite: [flameIgnite, 2],
  flameTail: [flameTail, 2],

  syringe: [syringe, 2],
  bandaid: [bandaid, 2],
  gauze: [gauze, 2],
  tourniquet: [tourniquet, 2],
  zipper: [zipper, 1],
  hiss: [hiss, 1],
  cprPush: [cprPush, 3],

  stepWalk: [footstep, 8],
  stepRun: [(sr, rnd) => footstep(sr, rnd, true), 6],
};

/**
 * The recipe by name, to be called with a sample rate and a source of chances: `GEN.sh9` is
 * `shellHit` itself, `GEN.sh762` the wrapper that hands it '762'. Has to stay below SOUNDS, which
 * can't be read before its own line has run.
 */
export const GEN = pick((name) => SOUNDS[name][0]);

/**
 * Variants are numbered from 0, so the 6 of `sh9` run from 0 to 5. A name that is not in the table
 * gives undefined, although the type promises a number; `synthesisQueue` and the `pick` of
 * variants.ts then count on 1.
 */
export const VARIANTS = pick((name) => SOUNDS[name][1]);

/**
 * Asks `of` once for each name in SOUNDS, so that GEN and VARIANTS have the same names. The
 * constants above can call it already because function declarations are hoisted.
 */
function pick<T>(of: (name: string) => T): Readonly<Record<string, T>> {
  // Keeps the order of SOUNDS, which `synthesisQueue` follows for names that PRIORITY leaves out.
  // A name of digits alone would break it: JavaScript lists such keys first.
  return Object.fromEntries(Object.keys(SOUNDS).map((name) => [name, of(name)]));
}
