// reach.ts: how far the player's hand gets before something stands in its way.

import { Vector3 } from 'three';
import type { Game } from '../game';

const BEHIND = 0.05; // m: who leans on a wall may sink into it so far

const normal = new Vector3();

/** m to the first wall, or to a door that hangs on its hinges, at most `reach`. */
export function handReach(game: Game, o: Vector3, d: Vector3, reach: number): number {
  const wall = game.world.raycast(o.x, o.y, o.z, d.x, d.y, d.z, reach, normal);
  return doorAhead(game, o, d, Math.min(reach, wall + BEHIND));
}

/** m to the first door that hangs on its hinges; `reach` without one. Panes and what has fallen off don't count. */
export function doorAhead({ doors }: Game, o: Vector3, d: Vector3, reach: number): number {
  const hit = doors?.raycast(o, d, reach);
  return hit && !hit.door.fixed && !hit.door.free ? hit.t : reach;
}
