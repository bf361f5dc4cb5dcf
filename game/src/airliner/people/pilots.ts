// pilots.ts: the two who fly: their way back to the cockpit, and what they do there.

import type { Human } from '../../body/human/human';
import type { Airbus } from '../airliner';

export function pilots(_a: Airbus, _dt: number): void {}

/** `h`: who flies, if anybody can. */
export function pilotFly(_a: Airbus, _h: Human | null, _dt: number): void {}

export function pilotHome(_a: Airbus, _h: Human): void {}

export function openCockpitDoor(_a: Airbus, _h: Human): void {}

export function cockpitDoorOpen(_a: Airbus): boolean {
  return false;
}
