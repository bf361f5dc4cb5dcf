// ray.ts: what of the aircraft a ray meets.

import type { Vector3 } from 'three';
import type { Airbus } from '../airliner';
import type { PlaneHit } from '../records';

export function ray(_a: Airbus, _o: Vector3, _d: Vector3, _maxT: number): PlaneHit | null {
  return null;
}
