// feeding.ts: a fierce animal eats what it has killed.

import { Vector3 } from 'three';
import { uniform } from '../../../core/random';
import type { Creature } from '../../creature/creature';
import { rootOf } from '../../creature/points';
import type { AnimalBrain } from './animal-brain';
import { ATK_EAT, snapAt } from './attacks';
import { muzzleDown, turnTo, watch } from './goals';
import { isStuck } from './standing';

const goal = new Vector3();

/**
 * Called again each frame: the first call sets the clocks, later ones walk up and then bite. The
 * clocks stand still on the way there, so a long walk doesn't shorten the meal.
 */
export function eat(b: AnimalBrain, carcass: Creature, dt: number): void {
  const { a } = b;
  const H = a.hunt;
  if (a.state !== 'eat') {
    a.setState('eat');
    H.eatT = uniform(12, 16);
    H.biteT = 0.8;
    b.stuckT = 0;
  }
  rootOf(carcass, goal);
  if (!b._steer(goal, 1.2, muzzleDown(a)) && !isStuck(b, dt)) return; // who gets no nearer eats from there
  turnTo(a, goal);
  a.loco.headDown = 1;
  watch(a, carcass, 0.1);
  H.eatT -= dt;
  H.biteT -= dt;
  // First bite after 0.8 s, then every 1.2 to 2 s: some 6 to 13 in a meal. A snap that finds
  // nothing within 0.6 m still uses up its turn.
  if (H.biteT <= 0) {
    H.biteT = uniform(1.2, 2);
    snapAt(a, carcass, 0.6, ATK_EAT);
  }
  if (H.eatT > 0) return;
  b.hunger = b.anger = 0;
  b.eatOn = null;
  b.hasDest = false;
  b.idle = 4;
  a.setState('calm');
}
