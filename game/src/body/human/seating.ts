// seating.ts: puts a person straight onto a chair or a vehicle's seat.

import { Quaternion } from 'three';
import type { WorldSeat } from '../../cars/aboard/records';
import type { Car } from '../../cars/car';
import type { CarSeat } from '../../cars/specs/spec';
import { uniform } from '../../core/random';
import type { Seat } from '../../world/course';
import { floorBefore } from '../../world/floor';
import type { Human } from './human';
import { takeGaitPose } from './target-pose';

export function sitAt(h: Human, seat: Seat, sitFor: number, floorY: number | null): void {
  const { brain, loco, rag } = h;
  const floor = floorY ?? floorBefore(h.world, seat);
  // Standing there first makes the twist of the bones agree with the way the seat faces.
  rag.reset(seat.x, floor, seat.z, Math.atan2(seat.fx, seat.fz));
  loco.snapSitChair(seat, floor);
  takeGaitPose(h);
  rag.x.set(rag.T);
  rag.px.set(rag.T);
  rag.TV.fill(0);
  rag.updateFrames();
  h.prevT.set(rag.T);

  seat.by = h;
  brain.seat = seat;
  brain.seatT = 0;
  brain.sitFor = sitFor;
  h.state = 'sitchair';
  h.stateT = 0;
}

export function sitInCar(h: Human, car: Car, sl: CarSeat): void {
  const hold = {
    lean: new Quaternion(),
    roof: Number.POSITIVE_INFINITY,
    size: h.def.scale ?? 1,
    slide: 0,
    back: 0,
    wheel: null,
  };
  car._standUp();
  const seat = car.seatWorld<WorldSeat>(sl, { x: 0, y: 0, z: 0, fx: 0, fz: 1, by: null, hold });
  h.sitAt(seat, uniform(60, 260), seat.floorY);
  car.addRider(h, sl, seat);
  h.syncPose();
}
