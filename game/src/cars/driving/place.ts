// place.ts: a car put somewhere, rather than driven there.

import type { Vector3 } from 'three';
import { wrapPi } from '../../core/maths';
import type { Point } from '../../world/course';
import { takeAlong } from '../aboard/carry';
import type { Car } from '../car';

export function placeAt(car: Car, pos: Readonly<Point>, heading: number, speed: number): void {
  car._m0.copy(car.mat);
  const turn = wrapPi(heading - car.heading);
  stand(car, pos, heading);
  car.speed = speed;
  car.vel(car._vPre);
  car._syncMover();
  takeAlong(car, turn);
  car.game.world.movers.sync(); // or it would push people as if it had driven here
  car.update(0);
}

/** The same car in the same motion, but elsewhere; so is what has fallen off it. Who is aboard is not moved. */
export function shift(car: Car, by: Readonly<Vector3>): void {
  for (const p of [car.pos, car.prevPos, car.rpos, car.tumble?.C]) p?.add(by);
  for (const { part } of car.bumpers) if (part.deb) part.mesh.position.add(by);
  for (const { mesh, parent } of car.loose) if (mesh.parent !== parent) mesh.position.add(by);
  for (const wheel of car.wheels) wheel.last = null; // no track leads there
  car._syncMover();
  car.game.world.movers.sync();
  car.update(0);
}

/** At rest, on its wheels and held by nothing, as if it had never been elsewhere. */
export function stand(car: Car, { x, y, z }: Readonly<Point>, heading: number): void {
  car.hoist = null;
  car.tumble = null;
  car.pos.set(x, y, z);
  car.prevPos.copy(car.pos);
  car.heading = car.prevHeading = heading;
  car.speed = car.vy = car.steer = car.spinV = 0;
  car.pitch = car.pitchV = car.roll = car.rollV = 0;
  car.slide.set(0, 0);
  car._lifts.fill(0);
  car._still = 0;
  car._doorVel.x = Number.NaN; // its doors don't swing
}
