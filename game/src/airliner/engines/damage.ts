// damage.ts: what bullets, blasts and what it swallows do to an engine.

import type { Airbus } from '../airliner';
import type { Engine } from '../records';

export function engHit(_a: Airbus, _i: number, _dmg: number, _kind: 'bullet' | 'blast' | 'ingest'): void {}

export function engDestroy(_a: Airbus, _e: Engine): void {}
