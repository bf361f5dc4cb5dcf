// poses.ts: puts lids, masks, sticks and levers where they are.

import type { Airbus } from '../airliner';

export function poses(_a: Airbus, _dt: number): void {}
