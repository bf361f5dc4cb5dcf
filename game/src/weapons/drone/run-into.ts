// run-into.ts: vehicles that drive into a drone. Seen from the vehicle it is the drone that comes.

import { Matrix4, Vector3 } from 'three';
import type { Car } from '../../cars/car';
import type { Game } from '../../game';
import { type DroneHit, probeVehicle } from './contacts';
import type { DroneTool } from './drone';

const STILL = 1e-4; // m in a frame
const PUT = 5; // m in a frame: it was put there, and met nothing on its way
const BEFORE = 0.1; // m from the drone's middle to what pushes it along

const seen = new WeakMap<Car, Matrix4>(); // into the frame of each vehicle, as it stood when the drone last looked
const came = new Vector3();

/** From here on they may run into it. */
export function watchVehicles({ cars }: Game): void {
  for (const car of cars) {
    let frame = seen.get(car);
    if (!frame) {
      frame = new Matrix4();
      seen.set(car, frame);
    }
    frame.copy(car.inv);
  }
}

/** What has met it since the last frame; `out`: where it is now, right before that. */
export function runInto(d: DroneTool, out: Vector3): DroneHit | null {
  const { game, pos, cabin } = d;
  let found: DroneHit | null = null;
  for (const car of game.cars) {
    const frame = seen.get(car);
    if (found || !frame || car === cabin || !isNear(car, pos)) continue;
    came.copy(pos).applyMatrix4(frame).applyMatrix4(car.mat); // there it would be, had it gone along
    const moved = came.distanceTo(pos);
    if (moved < STILL || moved > PUT) continue;
    found = probeVehicle(game, d, car, came, pos);
    if (found) out.lerpVectors(came, pos, Math.max(0, found.d - BEFORE) / moved);
  }
  watchVehicles(game);
  return found;
}

const isNear = ({ group, pos, spec }: Car, p: Vector3): boolean =>
  group.visible && pos.distanceToSquared(p) < (spec.len / 2 + PUT) ** 2;
