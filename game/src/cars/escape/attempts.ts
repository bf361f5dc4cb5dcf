// attempts.ts: what all attempts to get out share.

import { uniform } from '../../core/random';
import type { Car } from '../car';
import { handsOff } from './enrol';
import type { EscapeState, Reach } from './records';

/** Aims a hand or the eyes at a point of the car's frame. */
export function point({ mat }: Car, reach: Reach, x: number, y: number, z: number): void {
  reach.on = true;
  reach.at.set(x, y, z).applyMatrix4(mat);
}

/** It took too long: a pause of `least` to `most` s, and something else. */
export function fails(e: EscapeState, least = 0.2, most = 0.9): void {
  e.act = null;
  handsOff(e);
  e.fails++;
  e.panic = Math.min(1, e.panic + 0.12);
  e.delay = uniform(least, most);
}

const EXHAUSTED = 0.06; // stamina
const RECOVERED = 0.35;
const RECOVERS = 0.035; // 1/s

/** True while somebody is too tired to go on. */
export function rests(e: EscapeState, brain: { stamina: number }, h: number): boolean {
  if (e.rest <= 0) {
    if (brain.stamina >= EXHAUSTED) return false;
    e.rest = uniform(4, 9);
    e.act = null;
    e.lean = 0;
    handsOff(e);
  }
  e.rest -= h;
  brain.stamina = Math.min(1, brain.stamina + RECOVERS * h);
  if (e.rest <= 0 && brain.stamina < RECOVERED) e.rest = 1;
  return true;
}
