// lights.ts: the cabin's lamps, the lights along its floor, its mist, and the lamps in the cockpit's buttons.

import type { Airbus } from '../airliner';

export function lights(_a: Airbus, _dt: number): void {}
