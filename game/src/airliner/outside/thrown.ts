// thrown.ts: grenades and other thrown things in the air outside.

import type { Airbus } from '../airliner';

export function outsideObjects(_a: Airbus, _dt: number): void {}
