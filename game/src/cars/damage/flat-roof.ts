// flat-roof.ts: a car under something heavy and level: nothing of it stands higher than its roof does now.

import { Vector3 } from 'three';
import type { Car } from '../car';

const PROUD = 0.06; // m by which a pane may stand over the roof before it breaks
const LINING = 0.05; // m
const DOWN = new Vector3(0, -1, 0);

export function flattenRoof(car: Car): void {
  const { spec, roofCrush, glass, game } = car;
  if (spec.moto) return;
  const top = spec.y1 - roofCrush;
  car.deform?.press(top);
  fitCabin(car);
  spec.windows.forEach(({ o, Y, v1 }, i) => {
    if (glass[i] && o.y + v1 * Y.y > top + PROUD) game.doors?.smashCarGlass(glass[i], DOWN);
  });
}

/** Seats and steering wheel are pressed together as far as the roof has come down. */
export function fitCabin({ spec, roofCrush, interior, steerSpin }: Car): void {
  const { cab, y1, wheelS } = spec;
  if (!interior || !cab) return;
  const k = 1 - roofCrush / (y1 - cab.floor - LINING);
  const lift = (1 - k) * cab.floor;
  interior.scale.y = k;
  interior.position.y = lift;
  if (steerSpin?.parent) steerSpin.parent.position.y = lift + k * wheelS[1];
}
