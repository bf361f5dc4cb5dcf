// handwork.ts: how people lean over what they work on, and lay their hands on it.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import { REACH } from '../motion/limb-ik';
import type { Locomotion } from '../motion/locomotion';
import { P } from '../skeleton/particles';
import type { Human } from './human';

const LEANS = 0.85; // rad at most
const ARM = 0.95 * REACH; // m: never quite straight
const shoulder = new Vector3();

/** As far forward as it takes for the shoulder to come within an arm's length of the work. */
export function leanTo({ out, leanF, leanFS }: Locomotion, point: Vector3, first: 0 | 1): number {
  let short = 0;
  for (let s = first; s < 2; s++) {
    short = Math.max(short, shoulder.fromArray(out, 3 * (P.SHO_L + s)).distanceTo(point) - ARM);
  }
  return clamp(leanFS + 2 * short, leanF, LEANS);
}

/** Lays a hand on a point, with the palm against `normal`. */
export function layHand({ loco }: Human, s: 0 | 1, point: Vector3, normal: Vector3): void {
  loco.armMode[s] = 'clutch';
  loco.armTarget[s].copy(point);
  loco.armNormal[s].copy(normal);
}

/** Closes a hand round a bar there, which leaves it beside the thumb toward `along`. */
export function grasp({ loco }: Human, s: 0 | 1, point: Vector3, along: Vector3): void {
  loco.armMode[s] = 'grasp';
  loco.armTarget[s].copy(point);
  loco.armNormal[s].copy(along);
}
