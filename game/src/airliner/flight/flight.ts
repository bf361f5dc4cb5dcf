// flight.ts: the aircraft as one point with wings: forces, speed, path and attitude.

import type { Airbus } from '../airliner';

export function flight(_a: Airbus, _dt: number): void {}

export function crash(_a: Airbus): void {}
