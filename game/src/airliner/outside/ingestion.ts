// ingestion.ts: an engine swallows what comes into its way.

import type { Airbus } from '../airliner';
import type { Flyer } from '../records';

export function ingest(_a: Airbus, _f: Flyer, _i: number): void {}
