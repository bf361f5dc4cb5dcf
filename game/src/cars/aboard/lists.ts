// lists.ts: who sits in a car and who is on foot or lies in it: the ways from one list to the other and out of both.
// `k` is an index into `riders` or `aboard`.

import type { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { S } from '../../core/settings';
import type { Car } from '../car';
import { markOutside } from './lying';

const AFTER_CABIN = 180; // substeps: legs may still touch the door

/** `vel`: m/s with which the body flies on. */
export function dropRider(car: Car, k: number, vel: Vector3 | null): void {
  const [{ c, sl }] = car.riders.splice(k, 1);
  const { rag } = c;
  c.getupWait = undefined;
  rag.frozen = false;
  if (sl.by === c) sl.by = null;
  c.ride = null;
  rag.rideCar = null;
  rag.cabinFloor = null;
  if (!vel) return;
  const { x, px } = rag;
  const h = 1 / S.sim.physicsHz;
  for (let o = 0; o < x.length; o += 3) {
    px[o] = x[o] - vel.x * h;
    px[o + 1] = x[o + 1] - vel.y * h;
    px[o + 2] = x[o + 2] - vel.z * h;
  }
}

/** Off the seat, but still in the car. */
export function unseat(car: Car, k: number): void {
  const { c } = car.riders[k];
  dropRider(car, k, null);
  board(car, c, true);
  slump(c);
}

/** No seat holds it any longer. */
export function slump(c: Human): void {
  if (c.alive && c.state === 'sitchair') c.setState('fallen');
  else if (c.loco.mode === 'sit') c.loco.mode = 'hold';
}

/** `walk`: in a bus it makes for a door by itself. */
export function board(car: Car, c: Human, walk: boolean): void {
  if (!car.aboard.includes(c)) {
    car.aboard.push(c);
    markOutside(car, c);
  }
  c.rag.rideCar = car;
  c.rag.cabinFloor = car;
  c.inCab = car;
  if (car.spec.bus && walk) c.onBus = car;
}

export function unboard(car: Car, k: number): void {
  const [c] = car.aboard.splice(k, 1);
  const { rag } = c;
  if (c.inCab === car) {
    c.inCab = null;
    c._outside = null;
    c.extractPull = null;
    rag.cabinFloor = null;
    if (rag.rideCar === car) rag.rideCar = null;
  }
  rag.noCar = car;
  rag.noCarN = AFTER_CABIN;
  if (c.onBus === car) c.onBus = null;
}
