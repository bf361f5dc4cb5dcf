// use.ts: where the player gets in, and the buttons that bring the car back.

import { Vector3 } from 'three';
import { t } from '../core/text';
import type { CarEntry, Point } from '../world/course';
import type { Car } from './car';

const BUS_RANGE = 3.6; // m
const CAR_RANGE = 3.2;
const BUTTON_RANGE = 2.4;

export function addUsePoints(car: Car, button: CarEntry['button'] | null): void {
  const { game, spec, kind } = car;
  game.interact.add({
    pos: car.intPos,
    range: spec.bus ? BUS_RANGE : CAR_RANGE,
    label: () => t('int.car.enter'),
    // Asked anew at every call, so the offer follows the car's state: a driver in it, a player who
    // already sits in some vehicle, `noEnter` or a shut door in the way each take it away.
    enabled: () => !car.driver && !game.player.vehicle && !car.noEnter && !car.doorBlocksSeat(),
    fn: () => game.enterCar(car),
  });
  if (!button) return;
  const { bags } = button;
  // With `bags` there are two buttons: a sedan's first reads `int.car.respawn.sedan.nobags` and
  // passes false, the second `.bags` and true. Without, one plain label does.
  addButton(car, button, `int.car.respawn.${kind}${bags ? '.nobags' : ''}`, false);
  if (bags) addButton(car, new Vector3(...bags), `int.car.respawn.${kind}.bags`, true);
}

function addButton(car: Car, { x, y, z }: Point, text: string, bags: boolean): void {
  car.game.interact.add({
    pos: new Vector3(x, y, z),
    range: BUTTON_RANGE,
    label: () => t(text),
    fn: () => car.respawn(bags),
  });
}
