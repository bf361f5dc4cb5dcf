// run-into.ts: vehicles and machines that drive into a drone. Seen from them it is the drone that comes.

import { Matrix4, Vector3 } from 'three';
import type { Car } from '../../cars/car';
import type { Game } from '../../game';
import type { Mover } from '../../world/movers';
import { type DroneHit, probeMoving } from './contacts';
import type { DroneTool } from './drone';

const STILL = 1e-4; // m in a frame
const PUT = 5; // m in a frame: it was put there, and met nothing on its way
const BEFORE = 0.1; // m from the drone's middle to what pushes it along

const seen = new WeakMap<Car | Mover, Matrix4>(); // into the frame of each, as it stood when the drone last looked
const came = new Vector3();
const pose = new Matrix4();
const ONE = new Vector3(1, 1, 1);

/** From here on they may run into it. */
export function watchTraffic({ cars, world }: Game): void {
  for (const car of cars) frameOf(car).copy(car.inv);
  for (const part of world.movers.machines) frameOf(part).copy(poseOf(part)).invert();
}

function frameOf(thing: Car | Mover): Matrix4 {
  let frame = seen.get(thing);
  if (!frame) {
    frame = new Matrix4();
    seen.set(thing, frame);
  }
  return frame;
}

const poseOf = ({ pos, quat }: Mover): Matrix4 => pose.compose(pos, quat, ONE);

/** What has met it since the last frame; `out`: where it is now, right before that. */
export function runInto(d: DroneTool, out: Vector3): DroneHit | null {
  const { game, pos, cabin } = d;
  let found: DroneHit | null = null;
  for (const car of game.cars) {
    if (!found && car !== cabin && isNear(car, pos)) found = comesUpon(d, car, car.mat, out);
  }
  for (const part of game.world.movers.machines) {
    if (!found && part.active && part.pos.distanceToSquared(pos) < (part.rad + PUT) ** 2) {
      found = comesUpon(d, part, poseOf(part), out);
    }
  }
  watchTraffic(game);
  return found;
}

const isNear = ({ group, pos, spec }: Car, p: Vector3): boolean =>
  group.visible && pos.distanceToSquared(p) < (spec.len / 2 + PUT) ** 2;

function comesUpon(d: DroneTool, thing: Car | Mover, now: Matrix4, out: Vector3): DroneHit | null {
  const { game, pos } = d;
  const frame = seen.get(thing);
  if (!frame) return null;
  came.copy(pos).applyMatrix4(frame).applyMatrix4(now); // there it would be, had it gone along
  const moved = came.distanceTo(pos);
  if (moved < STILL || moved > PUT) return null;
  const found = probeMoving(game, d, thing, came, pos);
  if (found) out.lerpVectors(came, pos, Math.max(0, found.d - BEFORE) / moved);
  return found;
}
