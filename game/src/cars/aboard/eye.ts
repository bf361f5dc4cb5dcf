// eye.ts: the player's eye in a cabin. It is placed before the cars move, and these are drawn between two substeps: unless it
// followed them there, a bus at 10 m/s would shake round it by 8 cm.

import { Matrix4, Quaternion, Vector3 } from 'three';
import type { Game } from '../../game';
import type { Car } from '../car';

const stood = new Matrix4(); // from the world into the car's frame, as the player last stood in it
const drawn = new Matrix4();
const pose = new Quaternion();
const turn = new Quaternion();
const ONE = new Vector3(1, 1, 1);
const UP = new Vector3(0, 1, 0);

let heading = 0;

/** The player has just found its place in the cabin. */
export function standsIn(car: Car): void {
  stood.copy(car.inv);
  heading = car.heading;
}

/** After the cars have been placed for the picture. */
export function carryEye({ player, camera, cars }: Game): void {
  const car = player.vehicle ? undefined : cars.find(({ cabinP }) => cabinP);
  if (!car) return;
  pose.multiplyQuaternions(car.group.quaternion, car.body.quaternion);
  drawn.compose(car.rpos, pose, ONE).multiply(stood);
  camera.position.applyMatrix4(drawn);
  camera.quaternion.premultiply(turn.setFromAxisAngle(UP, car.rheading - heading));
  player.eyePos.copy(camera.position);
}
