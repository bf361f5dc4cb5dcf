// ray-vehicles.ts: the nearest vehicle in the way of whatever flies, falls or looks along a ray.

import type { Matrix4, Vector3 } from 'three';
import type { Car } from './car';
import { type CarSurfaceHit, carSurfaceHit, meetScreen } from './damage/ray';

export interface VehicleHit extends CarSurfaceHit {
  car: Car;
  slow?: number; // x, left of a bullet's speed by armour: `shot` writes it
}

const test = carSurfaceHit();
let found: VehicleHit | null = null; // one record for all callers

/**
 * Up to maxT m along the unit vector d. The ray passes through `skip`, in which somebody sits who shoots or throws; with
 * `screen` it meets dashboards, also that one's. The record is shared: copy what you keep.
 */
export function rayVehicles(
  cars: readonly Car[],
  o: Vector3,
  d: Vector3,
  maxT: number,
  skip: Car | null = null,
  screen = false,
): VehicleHit | null {
  let best = -1;
  for (let i = 0; i < cars.length; i++) {
    const car = cars[i];
    if (!car.group.visible) continue; // a scenario keeps it for later
    const limit = best >= 0 ? best : maxT;
    let t = -1;
    if (car !== skip) t = car.raycast(o, d, limit, test, screen);
    else if (screen) t = meetScreen(car, o, d, limit, -1, test);
    if (t < 0 || (best >= 0 && t >= best)) continue;
    best = t;
    keep(car, t);
  }
  return best >= 0 ? found : null;
}

function keep(car: Car, t: number): void {
  found ??= { ...carSurfaceHit(), car };
  const { hit, wn, part, wi, leaf, su, sv } = test;
  found.hit.p.copy(hit.p);
  found.hit.rest.copy(hit.rest);
  found.hit.n.copy(hit.n);
  found.hit.rn.copy(hit.rn);
  found.wn.copy(wn);
  found.part = part;
  found.wi = wi;
  found.leaf = leaf;
  found.su = su;
  found.sv = sv;
  found.moves = speedOf(car, part === 'door' ? leaf : null);
  found.car = car;
  found.t = t;
}

/** A door swings by itself, or lies where it was torn off. */
function speedOf({ mover, doorSt }: Car, leaf: Matrix4 | null): Readonly<Vector3> {
  for (let i = 0; leaf && i < doorSt.length; i++) {
    const { M, M2, mv } = doorSt[i];
    if ((M === leaf || M2 === leaf) && mv.active) return mv.vel;
  }
  return mover.vel;
}
