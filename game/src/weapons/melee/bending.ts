// bending.ts: how far a hand or a weapon reaches: who strikes downward bends, and reaches as far ahead as at eye level.

import type { Vector3 } from 'three';
import type { Game } from '../../game';

const LOWEST = 0.75; // m over the ground, of the eye of somebody who bends
const MOST = 0.85; // m that a standing person bends; a giant as much deeper as he is taller

/**
 * m along the unit vector `d` from the eye, for what reaches `reach` m straight ahead. From an eye that is b m lower the
 * way is t = b s + sqrt(reach2 - b2 c2), where d sinks by s and goes ahead by c; it is longest for b = reach s / c.
 */
export function reachAlong({ player }: Game, d: Vector3, reach: number): number {
  if (player.vehicle || player._swim) return reach;
  const far = reach + player.wider;
  const s = -d.y;
  if (s <= 0) return far;
  const room = Math.min(MOST + player.taller, Math.max(0, player.eyePos.y - player.position.y - LOWEST));
  const c = Math.sqrt(Math.max(1e-6, 1 - s * s));
  const b = Math.min(room, (far * s) / c);
  return b * s + Math.sqrt(Math.max(0, far * far - b * b * c * c));
}
