// switches.ts: solver values that every step sets anew from the settings. All bodies share them, so steps
// run strictly one after another, and work between steps sees the values of the last one.

import { S } from '../../core/settings';

/** The parts of the `newOpt` refinements, as bits of OPTM. */
export const SOFT_CONTACT = 1;
export const LOW_CORRECTION_CAP = 2;
const SMALL_COLLIDERS = 4;
const SOFT_LIMITS = 8;
export const MORE_ITERATIONS = 16;
export const ADAPTIVE_DAMPING = 32;

export let NEW = true; // the current corpse and contact rules; the earlier ones otherwise
export let CAPK = 1; // x, the most a limit or self contact corrects per iteration
export let STEP_MAX = 0.06; // rad, the most an anatomical limit turns a part per step
export let OPT = false;
export let OPTM = 0;
export let COLK = 1; // x, radii of a body's contacts with itself

/** Called at the start of every step. The small-step solver has fixed values, whatever else is set. */
export function setSwitches(): void {
  const { v1008, newOpt, ragdollV2: smallStep } = S.body;
  NEW = smallStep || v1008 !== false;
  OPT = !smallStep && newOpt;
  OPTM = OPT ? 63 : 0;
  CAPK = NEW ? 1 : 1e6;
  COLK = OPTM & SMALL_COLLIDERS ? 0.88 : 1;
  const most = OPTM & SOFT_LIMITS ? 0.035 : NEW ? 0.06 : 0.12;
  if (STEP_MAX !== most) STEP_MAX = most; // each fraction written here is allocated anew
}
