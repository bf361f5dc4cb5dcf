// belt.ts: holds people in their seats, and their bodies inside a broken window.

import type { Creature } from '../../body/creature/creature';
import type { Ragdoll } from '../../body/ragdoll/ragdoll';
import type { Airbus } from '../airliner';
import type { CabinWindow } from '../records';

export function holdInSeat(_a: Airbus, _c: Creature, _h: number): void {}

export function stopAtWindow(_rag: Ragdoll, _i: number, _wins: readonly CabinWindow[]): void {}
