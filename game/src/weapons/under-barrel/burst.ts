// burst.ts: how a 40 mm grenade goes off, in flight or where it has lain.

import type { Vector3 } from 'three';
import { grenadeStats } from '../../core/custom-stats';
import type { ExplodeOpts, Game } from '../../game';

const GL_BLAST: Readonly<ExplodeOpts> = { tnt: 0.08, frags: 300 };

/** `type`: one of GL_TYPES. The player's own goes by its recipe of now, or as an ordinary one when that is gone. */
export function glBurst(game: Game, p: Vector3, type: string): void {
  if (type === 'flash') game.grenades._flashbang(p);
  else game.explode(p, (type === 'custom' && grenadeStats()) || GL_BLAST);
}
