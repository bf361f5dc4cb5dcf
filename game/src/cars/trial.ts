// trial.ts: cars in a game without a page, for tests, benches and scenes.

import type { Human } from '../body/human/human';
import { addMind, live, mindHub } from '../body/mind/trial';
import { Grips } from '../body/motion/grips';
import { H, limpBody, type TrialBox } from '../body/ragdoll/trial';
import { FuelPuddles } from '../fx/fuel/fuel-puddles';
import type { Game } from '../game';
import { Ropes } from '../handling/rope/ropes';
import { Interact } from '../player/interact';
import type { VehicleKind } from '../world/course';
import type { World } from '../world/world';
import type { Car } from './car';
import { collideCars } from './driving/collisions';
import { startBurn, vehExtinguish, vehFlame } from './fire/ignition';
import { makeVehicle } from './make';
import type { Controls } from './parts';
import { rayVehicles } from './ray-vehicles';

/** Between boxes on a plain floor, in another world, or in the lab. Cars move with the people there. */
export function roadHub(place?: readonly TrialBox[] | World): Game {
  const game = mindHub(place);
  game.interact = new Interact();
  game.ropes = new Ropes(game);
  game.grips = new Grips(game);
  game.fuel = new FuelPuddles(game);
  game.world.cars = game.cars;
  Object.assign(game, { rayVehicles, startBurn, vehFlame, vehExtinguish });
  game.onSubstep = (h) => moveCars(game, h);
  return game;
}

export function addCar(game: Game, kind: VehicleKind, x = 0, z = 0, heading = 0): Car {
  const car = makeVehicle(game, kind, x, z, heading);
  game.cars.push(car);
  return car;
}

/** With the player at the wheel. */
export function driven(game: Game, kind: VehicleKind, x = 0, z = 0, heading = 0): Car {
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

/** How somebody lies: tilted ahead and rolled to the left, rad. */
export const LYING = { back: [-Math.PI / 2, 0], belly: [Math.PI / 2, 0], side: [0, Math.PI / 2] } as const;

/** Somebody, dead unless `alive`, who lies with the middle at (x, 0). `heading` is where the face looked, standing. */
export function layDown(
  game: Game,
  x: number,
  lies: keyof typeof LYING = 'back',
  heading = Math.PI / 2,
  alive = false,
): Human {
  const { h } = addMind(game, { heading });
  const [tilt, roll] = LYING[lies];
  const { rag } = h;
  rag.x.set(limpBody(game.world, { x, height: 0.02, heading, tilt, roll }).x);
  rag.px.set(rag.x);
  rag.x0.set(rag.x);
  if (!alive) h.phys.kill('brain');
  h.setState(alive ? 'fallen' : 'dead');
  live(game, alive ? 0.3 : 1.5);
  return h;
}

function moveCars({ cars, doors, world }: Game, h: number): void {
  for (const car of cars) car.step(h);
  collideCars(cars);
  doors?.step(h); // panes
  world.movers.sync();
}
