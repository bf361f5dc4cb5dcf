// lost-driver.ts: a vehicle that nobody able drives any longer, and what is left of it when it has come to rest.

import { Moto } from '../../cars/moto/moto';
import { clamp, flat } from '../../core/maths';
import { chance, either, uniform } from '../../core/random';
import { able } from './driver';
import type { Highway } from './highway';
import type { HighwaySlot } from './slot';

/**
 * Draws the chances once; loose() plays them out frame by frame against looseT, which therefore
 * starts at 0 here.
 */
export function toLoose(T: HighwaySlot): void {
  const { car, people, drv } = T;
  T.st = 'loose';
  T.looseT = 0;
  T.footOn = chance(0.3);
  T.drift = uniform(-0.125, 0.125);
  T.jerk = chance(0.45) ? either(-1, 1) * uniform(0.35, 0.85) : 0;
  T.jerkT = uniform(0.3, 0.8);
  T.dropT = uniform(0.15, 0.6);
  car.blinker = 0;
  // At 0.8 the living passengers are over the limit of fear at which riderScript makes them duck.
  for (const { brain, alive } of people.filter((h) => h !== drv)) {
    if (alive) brain.fear = Math.max(brain.fear, 0.8);
  }
}

export function loose(hw: Highway, T: HighwaySlot, dt: number): void {
  const { car } = T;
  T.looseT += dt;
  car.ctl.brake = false;
  if (car instanceof Moto) {
    car.ctl.throttle = 0;
    car.ctl.steer = 0.6 * Math.sin(14 * T.looseT); // it wobbles
    if (T.looseT > T.dropT) car._crashDown(0.55 * Math.abs(car.speed));
    return;
  }
  car.ctl.throttle = T.footOn && Math.abs(car.speed) < 40 ? 1 : 0;
  // A random walk: in a frame of 0.02 s it moves by at most 0.006.
  T.drift = clamp(T.drift + uniform(-0.5, 0.5) * dt * 0.6, -0.45, 0.45);
  const since = T.looseT - T.jerkT;
  // The full pull until jerkT, then 0.4 of it, fading: a jerk of 0.8 drops to 0.32, and to about
  // 0.04 a second later.
  const pull = since < 0 ? T.jerk : 0.4 * T.jerk * Math.exp(-2 * since);
  car.ctl.steer = clamp(T.drift + pull, -1, 1);
  // Both must be low, as a vehicle with little speed may still be sliding.
  if (Math.abs(car.speed) < 0.5 && flat(car.slide.x, car.slide.y) < 0.5) hw._toWreck(T);
}

/** Its people now follow their own minds: their scripts leave them the wreck (people.ts). */
export function toWreck(T: HighwaySlot): void {
  const { car, people, drv } = T;
  T.st = 'wreck';
  T.wreckT = 0;
  Object.assign(car.ctl, { throttle: 0, steer: 0, brake: able(drv, car) });
  car.npcDrive = false;
  car.npcLights = true;
  car.blinker = 0;
  for (const { brain } of people) brain.sitFor = uniform(2, 12);
}

export function wreck(T: HighwaySlot, dt: number): void {
  const { car, drv } = T;
  T.wreckT += dt;
  car.ctl.throttle = 0;
  // Asked anew each frame, so a driver who is no longer able lets go of the brake. A motorbike
  // gets none.
  car.ctl.brake = !car.spec.moto && able(drv, car);
  car.ctl.steer *= 0.9;
}
