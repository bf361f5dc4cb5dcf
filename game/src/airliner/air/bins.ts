// bins.ts: the overhead bins.

import type { Airbus } from '../airliner';
import type { Bin } from '../records';

export function bins(_a: Airbus, _dt: number): void {}

export function binToggle(_a: Airbus, _b: Bin): void {}

export function binSolid(_a: Airbus, _b: Bin, _on: boolean): void {}
