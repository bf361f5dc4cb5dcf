// cracks.ts: where glass was hit.

import type { Vector3 } from 'three';
import type { Airbus } from '../airliner';
import type { Opening, Pane } from '../records';

export function buildCracks(_a: Airbus): void {}

export function crack(_a: Airbus, _o: Pane, _L: number, _p: Vector3, _size: number): void {}

export function clearCracks(_a: Airbus, _o: Opening): void {}
