// masks.ts: oxygen masks fall, swing and are worn.

import type { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Airbus } from '../airliner';

export function masks(_a: Airbus, _dt: number): void {}

export function faceMask(_c: Creature, out: Vector3): Vector3 {
  return out;
}
