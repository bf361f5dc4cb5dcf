// step.ts: what everybody and everything aboard feels of the flight, in every substep.

import type { Airbus } from '../airliner';

export function step(a: Airbus, h: number): void {
  a._simAcc += h;
}
