// blast.ts: what explosions do to the aircraft.

import type { Vector3 } from 'three';
import type { Airbus } from '../airliner';

/** `OP`: kPa at d m. */
export function blast(_a: Airbus, _centre: Readonly<Vector3>, _OP: (d: number) => number): void {}
