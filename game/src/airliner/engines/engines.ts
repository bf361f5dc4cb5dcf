// engines.ts: levers, fan speed and heat, and how an engine stops.

import type { Airbus } from '../airliner';
import type { Engine } from '../records';

export function engines(_a: Airbus, _dt: number): void {}

export function engFail(_a: Airbus, _e: Engine): void {}

export function engCut(_a: Airbus, _e: Engine, _who: 'player' | 'pilot'): void {}
