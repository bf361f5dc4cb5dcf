// lane.ts: how a car that nobody plays follows a lane along the street.

import type { Car } from '../../cars/car';
import { clamp, wrapPi } from '../../core/maths';

/** m, x of the northbound lane beside the parked cars. */
export const LANE_X = -5.25;

export interface LaneOptions {
  readonly dir?: 1 | -1; // along the street: 1 north, towards +z
  readonly thr?: number; // 0..1, the throttle at its target speed
  readonly stopZ?: number; // m: a line before which it stops, going north
  readonly pullV?: number; // m/s, while it still pulls out of a parking lane
  readonly ahead?: number; // m that it looks ahead at least
  readonly turn?: number; // rad from the lane that it heads at most
}

const PULLING = 1.1; // m to the lane, from which on it still pulls out
const AHEAD = 0.9; // s
const TURNS = 2.6; // steering, 1/rad
const STEADIES = 0.12; // against its turning, s/rad
const BRAKES = 4.5; // m/s2, before a line
const SHORT = 0.3; // m before it, where it comes to rest

/** Once a frame, at v m/s along the lane at x = `laneX`. */
export function driveLane(car: Car, laneX: number, v: number, o: LaneOptions = {}): void {
  const { dir = 1, thr = 0.4, stopZ, pullV = 3, ahead = 2.5, turn = 0.5 } = o;
  const { ctl, pos, speed } = car;
  car.npcDrive = true;
  const off = laneX - pos.x;
  ctl.steer = clamp(steerToLane(car, off, dir, Math.max(ahead, AHEAD * speed), turn, STEADIES), -1, 1);
  let target = dir * off > PULLING ? Math.min(v, pullV) : v;
  if (stopZ !== undefined)
    target = Math.min(target, Math.sqrt(Math.max(0, 2 * BRAKES * (stopZ - pos.z - SHORT))));
  const there = stopZ !== undefined && pos.z > stopZ - 0.4 && speed < 1.5;
  const waits = target < 0.5 && speed < 1.5;
  ctl.brake = speed > target + 1.2 || there || (stopZ === undefined && waits);
  ctl.throttle = !ctl.brake && speed < target - 0.3 ? Math.min(1, thr + 0.08 * (target - speed)) : 0;
}

/** Towards a lane `off` m beside it, by `ahead` m further on, and at most `turn` rad from the lane's direction. */
export function steerToLane(
  { heading, yawRate }: Car,
  off: number,
  dir: 1 | -1,
  ahead: number,
  turn: number,
  steadies: number,
): number {
  const aside = clamp(Math.atan2(off, ahead), -turn, turn);
  // A car that has spun keeps its full turns in its heading
  const err = wrapPi((dir > 0 ? 0 : Math.PI) + dir * aside - heading);
  return TURNS * err - steadies * yawRate;
}
