// sight.ts: who sees whom, and who stands in a line of fire.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { chestOf, headOf } from '../body/creature/points';
import type { Human } from '../body/human/human';
import { isLiveZombie } from '../body/human/states';
import { inSight } from '../body/mind/senses';
import { flat } from '../core/maths';
import type { Game } from '../game';
import { wallBefore } from '../world/sight';
import type { Foe } from './fighter';

const from = new Vector3();
const way = new Vector3();

/** Whether a's head sees b's chest, with the eyes that it has left. */
export function canSee(a: Creature, b: Foe): boolean {
  headOf(a, from);
  chestOf(b, way).sub(from);
  const d = way.length() || 1;
  return inSight(a, way.divideScalar(d)) && isOpen(a.game, from, way, d);
}

/** Nothing solid along the unit vector `dir` for d m. Panes don't count. */
export function isOpen({ world, doors }: Game, o: Vector3, dir: Vector3, d: number): boolean {
  if (wallBefore(world, o, dir, d - 0.25)) return false;
  return !doors?.occludes(o, dir, d - 0.3);
}

const BESIDE = 0.6; // m

/** Whether a shot from the muzzle may hit somebody who isn't an enemy. */
export function blockedByFriend(h: Human, muzzle: Vector3, at: Vector3, foe: Foe): boolean {
  const { creatures, playerTarget: player } = h.game;
  for (const o of creatures) {
    if (o === h || o === foe || o.phys.dead || (o.team && o.team !== h.team) || isLiveZombie(o)) continue;
    const i = 3 * o.def.ROOT;
    if (isBetween(muzzle, at, o.rag.x[i], o.rag.x[i + 2])) return true;
  }
  return !!player?.active && player.team === h.team && isBetween(muzzle, at, player.a.x, player.a.z);
}

function isBetween(from: Vector3, to: Vector3, x: number, z: number): boolean {
  const dx = to.x - from.x;
  const dz = to.z - from.z;
  const square = dx * dx + dz * dz;
  if (square < 1e-4) return false;
  const t = ((x - from.x) * dx + (z - from.z) * dz) / square;
  return t >= 0 && t <= 1 && flat(x - from.x - t * dx, z - from.z - t * dz) < BESIDE;
}
