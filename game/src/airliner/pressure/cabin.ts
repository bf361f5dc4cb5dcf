// cabin.ts: the pressure in the cabin, and how it is lost.

import type { Airbus } from '../airliner';

export function cabin(_a: Airbus, _dt: number): void {}

export function decompStart(_a: Airbus): void {}
