// player-hit.ts: a bullet meets the player, where somebody plays the player as a target.

import { Vector3 } from 'three';
import { clamp01 } from '../../core/maths';
import type { Game } from '../../game';
import type { Round } from '../profiles';
import type { Weapon } from '../weapon';
import { energy, piercesArmour, type ShotState, stop } from './shot-state';

const IN_FRONT = 0.05; // m that the player stands clear of a bullet of their own
const LESS_HARM: Partial<Record<Round, number>> = { bean: 14, pepper: 8, dragon: 18 };

/** Metres, or Infinity. Bullets of others, and an own one that hung in the air while the player walked before it. */
export function toPlayer(game: Game, st: ShotState, limit: number): number {
  const target = game.playerTarget;
  if (!target?.active || (!st.npc && target.distTo(st.o) <= IN_FRONT)) return Number.POSITIVE_INFINITY;
  return rayPlayer(game, st.o, st.dir, limit);
}

export function hitPlayer({ game }: Weapon, st: ShotState, t: number): void {
  stop(st, t);
  game.playerHit?.({
    kind: 'bullet',
    p: st.o.clone(),
    dir: st.dir.clone(),
    E: energy(st),
    ap: piercesArmour(st),
    less: (st.round && LESS_HARM[st.round]) || 0,
  });
}

const axis = new Vector3();
const toFoot = new Vector3();

/** Metres to the player's capsule, or Infinity. */
export function rayPlayer({ playerTarget }: Game, o: Vector3, d: Vector3, maxT: number): number {
  if (!playerTarget?.active || !(maxT > 0)) return Number.POSITIVE_INFINITY;
  const { a, b, r } = playerTarget;
  // Where the ray o + t d comes nearest to the capsule's axis a + s (b - a), s in 0..1
  axis.subVectors(b, a);
  toFoot.subVectors(a, o);
  const length2 = axis.lengthSq();
  const slant = axis.dot(d);
  const det = length2 - slant * slant;
  const alongside = slant < 0 ? 1 : 0; // the end that it reaches first
  const s = clamp01(det > 1e-9 ? (slant * toFoot.dot(d) - axis.dot(toFoot)) / det : alongside);
  const t = toFoot.dot(d) + s * slant;
  if (t < 0 || t > maxT) return Number.POSITIVE_INFINITY;
  const gap2 = toFoot.addScaledVector(axis, s).addScaledVector(d, -t).lengthSq();
  return gap2 > r * r ? Number.POSITIVE_INFINITY : Math.max(0, t - Math.sqrt(r * r - gap2));
}
