// projectile-way.ts: what a rocket or a 40 mm grenade meets on one stretch of its flight, the water included.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Car } from '../cars/car';
import type { Game } from '../game';
import { firstHit } from '../world/first-hit';

/** Shared: copy what you keep. */
export interface Struck {
  t: number; // m
  car: Car | null;
  body: Creature | null;
}

const struck: Struck = { t: 0, car: null, body: null };

/** Along the unit vector d, within `length` m. `skip`: the vehicle out of which it was fired. */
export function wayOf(
  game: Game,
  o: Vector3,
  d: Vector3,
  length: number,
  skip: Car | null,
): Readonly<Struck> | null {
  const { t, car, body } = firstHit(game, o, d, length, true, skip);
  const wet = game.water ? game.world.toWater(o, d, Math.min(t, length)) : Number.POSITIVE_INFINITY;
  if (wet <= length) return Object.assign(struck, { t: wet, car: null, body: null });
  return t <= length ? Object.assign(struck, { t, car, body }) : null;
}

const JUST_OFF = 0.03; // m
const out = new Vector3();

/** What a machine has just run over bursts before it, not inside, from where its blast would reach nothing. */
export function leaveMachine({ world }: Game, p: Vector3): void {
  const depth = world.sphereInFlight(p.x, p.y, p.z, JUST_OFF, out);
  if (world.machine) p.addScaledVector(out, depth);
}
