// spare.ts: makes a vehicle while the game goes on. It waits out of everybody's way until somebody puts it into the game.

import type { Game } from '../game';
import type { VehicleKind } from '../world/course';
import type { Car } from './car';
import { makeVehicle } from './make';
import { dressSoon } from './warm-up';

const AWAY = { x: 0, y: -500, z: 0 }; // m: under the world

interface Looks {
  readonly kind: VehicleKind;
  readonly color: number;
  readonly rim: number; // of its wheels; a motorbike has its own
}

/**
 * `then`: its body can be shown, and is hidden; null when it could not be made. With `now` that comes in this frame, which
 * may take a second.
 */
export function makeSpare(
  game: Game,
  { kind, color, rim }: Looks,
  now: boolean,
  then: (car: Car | null) => void,
): void {
  const car = makeVehicle(game, kind, 0, 0, 0, color, null, !now);
  if (!car.spec.moto) car.realWheels(rim);
  car.placeAt(AWAY, 0);
  const wait = () => {
    car.group.visible = false;
    then(car);
  };
  if (now) wait();
  else void dressSoon(car).then(() => (car.bare ? then(null) : wait()));
}
