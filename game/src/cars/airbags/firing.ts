// firing.ts: which airbags a crash fires.

import { Vector3 } from 'three';
import { uniform } from '../../core/random';
import type { Car } from '../car';

const SIDE = 6.5; // m/s from which those beside the seats fire
const FRONT = 8; // those ahead
const ALL = 15;

const at = new Vector3();

/** A blow at a point of the car's frame, at `impact` m/s. */
export function fireAirbags(car: Car, lx: number, lz: number, impact: number): void {
  if (!car.airbagsOn || impact < SIDE) return;
  const atEnd = Math.abs(lz) > car.spec.len / 2 - 0.7 && Math.abs(lz) > 1.2 * Math.abs(lx);
  const side = lx < 0 ? -1 : 1;
  let count = 0;
  for (const bag of car.bags) {
    if (bag.t >= 0) continue;
    const meant = bag.front ? atEnd && lz > 0 && impact > FRONT : !atEnd && bag.sg === side;
    if (!meant && impact <= ALL) continue;
    bag.t = 0;
    count++;
  }
  if (count > 0) bang(car, count);
}

/** With a cloud of their powder. */
function bang({ game, pos, mat }: Car, count: number): void {
  at.copy(pos).setY(pos.y + 1);
  game.audio.thud(16, undefined, at);
  game.audio.clank(0.3, at);
  for (let n = 10 + 2 * count; n > 0; n--) {
    const { x, y, z } = at.set(uniform(-0.6, 0.6), uniform(0.9, 1.3), uniform(-0.42, 0.98)).applyMatrix4(mat);
    const vx = uniform(-0.3, 0.3);
    const vy = uniform(0.15, 0.45);
    game.fire.smoke.spawn(x, y, z, vx, vy, uniform(-0.3, 0.3), 0.12, 0.25, uniform(2.5, 4.5), 0.9, 0.1);
  }
}
