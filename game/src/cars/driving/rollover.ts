// rollover.ts: a car that rolls over is a rigid body, until it stands on its wheels again or lies still.

import { Quaternion, Vector3 } from 'three';
import { pull } from '../../core/gravity';
import { clamp, flat } from '../../core/maths';
import type { Car } from '../car';
import type { Tumble } from '../parts';
import { setAttitude } from './attitude';
import { ground, sample, solve } from './rollover-contacts';
import { hitGround } from './rollover-harm';
import { beginStep, coolDown, liftWheels } from './step-parts';
import { LOST } from './suspension';

const WAKES = 0.6; // m/s or rad/s from outside
const SINKS = 0.04; // m that it may reach into the ground
const ROLLING = 0.4; // m/s2 on standing wheels
const AIR = 0.25; // 1/s, spin
const MOST_SPIN = 12; // rad/s
const UPRIGHT = 0.85; // of its up axis
const LIES_AFTER = 0.6; // s nearly still

const up = new Vector3();
const kick = new Vector3();
const roll = new Quaternion();

export function rollOver(car: Car, tumble: Tumble, h: number): void {
  const { world } = car.game;
  beginStep(car);
  coolDown(car, h);
  takePushes(car, tumble);
  if (tumble.sleep && !wakes(car, tumble)) {
    finish(car, h);
  } else if (tumble.C.y < Math.max(world.pool.water, LOST) && world.inHole(tumble.C.x, tumble.C.z)) {
    pose(car, tumble); // in the water, or in the depths, the ordinary step takes over
    car.tumble = null;
    finish(car, h);
  } else {
    tumbleOn(car, tumble, h);
  }
}

/** Others push through the car's own fields, as they do while it drives. */
function takePushes(car: Car, { Q, V, w }: Tumble): void {
  car.vel(V);
  if (car.pitchV || car.rollV || car.spinV) {
    w.add(kick.set(-car.pitchV, 0, -car.rollV).applyQuaternion(Q));
    w.y += car.spinV;
    car.pitchV = car.rollV = car.spinV = 0;
  }
}

function wakes(car: Car, tumble: Tumble): boolean {
  const { V, w } = tumble;
  tumble.rest = 0;
  tumble.sleep = V.length() <= WAKES && w.length() <= WAKES;
  if (!tumble.sleep) return true;
  stop(car, tumble);
  return false;
}

function stop(car: Car, { V, w }: Tumble): void {
  V.set(0, 0, 0);
  w.set(0, 0, 0);
  car.speed = car.vy = car.yawRate = 0;
  car.slide.set(0, 0);
}

function tumbleOn(car: Car, tumble: Tumble, h: number): void {
  const { spec, game } = car;
  const { Q, C, V, w } = tumble;
  V.y -= pull() * h;
  C.addScaledVector(V, h);
  spinBy(Q, w, h);
  car._noFloor = true;
  sample(car, tumble, game.world);
  car._noFloor = false;
  solve(tumble, spec.mass);
  up.set(0, 1, 0).applyQuaternion(Q);
  if (ground.wheels > 0 && up.y > 0.5) slowDown(V, ROLLING * h);
  const sunk = Math.max(0, ground.deepest - SINKS);
  C.y += sunk;
  w.multiplyScalar(Math.exp(-AIR * h)).clampLength(0, MOST_SPIN);
  pose(car, tumble);
  car._walls(game.world, ground.low + sunk, ground.high + sunk);
  car.vel(V);
  const { y } = C;
  C.set(0, spec.hcg, 0).applyQuaternion(Q).add(car.pos).setY(y);
  hitGround(car, tumble, h);
  if (up.y > UPRIGHT && ground.wheels >= 3 && w.length() < 1.2 && Math.abs(V.y) < 1.5) standUp(car, tumble);
  else settle(car, tumble, h);
  finish(car, h);
}

/** Q' = Q + h/2 (w, 0) Q */
function spinBy(Q: Quaternion, { x, y, z }: Vector3, h: number): void {
  const k = h / 2;
  roll.set(x * k, y * k, z * k, 0).multiply(Q);
  Q.set(Q.x + roll.x, Q.y + roll.y, Q.z + roll.z, Q.w + roll.w).normalize();
}

function slowDown(V: Vector3, by: number): void {
  const speed = flat(V.x, V.z);
  const left = speed > by ? 1 - by / speed : 0;
  V.x *= left;
  V.z *= left;
}

/** Still for a while, it stays as it lies until somebody pushes it. */
function settle(car: Car, tumble: Tumble, h: number): void {
  const { V, w } = tumble;
  const still = V.length() < 0.3 && w.length() < 0.35;
  tumble.rest = still ? tumble.rest + h : 0;
  if (tumble.rest >= LIES_AFTER) {
    tumble.sleep = true;
    stop(car, tumble);
  }
  car.vy = V.y;
  car.setVel(V.x, V.z);
  car.yawRate = w.y;
}

/** Back on its wheels: the springs take what is left of the fall. */
function standUp(car: Car, tumble: Tumble): void {
  const { pos, spec, game } = car;
  pose(car, tumble);
  car.tumble = null;
  car.pitch = clamp(car.pitch, -spec.tilt, spec.tilt);
  car.roll = clamp(car.roll, -spec.tilt, spec.tilt);
  car.pitchV = car.rollV = 0;
  car.spinV = car.yawRate = tumble.w.y;
  car.vy = Math.min(0, tumble.V.y);
  car._noFloor = true;
  pos.y = Math.max(pos.y, game.world.groundAt(pos.x, pos.z, pos.y + 0.5) - 0.05);
  car._noFloor = false;
}

function pose(car: Car, { Q, C, V }: Tumble): void {
  setAttitude(car, Q);
  car.pos.set(0, -car.spec.hcg, 0).applyQuaternion(Q).add(C);
  car.vy = V.y;
  car.setVel(V.x, V.z);
}

/** As the end of any substep, but nobody drives. */
function finish(car: Car, h: number): void {
  if (car.tumble) pose(car, car.tumble);
  liftWheels(car);
  car.ctlNow = car.ctl;
  car._syncMover();
  if (car.tumble) car._water(h, car.game.world); // it lies in the shallows, or its cabin runs out
  car._doorStep(h);
  car._carry(h);
  car._escapes(h);
  car._fuelStep(h);
  if (car.cabWet) car._waterRiders(h);
}
