// obstacles.ts: what a bullet may meet before the first body: how each kind is found, and what it and the bullet do
// to each other. Of all that lie ahead the nearest counts, whatever its kind.

import type { Creature } from '../../body/creature/creature';
import { carAhead } from '../../world/first-hit';
import type { Weapon } from '../weapon';
import { advance, energy, pass, passOrEnd, piercesArmour, type ShotState, stop, throughWalls } from './shot-state';
import { isLessLethal } from './special-rounds';

export const NOTHING = Number.POSITIVE_INFINITY; // m, where the way is clear

interface Obstacle {
  /** Metres to the nearest of its kind, at most `reach`, or NOTHING. Changes nothing. */
  look(w: Weapon, st: ShotState, reach: number, limit: number): number;
  /** The bullet arrives at what the last look has found. */
  strike(w: Weapon, st: ShotState): void;
}

/** In this order they are looked for; of two at the same distance the first is met. */
const OBSTACLES: readonly Obstacle[] = [
  explosives(),
  heldWeapons(),
  waterCooler(),
  craneGlass(),
  mapObjects(),
  doorsAndGlass(),
  vehicles(), // after the doors, to which their windows belong
];

/**
 * `reach`: m to the first body; `limit`: to where this stretch ends without one. True when something lay nearer, and
 * has dealt with the bullet.
 */
export function meetNearest(w: Weapon, st: ShotState, reach: number, limit: number): boolean {
  let nearest: Obstacle | null = null;
  let free = reach;
  for (const obstacle of OBSTACLES) {
    const t = obstacle.look(w, st, free, limit);
    if (t === NOTHING || (nearest && t >= free)) continue;
    nearest = obstacle;
    free = Math.min(free, t);
  }
  nearest?.strike(w, st);
  return nearest !== null;
}
