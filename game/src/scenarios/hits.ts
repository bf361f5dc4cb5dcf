// hits.ts: what a bullet, a blade, a blow, a blast or a burn takes off the player.

import type { Game, PlayerHitEvent } from '../game';
import { bareDamage, MIDDLE, zoneOf } from '../player/hit-points';

const VEST = 1400; // J, from which it stops no bullet
const SIDE = 40; // sits in a vehicle: the vest doesn't cover that

/** For scripts: a hit on the chest, with so many J, m/s or hit points. */
export function strike(game: Game, kind: PlayerHitEvent['kind'], amount?: number): void {
  const p = (game.playerTarget?.eye ?? game.player.eyePos).clone();
  p.y -= MIDDLE;
  game.playerHit?.({ kind, p, E: amount, v: amount, dmg: amount });
}

export interface Damage {
  points: number;
  vest: boolean; // has stopped the bullet
}

/** `eye`: height of the player's eye, m. `seated`: in a vehicle. `hp`: what the player has left. */
export function damageOf(e: PlayerHitEvent, eye: number, seated: boolean, hp: number): Damage {
  const { kind, E = 0, ap, less = 0 } = e;
  const bare = bareDamage(e, eye, hp);
  if (kind !== 'bullet') return { points: bare, vest: false };
  const torso = zoneOf(e, eye) === 'torso';
  const vest = torso && !seated && E < VEST && !ap;
  const points = vest ? 6 + 0.006 * E : torso && seated ? SIDE : bare;
  return { points: less > 0 ? Math.min(less, points) : points, vest };
}
