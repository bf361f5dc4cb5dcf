// broken-lamps.ts: lamps that are dark for good.

import { Vector3 } from 'three';
import type { Car } from '../car';

const at = new Vector3();

export function breakLight(car: Car, i: number): void {
  const lamp = car.lights[i];
  if (!lamp || lamp.broken) return;
  lamp.broken = true;
  car.game.audio.tink(0.6, at.copy(lamp.c).applyMatrix4(car.mat));
}

/** Within r m of a point of the undented body. */
export function breakLightsNear(car: Car, p: Vector3, r: number): void {
  car.lights.forEach(({ c, sx, sy }, i) => {
    if (c.distanceTo(p) < r + Math.max(sx, sy) / 2) breakLight(car, i);
  });
}
