// trial.ts: cars in a game without a page, for tests, benches and scenes.

import { mindHub } from '../body/mind/trial';
import { Grips } from '../body/motion/grips';
import { H, type TrialBox } from '../body/ragdoll/trial';
import type { Game } from '../game';
import { Ropes } from '../handling/rope/ropes';
import { Interact } from '../player/interact';
import type { World } from '../world/world';
import { Car } from './car';
import { collideCars } from './driving/collisions';
import type { Controls } from './parts';
import { rayVehicles } from './ray-vehicles';
import type { CarKind } from './specs/spec';

/** Between boxes on a plain floor, in another world, or in the lab. Cars move with the people there. */
export function roadHub(place?: readonly TrialBox[] | World): Game {
  const game = mindHub(place);
  game.interact = new Interact();
  game.ropes = new Ropes(game);
  game.grips = new Grips(game);
  game.world.cars = game.cars;
  game.rayVehicles = rayVehicles;
  game.onSubstep = (h) => moveCars(game, h);
  return game;
}

export function addCar(game: Game, kind: CarKind, x = 0, z = 0, heading = 0): Car {
  const car = new Car(game, kind, x, z, heading);
  game.cars.push(car);
  return car;
}

/** With the player at the wheel. */
export function driven(game: Game, kind: CarKind, x = 0, z = 0, heading = 0): Car {
  const car = addCar(game, kind, x, z, heading);
  game.player.vehicle = car;
  car.driver = game.player;
  return car;
}

/** Cars alone. `each` sees every substep's end. */
export function roll(game: Game, seconds: number, each?: (time: number) => void): void {
  for (let n = 1; n <= Math.round(seconds / H); n++) {
    moveCars(game, H);
    game.simTime += H;
    each?.(n * H);
  }
}

export const press = (car: Car, keys: Partial<Controls>): void => {
  Object.assign(car.ctl, { throttle: 0, steer: 0, brake: false }, keys);
};

function moveCars({ cars, doors, world }: Game, h: number): void {
  for (const car of cars) car.step(h);
  collideCars(cars);
  doors?.step(h); // panes
  world.movers.sync();
}
