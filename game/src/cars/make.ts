// make.ts: makes a vehicle of any kind.

import type { Game } from '../game';
import type { CarEntry, VehicleKind } from '../world/course';
import { Car } from './car';
import { Moto } from './moto/moto';

/** As `new Car` does. */
export function makeVehicle(
  game: Game,
  kind: VehicleKind,
  x: number,
  z: number,
  heading: number,
  color?: number,
  button: CarEntry['button'] | null = null,
  bare?: boolean,
): Car {
  if (kind === 'moto') return new Moto(game, x, z, heading, color, button, bare);
  return new Car(game, kind, x, z, heading, color, button, bare);
}
