// warnings.ts: what the cockpit warns of.

import type { Airbus } from '../airliner';

export function warnings(_a: Airbus, _dt: number): void {}
