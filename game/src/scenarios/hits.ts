// hits.ts: what a bullet, a blade, a blow, a blast or a burn takes off the player.

import { S } from '../core/settings';
import type { Game, PlayerHitEvent } from '../game';
import type { Player } from '../player/player';

export const MAX_HP = 200;

/** As many hit points as the player can have now. */
export const maxHp = (): number => S.debug.hpSet || MAX_HP;

// m below the eye
const HEAD = 0.13;
const TORSO = 0.72;
const MIDDLE = 0.4; // of a hit that doesn't say where

const VEST = 1400; // J, from which it stops no bullet
const THROUGH = 45;
const SIDE = 40; // sits in a vehicle: the vest doesn't cover that
const STAB = 30;
const SHOVE = 4; // m/s, of a blow that doesn't say how fast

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
export function damageOf(e: PlayerHitEvent, player: Player, hp: number): Damage {
  if (e.kind === 'bullet') return ofBullet(e, player, hp);
  if (e.kind === 'stab') return { points: STAB, vest: false };
  return { points: e.kind === 'blunt' ? 5 * (e.v ?? SHOVE) : (e.dmg ?? 0), vest: false };
}

function ofBullet({ p, E = 0, ap, less = 0 }: PlayerHitEvent, player: Player, hp: number): Damage {
  const eye = player.eyePos.y;
  const y = p?.y ?? eye - MIDDLE;
  const torso = y > eye - TORSO && y <= eye - HEAD;
  const vest = torso && !player.vehicle && E < VEST && !ap;
  let points = Math.min(40, 18 + 0.02 * E); // legs
  if (y > eye - HEAD) points = Math.max(MAX_HP, hp);
  else if (torso) points = player.vehicle ? SIDE : vest ? 6 + 0.006 * E : THROUGH;
  return { points: less > 0 ? Math.min(less, points) : points, vest };
}
