// smell.ts: whom a shark hunts: who bleeds, is wounded or dead in the water, and in a car that stands in it.

import type { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Shark } from './shark';

/**
 * Picks a shark's prey. Each creature with a scent is measured at its nearest part within reach,
 * dropped if that lies beyond its range, and otherwise weighed by distance, bleeding and whether
 * it is hunted already. Nothing is stored here: the caller gets the best creature or null.
 */
const BLEEDS = 0.01; // ml/s
const MOST_BLOOD = 5; // ml/s that count
const FARTHEST = 90; // m
const OUT = 0.15; // m over the water that it still reaches
const OUT_OF_CAR = 0.5; // and in a car

export function smell(s: Shark): Creature | null {
  const { game, ignore, p, prey } = s;
  let found: Creature | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const c of game.creatures) {
    if ((ignore.get(c) ?? 0) > game.simTime || !hasScent(c)) continue;
    const inCar = isInCar(c);
    if (inCar && !s._wetCar(c)) continue;
    const i = s._nearestPart(c, p, inCar);
    if (i < 0) continue;
    const away = distance(c, i, p);
    if (away > rangeOf(c)) continue;
    // The lowest cost wins. Present prey gets 15 m of credit, so that the shark does not waver: at
    // 20 m without bleeding it costs 5, and loses to another that bleeds 2 ml/s at 14 m, which
    // costs 4.
    const cost = away - 5 * blood(c) - (c === prey ? 15 : 0);
    if (cost >= least) continue;
    least = cost;
    found = c;
  }
  return found;
}

export const isInCar = ({ ride, inCab }: Creature): boolean => Boolean(ride ?? inCab);

const hasScent = (c: Creature): boolean => c.wounds.length > 0 || c.phys.bleedRate > BLEEDS || !c.alive;

const blood = ({ phys }: Creature): number => Math.min(MOST_BLOOD, phys.bleedRate);

/** m from which it is smelled. */
function rangeOf(c: Creature): number {
  const wounded = c.wounds.length > 0;
  const fresh = wounded || c.phys.bleedRate > BLEEDS;
  // A wounded corpse at 5 ml/s would come to 25 + 60 + 20 = 105 m, and is held to 90.
  const range = (fresh ? 25 : 15) + 12 * blood(c) + (wounded && !c.alive ? 20 : 0);
  return Math.min(FARTHEST, range);
}

function distance({ rag: { x } }: Creature, i: number, { x: px, y: py, z: pz }: Vector3): number {
  const dx = x[3 * i] - px;
  const dy = x[3 * i + 1] - py;
  const dz = x[3 * i + 2] - pz;
  return Math.sqrt(dx * dx + dy * dy + dz * dz);
}

/**
 * Parts inside another, swallowed or too high above the water do not count; -1 if none is left.
 */
export function nearestPart(s: Shark, c: Creature, from: Vector3, inCar: boolean): number {
  const { world } = s.game;
  const { x, attached } = c.rag;
  const { sharkEaten: eaten } = c;
  const { sea } = s;
  let nearest = -1;
  let least = Number.POSITIVE_INFINITY;
  for (let i = 0, o = 0; i < c.def.NP; i++, o += 3) {
    if (attached[i] || eaten?.[i]) continue;
    const top = inCar ? sea + OUT_OF_CAR : world.waterY(x[o], x[o + 1], x[o + 2]) + OUT;
    if (x[o + 1] > top) continue;
    const away = distance(c, i, from);
    if (away >= least) continue;
    least = away;
    nearest = i;
  }
  return nearest;
}
