// parked.ts: a car that stands still is left where it stands until something moves it. Springs, walls and colliders
// of the lab's four vehicles cost a tenth of a frame, although nobody had touched them.

import type { Car } from '../car';
import { beginStep } from './step-parts';

const SETTLES = 0.5; // s
const MOVES = 1e-5; // in a substep: a millimetre or a milliradian in a second
const TURNS = 1e-4; // rad of steering in a substep
// Substeps after which it makes sure that nothing has changed; sooner among loose containers, which may carry it
const LOOKS = 60;
const LOOKS_OFTEN = 10;

export const isParked = ({ _still }: Car): boolean => _still >= SETTLES;

/** It was struck, mended or fitted out anew. */
export function stir(car: Car): void {
  car._still = 0;
}

/** Whether it may stay as it is for this substep. Now and then it takes one as if it drove. */
export function staysParked(car: Car): boolean {
  if (!isParked(car)) return false;
  if (isMoved(car)) {
    stir(car);
    return false;
  }
  return --car._looks > 0;
}

/** Whoever pushes, pulls, lifts or drives it changes one of these. Under its driver it answers at once. */
function isMoved(car: Car): boolean {
  const { ctl, slide, pos, prevPos } = car;
  return (
    car.driver !== null ||
    car.speed !== 0 ||
    car.vy !== 0 ||
    car.spinV !== 0 ||
    car.pitchV !== 0 ||
    car.rollV !== 0 ||
    slide.x !== 0 ||
    slide.y !== 0 ||
    ctl.throttle !== 0 ||
    ctl.steer !== 0 ||
    car.heading !== car.prevHeading ||
    pos.x !== prevPos.x ||
    pos.y !== prevPos.y ||
    pos.z !== prevPos.z
  );
}

/** After a substep of h s on its wheels. */
export function parkIfStill(car: Car, h: number): void {
  car._still = standsStill(car) ? car._still + h : 0;
  if (isParked(car)) park(car);
}

function standsStill({ mat, _m0, steer, _steer0, driver, ctl, ctlNow, bilge, _lifts, dmg }: Car): boolean {
  if (driver || ctl.throttle !== 0 || ctlNow !== ctl || Math.abs(steer - _steer0) > TURNS || bilge.wet)
    return false;
  const now = mat.elements;
  const before = _m0.elements;
  for (let i = 0; i < 15; i++) if (!(Math.abs(now[i] - before[i]) < MOVES)) return false;
  // Not while it lies on somebody, or sinks on a tyre
  for (let i = 0; i < 4; i++) if (_lifts[i] !== 0 || dmg.w[i].leak > 0) return false;
  return true;
}

/** Wholly at rest: as it stands now it is drawn. */
function park(car: Car): void {
  car.speed = car.vy = car.spinV = car.pitchV = car.rollV = car.yawRate = car.acc = 0;
  car.slide.x = car.slide.y = 0;
  car._syncMover();
  beginStep(car);
  car._drawn = false;
  const { world } = car.game;
  car._looks = (world.dyn ? LOOKS_OFTEN : LOOKS) + (car.mover.idx % 4); // not all of them in the same substep
}
