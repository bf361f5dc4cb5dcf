// own-velocity.ts: how fast the player's hand moves: what it throws or sprays goes along.

import type { Vector3 } from 'three';
import type { Game } from '../game';

/** m/s, in the world. At the wheel the player moves with the car. */
export function ownVelocity({ player }: Game, out: Vector3): Vector3 {
  return player.vehicle ? player.vehicle.vel(out) : out.copy(player.velocity);
}
