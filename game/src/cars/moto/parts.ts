// parts.ts: the small parts of a motorbike that come off: indicators, lamps, mirrors and the number plate.

import { Vector3 } from 'three';
import { chance } from '../../core/random';
import type { LoosePart } from '../damage/loose-parts';
import { breakLight } from '../shell/broken-lamps';
import type { Moto } from './moto';
import { HEAD_Y, HEAD_Z, RAKE } from './spec';

export interface BikePart {
  readonly loose: LoosePart;
  readonly light: number; // of `lights`; -1: it has none
  readonly ease: number; // x how easily it comes off
  readonly steers: boolean; // hangs on the fork
}

/** Shaken with the strength k, 0..1. */
export function shed(m: Moto, k: number): void {
  if (k <= 0) return;
  for (const part of m.parts) {
    if (!part.loose.deb && chance(Math.min(0.9, k * part.ease))) knockOff(m, part, 0.6 + k);
  }
}

function knockOff(m: Moto, { loose, light }: BikePart, kick: number): void {
  m.dropLoose(loose, kick);
  breakLight(m, light);
}

const UP = new Vector3(0, 1, 0);
const LEFT = new Vector3(1, 0, 0);

/** Where it hangs, in the bike's frame. */
export function placeOf({ steer }: Moto, { loose, steers }: BikePart, out: Vector3): Vector3 {
  out.copy(loose.p0);
  if (!steers) return out;
  out.applyAxisAngle(UP, steer).applyAxisAngle(LEFT, -RAKE);
  out.y += HEAD_Y;
  out.z += HEAD_Z;
  return out;
}
