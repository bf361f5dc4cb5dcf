// player.ts: what the player feels of the flight and of the air.

import type { Airbus } from './airliner';

export function player(_a: Airbus, _dt: number, _sdt: number): void {}

export function wearMask(_a: Airbus): void {}
