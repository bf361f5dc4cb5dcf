// attitude.ts: heading, pitch and roll as one rotation, and back.

import { Euler, type Quaternion } from 'three';
import type { Car } from '../car';

const angles = new Euler(0, 0, 0, 'YXZ');

/**
 * A positive pitch lifts the nose, but a positive turn about x lowers what lies ahead, hence the
 * minus signs.
 */
export function attitude(
  { heading, pitch, roll }: Pick<Car, 'heading' | 'pitch' | 'roll'>,
  out: Quaternion,
): Quaternion {
  return out.setFromEuler(angles.set(-pitch, heading, -roll, 'YXZ'));
}

/**
 * Past the vertical, other angles come back for the same rotation.
 */
export function setAttitude(car: Car, Q: Quaternion): void {
  angles.setFromQuaternion(Q, 'YXZ');
  car.heading = angles.y;
  car.pitch = -angles.x;
  car.roll = -angles.z;
}
