// flyers.ts: who and what has left the aircraft.

import type { Creature } from '../../body/creature/creature';
import type { LooseItem } from '../../world/loose/loose';
import type { Airbus } from '../airliner';
import type { Flyer } from '../records';

export function eject(_a: Airbus, _c: Creature): void {}

export function ejectItem(_a: Airbus, _it: LooseItem): void {}

export function detach(_a: Airbus, _c: Creature): void {}

export function flyers(_a: Airbus, _dt: number): void {}

export function flyerPose(_f: Flyer, _dt: number): void {}

export function flyerEnd(_a: Airbus, _f: Flyer): void {}
