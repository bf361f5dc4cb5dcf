// punch.ts: fists and the bat on what is aboard.

import type { Vector3 } from 'three';
import type { Airbus } from '../airliner';

export function punch(_a: Airbus, _o: Vector3, _d: Vector3, _reach: number, _bat: boolean): boolean {
  return false;
}
