// drag-things.ts: the wand takes hold of what only one map has: a trolley, a lever, a laptop.

import type { Vector3 } from 'three';
import type { Game } from '../game';
import type { MapHitTarget } from '../ports';
import { TORN_OFF } from './drag-doors';

type Held = NonNullable<ReturnType<NonNullable<MapHitTarget['dragPick']>>>;

export interface ThingGrab {
  readonly place: MapHitTarget;
  readonly thing: Held;
  dist: number; // m from the eye
}

export function pickThing(game: Game, eye: Vector3, ahead: Vector3, reach: number): ThingGrab | null {
  const place: MapHitTarget | null = game.plane ?? game.backrooms;
  const thing = place?.dragPick?.(eye, ahead, reach);
  return place && thing ? { place, thing, dist: thing.t } : null;
}

/** Returns where the hand is now; null when it has lost it. */
export function pullThing({ place, thing }: ThingGrab, target: Vector3, dt: number): Vector3 | null {
  const at = place.dragPull?.(thing, target, dt);
  return at && at.distanceTo(target) < TORN_OFF ? at : null;
}
