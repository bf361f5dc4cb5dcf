// first-hit.ts: what a ray meets first, whatever it belongs to.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Car } from '../cars/car';
import type { VehicleHit } from '../cars/ray-vehicles';
import type { Game } from '../game';
import type { Mover } from './movers';

export interface FirstHit {
  t: number; // m; Infinity where the way is clear
  readonly normal: Vector3; // out of the surface; against the ray where only the distance is known
  machine: Mover | null; // a part of one, such as a train's car
  door: boolean; // a door, a window or a pane
  car: Car | null;
  body: Creature | null;
}

/** Whether bodies count, or which. */
export type Bodies = boolean | ((c: Creature) => boolean);

const hit: FirstHit = {
  t: Number.POSITIVE_INFINITY,
  normal: new Vector3(),
  machine: null,
  door: false,
  car: null,
  body: null,
};

/**
 * What something that flies or strikes meets first within `maxT` m: a wall, a container, a machine, a door, a pane or a
 * vehicle, and a body if `bodies` count. The record is shared: copy what you keep. `inside`: the vehicle in which the ray
 * begins.
 */
export function firstHit(
  game: Game,
  o: Vector3,
  d: Vector3,
  maxT: number,
  bodies: Bodies = false,
  inside: Car | null = null,
): Readonly<FirstHit> {
  const { world } = game;
  hit.t = world.rayInFlight(o.x, o.y, o.z, d.x, d.y, d.z, maxT, hit.normal);
  hit.machine = world.machine;
  hit.door = false;
  hit.car = hit.body = null;
  let reach = Math.min(hit.t, maxT);

  const door = game.doors?.raycast(o, d, reach);
  if (door) {
    reach = meet(door.t, d);
    hit.door = true;
  }
  const car = game.cars.length > 0 ? game.rayVehicles?.(game.cars, o, d, reach, inside) : null;
  if (car) {
    reach = meet(car.t, d);
    hit.door = false;
    hit.car = car.car;
  }
  if (!bodies) return hit;
  for (const c of game.creatures) {
    if (bodies !== true && !bodies(c)) continue;
    const pick = c.pick(o, d, reach);
    if (!pick) continue;
    reach = meet(pick.t, d);
    hit.door = false;
    hit.car = null;
    hit.body = c;
  }
  return hit;
}

/**
 * The vehicle that whatever flies meets within `maxT` m, unless a pane is nearer: a car's windows belong to the doors.
 * `skip` and `screen` as for `rayVehicles`; `panes`: false for what flies through them unhindered. The record is shared.
 */
export function carAhead(
  game: Game,
  o: Vector3,
  d: Vector3,
  maxT: number,
  skip: Car | null,
  screen = false,
  panes = true,
): VehicleHit | null {
  if (game.cars.length === 0) return null;
  const pane = panes ? game.doors?.raycast(o, d, maxT) : null;
  return game.rayVehicles?.(game.cars, o, d, Math.min(maxT, pane?.t ?? maxT), skip, screen) ?? null;
}

function meet(t: number, d: Vector3): number {
  hit.normal.copy(d).negate();
  hit.machine = null;
  hit.t = t;
  return t;
}
