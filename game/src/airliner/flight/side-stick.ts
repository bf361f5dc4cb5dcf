// side-stick.ts: the player flies.

import type { Airbus } from '../airliner';

export function playerFly(_a: Airbus, _dt: number): void {}
