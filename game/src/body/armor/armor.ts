// armor.ts: what worn armour takes off a blow, and how it parts with the body. Nobody wears any for now: the calls
// that creatures make, without a helmet.

import type { Creature } from '../creature/creature';
import type { CutPlane } from '../skin/cut-plane';

/** Share of a blunt blow to the head that the worn helmet lets through. */
export function headImpactK(_c: Creature): number {
  return 1;
}

/** Splits worn armour where the body was cut; without a plane along the line between the two bones. */
export function armorSever(_c: Creature, _ci: number, _plane: CutPlane | null): void {}

/** Once a frame for whoever wears any: what burns, slips off or ticks. */
export function armorTick(_c: Creature, _dt: number): void {}
