// armor.ts: what worn armour takes off a blow, and how it parts with the body. Nobody wears any for now: the calls
// that creatures make, without a helmet.

import type { Vector3 } from 'three';
import type { Creature } from '../creature/creature';
import type { ShotTrace } from '../health/ballistics';
import type { CutPlane } from '../skin/cut-plane';

/** Share of a blunt blow to the head that the worn helmet lets through. */
export function headImpactK(_c: Creature): number {
  return 1;
}

/** Splits worn armour where the body was cut; without a plane along the line between the two bones. */
export function armorSever(_c: Creature, _ci: number, _plane: CutPlane | null): void {}

/** Once a frame for whoever wears any: what burns, slips off or ticks. */
export function armorTick(_c: Creature, _dt: number): void {}

/** A charge worn on the chest goes off where kPa of a blast strike it. */
export function armorBlast(_c: Creature, _kPa: number): void {}

/** True when a blade is stopped where it first meets the skin. `stab`: soft pieces don't hold its point. */
export function armorBlade(
  _c: Creature,
  _res: ShotTrace,
  _o: Readonly<Vector3>,
  _d: Readonly<Vector3>,
  _stab: boolean,
): boolean {
  return false;
}
