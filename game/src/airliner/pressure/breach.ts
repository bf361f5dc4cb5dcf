// breach.ts: opens the hull.

import type { Airbus } from '../airliner';
import type { CabinDoor, Opening } from '../records';

export function breach(_a: Airbus, _o: Opening, _area: number): void {}

export function blowPanel(_a: Airbus, _o: CabinDoor, _v: number): void {}
