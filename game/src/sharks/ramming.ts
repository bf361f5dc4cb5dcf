// ramming.ts: a shark strikes the door of a flooded car, until that gives way.

import { Vector3 } from 'three';
import type { Car } from '../cars/car';
import type { DoorState } from '../cars/doors/door-state';
import { clamp } from '../core/maths';
import { chance, either, uniform } from '../core/random';
import type { Shark } from './shark';

const IMPACT = 7; // m/s
const SHOVE = 1.6; // m/s that the car gains

const at = new Vector3();

export function ram(s: Shark, car: Car, door: DoorState): void {
  const { mouth, yaw } = s;
  const { audio, water } = s.game;
  const half = car.spec.wid / 2;
  at.copy(mouth).applyMatrix4(car.inv);
  at.x = clamp(at.x, -half, half);
  const side = Math.sign(at.x) || door.d.sg || 1;
  car.crash(at.x, at.y, at.z, -side, 0, 0, uniform(0.035, 0.06), IMPACT);
  car._doorDamage(door, uniform(0.28, 0.48));
  if (!door.off && door.latched && chance(0.3)) spring(car, door);

  car.vel(at);
  car.setVel(at.x + SHOVE * Math.sin(yaw), at.z + SHOVE * Math.cos(yaw));
  car.vy += 0.8;
  car.spinV += uniform(-0.45, 0.45);
  car.rollV -= 0.6 * side;
  audio.clank(1, mouth);
  water.splash(mouth.x, mouth.z, 30, 2.5, 1);
  s.v /= 4;
  s.circle(uniform(1.2, 2.5), either(1, -1));
}

/** Its latch gives way, and it stands ajar. */
function spring(car: Car, door: DoorState): void {
  door.latched = false;
  door.a = Math.max(door.a, 0.35 * door.d.max);
  car._doorPose();
}
