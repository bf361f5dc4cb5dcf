// impacts.ts: what blunt blows, walls and falls do to a body.

import type { Particle } from '../shape/body-def';
import type { Creature } from './creature';

export interface ImpactEntry {
  t: number; // s of game time
  v: number; // m/s
  part: Particle;
  zone: string | null;
}

export function applyImpact(_c: Creature, _v: number, _part: Particle): void {}
export function wallHit(_c: Creature, _v: number, _part: Particle): void {}
export function applyFallDamage(_c: Creature, _v: number): void {}
export function openSkull(_c: Creature, _part: Particle, _v: number): void {}
