// hit-points.ts: how many the player has where somebody can hurt them, and what a hit takes off without a vest.

import { S } from '../core/settings';
import type { PlayerHitEvent } from '../game';

export const MAX_HP = 200;

/** As many hit points as the player can have now. */
export const maxHp = (): number => S.debug.hpSet || MAX_HP;

// m below the eye
const HEAD = 0.13;
const TORSO = 0.72;
export const MIDDLE = 0.4; // of a hit that doesn't say where

const THROUGH = 45;
const STAB = 30;
const SHOVE = 4; // m/s, of a blow that doesn't say how fast

/** `eye`: height of the player's eye, m. */
export function zoneOf({ p }: PlayerHitEvent, eye: number): 'head' | 'torso' | 'legs' {
  const y = p?.y ?? eye - MIDDLE;
  if (y > eye - HEAD) return 'head';
  return y > eye - TORSO ? 'torso' : 'legs';
}

/** `hp`: what the player has left, which a bullet in the head always takes. */
export function bareDamage(e: PlayerHitEvent, eye: number, hp: number): number {
  const { kind, E = 0, v = SHOVE, dmg = 0 } = e;
  if (kind === 'stab') return STAB;
  if (kind === 'blunt') return 5 * v;
  if (kind !== 'bullet') return dmg;
  const zone = zoneOf(e, eye);
  if (zone === 'head') return Math.max(MAX_HP, hp);
  return zone === 'torso' ? THROUGH : Math.min(40, 18 + 0.02 * E);
}
