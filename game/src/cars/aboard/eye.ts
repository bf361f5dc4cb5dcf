// eye.ts: the player's eye in a cabin. It is placed before the cars move, and these are drawn between two substeps: unless it
// followed them there, a bus at 10 m/s would shake round it by 8 cm.

import { Matrix4, Quaternion, Vector3 } from 'three';
import type { Game } from '../../game';
import type { Car } from '../car';

const moved = new Matrix4(); // what the cabin has done since the eye was placed
let turned = 0; // rad

const drawn = new Matrix4();
const pose = new Quaternion();
const turn = new Quaternion();
const ONE = new Vector3(1, 1, 1);
const UP = new Vector3(0, 1, 0);

/** The cabin in which the player stands has moved in a substep. */
export function eyeRides(step: Matrix4, by: number): void {
  moved.premultiply(step);
  turned += by;
}

/** After the cars have been placed for the picture. */
export function carryEye({ player, camera, cars }: Game): void {
  for (let i = 0; i < cars.length; i++) {
    const car = cars[i];
    if (!car.cabinP || player.vehicle) continue;
    camera.position.applyMatrix4(wayTo(car));
    camera.quaternion.premultiply(turn.setFromAxisAngle(UP, turned + car.rheading - car.heading));
    player.eyePos.copy(camera.position);
    break;
  }
  moved.identity();
  turned = 0;
}

/** From where the eye was placed to where the car is drawn. */
function wayTo({ group, body, rpos, inv }: Car): Matrix4 {
  pose.multiplyQuaternions(group.quaternion, body.quaternion);
  return drawn.compose(rpos, pose, ONE).multiply(inv).multiply(moved);
}
