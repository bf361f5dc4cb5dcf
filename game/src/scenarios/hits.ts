// hits.ts: what a bullet, a blade, a blow, a blast or a burn takes off the player.

import type { Game, PlayerHitEvent } from '../game';
import { bareDamage, MIDDLE, zoneOf } from '../player/hit-points';
import type { Player } from '../player/player';

const VEST = 1400; // J, from which it stops no bullet
const SIDE = 40; // sits in a vehicle: the vest doesn't cover that

/** For scripts: a hit on the chest, with so many J, m/s or hit points. */
export function strike(game: Game, kind: PlayerHitEvent['kind'], amount?: number): void {
  const p = game.player.eyePos.clone();
  p.y -= MIDDLE;
  game.playerHit?.({ kind, p, E: amount, v: amount, dmg: amount });
}

export interface Damage {
  points: number;
  vest: boolean; // has stopped the bullet
}

/** `hp`: what the player has left. */
export function damageOf(e: PlayerHitEvent, { eyePos, vehicle }: Player, hp: number): Damage {
  const { kind, E = 0, ap, less = 0 } = e;
  const bare = bareDamage(e, eyePos.y, hp);
  if (kind !== 'bullet') return { points: bare, vest: false };
  const torso = zoneOf(e, eyePos.y) === 'torso';
  const vest = torso && !vehicle && E < VEST && !ap;
  const points = vest ? 6 + 0.006 * E : torso && vehicle ? SIDE : bare;
  return { points: less > 0 ? Math.min(less, points) : points, vest };
}
