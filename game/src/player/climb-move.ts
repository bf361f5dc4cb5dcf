// climb-move.ts: the scripted move that lifts the player out of the water or off a ladder's top.

import { smoothstep } from '../core/maths';
import type { ClimbMove, Player } from './player';

/** To the feet's new place, in T seconds. */
export function startClimb(P: Player, x1: number, y1: number, z1: number, T: number): void {
  const { x, y, z } = P.position;
  P._climb = { x0: x, y0: y, z0: z, x1, y1, z1, t: 0, T };
  P.velocity.set(0, 0, 0);
}

/** The body rises first and steps forward at the end, bent low. */
export function advanceClimb(P: Player, c: ClimbMove, dt: number): void {
  c.t = Math.min(1, c.t + dt / c.T);
  const up = smoothstep(0, 0.75, c.t);
  const ahead = smoothstep(0.45, 1, c.t);
  P.position.set(c.x0 + (c.x1 - c.x0) * ahead, c.y0 + (c.y1 - c.y0) * up, c.z0 + (c.z1 - c.z0) * ahead);
  P.velocity.set(0, 0, 0);
  P.crouch = Math.max(P.crouch, 0.8 * Math.sin(Math.PI * c.t));
  leaveGround(P);
  if (c.t < 1) return;
  P.onGround = true;
  P._climb = null;
}

/** Moves without collision leave no ceiling behind: a stale one would press the player down later. */
export function leaveGround(P: Player): void {
  P.onGround = false;
  P._lowCeil = false;
  P._prevHead = null;
}
