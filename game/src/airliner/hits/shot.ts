// shot.ts: what bullets do aboard.

import type { Vector3 } from 'three';
import type { Airbus } from '../airliner';
import type { PlaneHit } from '../records';

export function shot(_a: Airbus, _hit: PlaneHit, _p: Vector3, _dir: Vector3, _E: number): number {
  return 1;
}

/** A bullet ends in the wall. */
export function wallShot(_a: Airbus, _p: Vector3, _n: Vector3): void {}
