// step.ts: a car moves on by one physics substep: along its heading, with a slide to the side that its tyres stop.

import { type Vector2, Vector3 } from 'three';
import { chance } from '../../core/random';
import { S } from '../../core/settings';
import type { Car } from '../car';
import { doorsRest } from '../doors/swing';
import { fly, hang } from './carried';
import { slipOff } from './edges';
import { parkIfStill, staysParked } from './parked';
import { drive } from './pedals';
import { SPIN_FADES } from './pulls';
import { rollOver } from './rollover';
import { slideTrip } from './rollover-start';
import { grip, steerCar } from './steering';
import { beginStep, coolDown, touches } from './step-parts';

const SIDE_FRICTION = 8.5; // m/s2, of tyres that slide
const TRIPS_FROM = 6; // m/s of slide
const SPARKS_FROM = 4; // m/s on a bare rim
const CLEARANCE = 0.35; // m that a car gets over
const EMPTIES = 3; // s for a tyre with a hole

const v = new Vector3();

export function step(car: Car, h: number): void {
  if (car.hoist) hang(car, car.hoist, h);
  else if (car.rocket?.active) fly(car, car.rocket, h);
  else if (car.tumble) rollOver(car, car.tumble, h);
  else if (staysParked(car)) goOnInside(car, h);
  else driveOn(car, h);
}

/** Doors, people and fuel need no car that moves. */
function goOnInside(car: Car, h: number): void {
  if (!doorsRest(car)) car._doorStep(h);
  car._carry(h);
  car._escapes(h);
  car._fuelStep(h);
}

function driveOn(car: Car, h: number): void {
  beginStep(car);
  car.ctlNow = car.tech?.control(h) ?? car.ctl;
  loseAir(car, h);
  const stands = touches(car);
  drive(car, h, stands);
  const turn = steerCar(car, h, stands);
  move(car, h, turn, stands);
  coolDown(car, h);
  standOn(car, h);
  car._syncMover();
  car._doorStep(h);
  car._carry(h);
  car._escapes(h);
  car._fuelStep(h);
  if (car.cabWet) car._waterRiders(h);
  parkIfStill(car, h);
}

export function loseAir({ dmg, wheelEq }: Car, h: number): void {
  const flattest = wheelEq.rf || 1;
  for (const wheel of dmg.w) {
    if (wheel.leak <= 0) continue;
    wheel.flat = Math.min(flattest, wheel.flat + (h / EMPTIES) * Math.min(1, wheel.leak));
    if (wheel.flat === flattest) wheel.leak = 0;
  }
}

/** `turn` (rad/s) turns the car and its way; `spinV` the car alone, which then slides. */
function move(car: Car, h: number, turn: number, stands: boolean): void {
  const { pos, slide } = car;
  car.vel(v);
  car.heading += car.yawRate * h;
  if (stands) {
    const c = Math.cos(turn * h);
    const s = Math.sin(turn * h);
    car.setVel(v.x * c + v.z * s, v.z * c - v.x * s);
  } else {
    car.setVel(v.x, v.z);
  }
  car.spinV *= Math.exp(-SPIN_FADES * h);
  pos.x += (Math.sin(car.heading) * car.speed + slide.x) * h;
  pos.z += (Math.cos(car.heading) * car.speed + slide.y) * h;
  if (!stands) return;
  const sideways = length(slide);
  if (sideways > 0) {
    const lost = SIDE_FRICTION * grip(car) * S.debug.gravity * h;
    slide.multiplyScalar(Math.max(0, sideways - lost) / sideways);
  }
  if (sideways > TRIPS_FROM && !car.spec.moto) slideTrip(car, sideways, h);
  scrapeRims(car, h);
}

function scrapeRims(car: Car, h: number): void {
  const speed = Math.abs(car.speed);
  if (speed < SPARKS_FROM || car.wheelEq.rf > 0) return;
  const { w } = car.dmg;
  for (let i = 0; i < w.length; i++) {
    if (w[i].flat > 0.95 && chance(1.2 * speed * h)) car._rimSparks(i);
  }
}

function standOn(car: Car, h: number): void {
  const { world } = car.game;
  car._walls(world);
  car._noFloor = true;
  if (h > 0) {
    car._suspension(h, world);
    slipOff(car, h, world);
    car._spikes(h);
  } else {
    const { pos } = car;
    pos.y = Math.max(pos.y, world.groundAt(pos.x, pos.z, pos.y + CLEARANCE));
  }
  car._noFloor = false;
}

const length = ({ x, y }: Vector2): number => Math.sqrt(x * x + y * y);
