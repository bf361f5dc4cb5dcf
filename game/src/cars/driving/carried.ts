// carried.ts: a car that something else moves: the crane's magnet, or its own rocket kit.

import type { Car } from '../car';
import type { Hoist } from '../parts';
import type { Rocket } from '../rocket-kit/rocket';
import { beginStep, coolDown, liftWheels } from './step-parts';

/** No engine, springs or walls: the crane says where it is. */
export function hang(car: Car, hoist: Hoist, h: number): void {
  begin(car, h);
  car.pos.copy(hoist.pos);
  car.heading = hoist.heading;
  car.pitch = hoist.pitch;
  car.roll = hoist.roll;
  car.pitchV = car.rollV = car.spinV = 0;
  car.yawRate = hoist.yawRate;
  car.vy = hoist.vel.y;
  car.setVel(hoist.vel.x, hoist.vel.z);
  liftWheels(car);
  finish(car, h);
}

export function fly(car: Car, rocket: Rocket, h: number): void {
  const { world } = car.game;
  begin(car, h);
  rocket.fly(h, world);
  liftWheels(car);
  car._walls(world);
  finish(car, h);
}

function begin(car: Car, h: number): void {
  beginStep(car);
  coolDown(car, h);
  car.ctlNow = car.ctl;
}

/** Its cabin drains, its doors swing, its riders come along. */
function finish(car: Car, h: number): void {
  car._syncMover();
  car._water(h, car.game.world);
  car._doorStep(h);
  car._carry(h);
  car._fuelStep(h);
}
