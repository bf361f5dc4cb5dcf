// cars.ts: the cars of the street: the two patrol cars, the one that is stopped, and those parked along the kerb.

import { whenDressed } from '../../cars/build';
import type { Car } from '../../cars/car';
import { dressPolice } from '../../cars/police/dress';
import type { CarSeat } from '../../cars/specs/spec';
import { either, oneOf, shuffled } from '../../core/random';
import { CAR_COLORS, RIMS } from '../../world/street/car-colours';
import type { TrafficStop } from './stop';

export const driverSeat = ({ seats }: Car): CarSeat => seats.find(({ driver }) => driver) ?? seats[0];

/** Once: who may drive them, and what makes two of them patrol cars. */
export function equipCars({ police, backup, pool, cfg }: TrafficStop): void {
  for (const car of pool) car.noEnter = car.lockDoors = true;
  backup.noEnter = true;
  police.needDoor = true;
  police.first = true; // the player sits in it
  const [ours, theirs] = cfg.lamps ?? [];
  whenDressed(police, () => dressPolice(police, '12', { mdt: true, light: ours }));
  whenDressed(backup, () => dressPolice(backup, '27', { light: theirs }));
}

/** At every start. */
export function placeCars(stop: TrafficStop): void {
  const { pool, backup, cfg } = stop;
  const stopped = choose(pool);
  const others = shuffled(pool.filter((car) => car !== stopped));
  const paints = shuffled(CAR_COLORS);
  [stopped, ...others].forEach((car, i) => {
    park(car, ...cfg.spots[i]);
    car.paint(paints[i]);
    car.realWheels(oneOf(RIMS));
    car.noEnter = car.lockDoors = true;
    car.npcLights = false;
  });
  park(backup, ...cfg.garage, 0);
  backup.group.visible = false;
  stopped.first = true;
  stopped.npcLights = true; // its engine runs
  stop.car = stopped;
  stop.drvSeat = driverSeat(stopped);
  stop.winIdx = stopped.spec.doors.find(({ sg, zc }) => sg > 0 && zc > 0)?.win[0] ?? 2;
}

/** While the page still makes the cars' bodies, one that has its own. */
function choose(pool: readonly Car[]): Car {
  const seen = pool.filter(({ bare }) => !bare);
  const cars = seen.length > 0 ? seen : pool;
  const kind = either('ev', 'sedan');
  return cars.find((car) => car.kind === kind) ?? cars[0];
}

/** As new, and at rest there. */
function park(car: Car, x: number, z: number, heading: number): void {
  car.home = { x, z, heading };
  car.winDrop.length = 0;
  car.respawn(false, true);
  still(car);
  car.npcDrive = false;
  car.group.visible = true;
}

/** At the end, and before a new stop: nobody drives them any more. */
export function stillCars({ car, backup, game }: TrafficStop): void {
  still(car);
  still(backup);
  game.audio.siren(backup, backup.pos, false);
}

export function still(car: Car): void {
  Object.assign(car.ctl, { throttle: 0, steer: 0, brake: true });
  car.blinker = 0;
}
