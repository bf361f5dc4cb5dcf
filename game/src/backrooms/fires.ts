// fires.ts: fire goes along with the player, and so does fuel that lies on the floor: who walks away from it still sees it.

import type { Vector3 } from 'three';
import { flat } from '../core/maths';
import { nearestCopies, toCopy } from '../core/repeating';
import type { FuelPuddles } from '../fx/fuel/fuel-puddles';
import type { FuelNode } from '../fx/fuel/trails';
import type { Game } from '../game';
import { PERIOD } from '../world/maps/backrooms/hash';

export function bringFires({ fire, fuel }: Game, to: Readonly<Vector3>): void {
  for (const patch of fire.patches) {
    if (bringFlat(patch, to) && !patch.host) patch.marked = 0; // the soot stays behind: it leaves new
  }
  nearestCopies(fire.dp, to, PERIOD, 3 * fire.dn);
  for (const { pos, n } of [fire.flames, fire.smoke]) nearestCopies(pos, to, PERIOD, 3 * n);
  bringFuel(fuel, to);
}

/** Far out in the fog a trail is cut where the copies meet. */
function bringFuel(fuel: FuelPuddles, to: Readonly<Vector3>): void {
  for (const node of fuel.list) if (bringFlat(node, to)) fuel.changed = true;
  for (const node of fuel.list) {
    if (node.prev && isCopyApart(node, node.prev)) node.prev = null;
    if (node.next && isCopyApart(node, node.next)) node.next = null;
  }
}

const isCopyApart = (a: FuelNode, b: FuelNode): boolean => flat(a.x - b.x, a.z - b.z) > PERIOD / 2;

/** True when it was in another copy. */
function bringFlat(p: { x: number; z: number }, to: Readonly<Vector3>): boolean {
  const x = toCopy(p.x, to.x, PERIOD);
  const z = toCopy(p.z, to.z, PERIOD);
  p.x += x;
  p.z += z;
  return x !== 0 || z !== 0;
}
