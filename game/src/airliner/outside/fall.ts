// fall.ts: the player falls out of the aircraft, and the map that follows.

import type { Airbus } from '../airliner';

export function startFall(_a: Airbus): void {}

export function fallTick(_a: Airbus, _dt: number): void {}

export function goTo(_a: Airbus, _map: string): void {}
