// along.ts: a body goes whole periods away, with all that is locked on it.

import type { Vector3 } from 'three';
import { displace } from '../body/creature/carried';
import type { Creature } from '../body/creature/creature';
import type { Car } from '../cars/car';
import type { Game } from '../game';

export function bring({ grips, restraints }: Game, c: Creature, way: Readonly<Vector3>): void {
  if (c.grip && !c.grip.mover) grips.release(c); // that ledge stays where it is
  displace(c, way);
  for (const { c: on, p, pp, p0, at } of restraints.weights) {
    if (on !== c) continue;
    for (const list of [p, pp, p0, at])
      for (let o = 0; o < list.length; o++) list[o] += way.getComponent(o % 3);
  }
}

export const isAboard = (cars: readonly Car[], c: Creature): boolean =>
  cars.some(({ riders, aboard }) => riders.some((rider) => rider.c === c) || aboard.some((on) => on === c));
