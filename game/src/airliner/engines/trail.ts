// trail.ts: the flames and the smoke behind an engine.

import type { Airbus } from '../airliner';
import type { Engine } from '../records';

export function engFx(_a: Airbus, _e: Engine, _dt: number): void {}
