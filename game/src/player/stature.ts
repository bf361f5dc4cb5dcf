// stature.ts: how far a player of another size reaches. From a giant's own eye, 6 m up, nothing would be within reach.

import { S } from '../core/settings';
import type { Point } from '../world/course';
import { radiusOf } from './collision';
import type { Player } from './player';

const NEAREST = 0.3; // m over the ground, as for everybody else

/**
 * m from the player's eye to a point. Who is larger than usual bends down to it, as far as to where other people's eyes
 * are, and is as much nearer as he is wider.
 */
export function reachTo(P: Player, { x, y, z }: Point): number {
  const { eyePos: eye } = P;
  const dx = x - eye.x;
  const dz = z - eye.z;
  const flat = Math.sqrt(dx * dx + dz * dz);
  const down = eye.y - y;
  if (S.debug.playerSize <= 1) return Math.sqrt(flat * flat + down * down);
  const near = Math.max(Math.min(flat, NEAREST), flat - P.wider);
  const bent = down < 0 ? down : Math.max(0, down - P.taller);
  return Math.sqrt(near * near + bent * bent);
}

/** m that the eye is higher over the feet than usual. */
export const taller = ({ eyePos, position }: Player): number =>
  S.debug.playerSize <= 1 ? 0 : Math.max(0, eyePos.y - position.y - S.player.eyeHeight);

/** m that the body is wider than usual, to each side. */
export const wider = (P: Player): number => Math.max(0, radiusOf(P) * (1 - 1 / P._size));
