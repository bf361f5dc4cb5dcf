// along.ts: a body goes whole periods away, with all that is locked on it.

import type { Vector3 } from 'three';
import { displace } from '../body/creature/carried';
import type { Creature } from '../body/creature/creature';
import type { Car } from '../cars/car';
import { shiftFlat } from '../core/move-flat';
import type { Game } from '../game';
import type { NpcWeapon } from '../weapons/carried/record';

export function bring({ grips, restraints }: Game, c: Creature, way: Readonly<Vector3>): void {
  if (c.grip && !c.grip.mover) grips.release(c); // that ledge stays where it is
  displace(c, way);
  if (c.wpn?.dropped) bringWeapon(c.wpn, way);
  for (const { c: on, p, pp, p0, at } of restraints.weights) {
    if (on !== c) continue;
    for (const list of [p, pp, p0, at]) shiftFlat(list, way);
  }
}

/** Out of their hands. It lies near them, and they may still want it. */
function bringWeapon({ mesh, dropAt, loose }: NpcWeapon, way: Readonly<Vector3>): void {
  for (const p of [mesh?.position, dropAt, loose?.A, loose?.B, loose?.oA, loose?.oB]) p?.add(way);
}

export const isAboard = (cars: readonly Car[], c: Creature): boolean =>
  cars.some(({ riders, aboard }) => riders.some((rider) => rider.c === c) || aboard.some((on) => on === c));
