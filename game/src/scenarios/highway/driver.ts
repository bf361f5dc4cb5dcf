// driver.ts: how somebody drives along the highway. Nothing about accidents is scripted: who is too near, and sees the
// danger too late, runs into it.

import type { Human } from '../../body/human/human';
import type { Car } from '../../cars/car';
import { clamp } from '../../core/maths';
import { chance, either, shuffled, uniform } from '../../core/random';
import { steerToLane } from '../traffic-stop/lane';
import type { Highway } from './highway';
import { type Ahead, lookAhead } from './obstacles';
import type { HighwaySlot } from './slot';

export const SHOULDER = 13.6; // m, |x| of the hard shoulder

/** Drives on, whatever happens around that vehicle. */
export function able(h: Human | null, car: Car): boolean {
  if (!h || h.phys.dead || h.phys.conscious <= 0.55 || h.ride?.car !== car) return false;
  return h.state !== 'fallen' && h.state !== 'unconscious';
}

/** One frame of dt s. */
export function drive(hw: Highway, T: HighwaySlot, dt: number): void {
  const { game } = hw;
  const { car } = T;
  const { speed } = car;
  noticeShots(T);
  noticeBurst(T);
  limpAside(T);
  const look = 25 + 3.2 * speed;
  const next = lookAhead(game, T, look);
  const allow = allowed(next, car);
  if (T.limp && reached(T) && Math.abs(speed) < 0.6) {
    hw._toWreck(T);
    return;
  }
  const reacted = sees(T, allow, game.simTime);
  const target = targetSpeed(T, allow, reacted);
  changeLane(hw, T, next, look, reacted, dt);
  if (!T.limp && Math.abs(T.lane - car.pos.x) < 0.4) car.blinker = 0;
  T.waitT = Math.abs(speed) < 1 ? T.waitT + dt : 0;
  const braking = steer(T, game.simTime, dt);
  press(car, target, braking);
}

// ---- what happens to the vehicle

function noticeShots(T: HighwaySlot): void {
  const { car, people } = T;
  if (car.shotT > T.shotSeen) {
    T.shotSeen = car.shotT;
    T.panicT = Math.max(T.panicT, uniform(3, 6));
  }
  for (const { time, lastHitT } of people) {
    if (time - lastHitT < 0.1) T.panicT = Math.max(T.panicT, 4);
  }
}

function noticeBurst(T: HighwaySlot): void {
  const { car } = T;
  if (car.blowT <= T.blowSeen) return;
  T.blowSeen = car.blowT;
  T.blowBad = chance(0.35);
  T.blowT = (T.blowBad ? 1.8 : 1) + uniform(0, 1.2);
  T.blowBrake = chance(0.65);
  T.blowJerk = either(-1, 1) * (T.blowBad ? 0.9 : uniform(0.5, 0.9));
}

function limpAside(T: HighwaySlot): void {
  const { car, side, dir } = T;
  if (T.limp || T.blowT > 0 || car.wheelEq.rf > 0 || !car.dmg.w.some(({ flat }) => flat > 0.5)) return;
  T.limp = true;
  T.lane = side * SHOULDER;
  indicate(car, T.lane, dir);
}

const reached = ({ car, lane }: HighwaySlot): boolean => Math.abs(lane - car.pos.x) < 0.8;

function indicate(car: Car, to: number, dir: number): void {
  car.blinker = (to - car.pos.x) * dir > 0 ? 1 : -1;
}

// ---- the traffic ahead

const BRAKES = 4.5; // m/s2, without hurry
const DISTANCE = { m: 6, s: 0.6 }; // to whom one follows

/** m/s from which it still slows down in time. Who comes towards it counts as standing. */
function allowed({ gap, v }: Ahead, { spec, speed }: Car): number {
  const room = gap - spec.len / 2 - DISTANCE.m - DISTANCE.s * Math.max(0, speed);
  return Math.sqrt(Math.max(0, v) ** 2 + 2 * BRAKES * Math.max(0, room));
}

/** Whether there is a danger for longer than this driver needs to react. */
function sees(T: HighwaySlot, allow: number, now: number): boolean {
  if (allow >= T.car.speed - 2.5) {
    T.threatT = -1;
    return false;
  }
  if (T.threatT < 0) T.threatT = now;
  return now - T.threatT > T.react;
}

function targetSpeed(T: HighwaySlot, allow: number, reacted: boolean): number {
  const { limp, panicT, v, threatT } = T;
  const wants = limp ? (reached(T) ? 0 : 7) : panicT > 0 ? 1.25 * v : v;
  return reacted || threatT < 0 ? Math.min(wants, allow) : wants;
}

const NEXT = 4; // m between two lanes, at most

function changeLane(
  hw: Highway,
  T: HighwaySlot,
  { gap, v }: Ahead,
  look: number,
  reacted: boolean,
  dt: number,
): void {
  const { car, side, dir } = T;
  T.lcT -= dt;
  const slow = gap < 70 && v < 0.5 * car.speed;
  if (T.limp || !(reacted || slow) || T.lcT > 0 || Math.abs(T.lane - car.pos.x) > 1.2) return;
  const reach = Math.min(gap + 25, look);
  const free = shuffled(hw.lanes).find(
    (x) =>
      x !== T.laneAbs &&
      Math.abs(x - T.laneAbs) < NEXT &&
      !(car.spec.bus && x === hw.lanes[0]) &&
      hw._laneClear(car, side * x, dir, -14, reach),
  );
  T.lcT = free === undefined ? 0.6 : 2.5;
  if (free === undefined) return;
  T.laneAbs = free;
  T.lane = side * free;
  indicate(car, T.lane, dir);
}

// ---- hands and feet

/** Returns whether a burst tyre makes the driver stand on the brake. */
function steer(T: HighwaySlot, now: number, dt: number): boolean {
  const { car, dir, lane } = T;
  const off = lane - car.pos.x;
  const ahead = Math.max(5, car.speed * (Math.abs(off) > 1.5 ? 0.55 : 0.9));
  let wheel = steerToLane(car, off, dir, ahead, 0.45, 0.15);
  if (T.panicT > 0) wheel += 0.12 * Math.sin(3.1 * now + 40 * T.vk);
  const fights = T.blowT > 0;
  if (fights) {
    T.blowT -= dt;
    const saws = T.blowBad ? Math.sign(Math.sin(4.2 * T.blowT)) : 1;
    wheel = wheel * (T.blowBad ? 3.2 : 2.2) + T.blowJerk * Math.min(1, T.blowT) * saws;
  }
  car.ctl.steer = clamp(wheel, -1, 1);
  return fights && T.blowBrake;
}

/** All or nothing: the vehicle itself makes it smooth. */
function press({ ctl, speed }: Car, target: number, braking: boolean): void {
  ctl.brake = braking || speed > target + 1.5 || (target < 0.5 && speed < 1.5);
  ctl.throttle = !ctl.brake && speed < target - 0.3 ? 1 : 0;
}
