// tyres.ts: tyres that are shot, wear out or burst, and bare rims on the road.

import { Vector3 } from 'three';
import { DROP } from '../../body/health/fluids';
import { chance, uniform } from '../../core/random';
import type { Car } from '../car';
import { hubOf, sideOf } from './hub';

const HUB = 0.12; // m over the car's base, where it bursts
const FULL = 16; // m/s, from which on a burst tyre jerks the car at full strength

const at = new Vector3();
const out = new Vector3();

/** How flat it gets: a run-flat tyre stands on its sidewall. */
const flattest = ({ wheelEq }: Car): number => wheelEq.rf || 1;

/** A hole: it runs empty within seconds. */
export function pierceTyre(car: Car, i: number): void {
  const wheel = car.dmg.w[i];
  if (wheel.flat < flattest(car)) wheel.leak = 1;
}

/** By what it rolls over. A worn one may burst at any time. */
export function tyreWear(car: Car, i: number, more: number): void {
  const wheel = car.dmg.w[i];
  wheel.wear += more * car.wheelEq.pop;
  if (wheel.flat >= flattest(car) - 0.01) return;
  if (wheel.wear >= 1 || chance(0.5 * (wheel.wear - 0.35))) blowout(car, i);
}

/** All air at once. */
export function blowout(car: Car, i: number): void {
  const { dmg, wheelEq, game, speed, heading } = car;
  const wheel = dmg.w[i];
  const was = wheel.flat;
  wheel.flat = Math.max(was, flattest(car));
  wheel.leak = 0;
  wheel.wear = Math.max(wheel.wear, 1);
  if (wheel.flat - was < 0.05) return;
  hubOf(car, i, at).y = car.pos.y + HUB;
  game.audio.impact('tire', at);
  game.audio.thud(10, undefined, at);
  if (wheelEq.rf > 0) return;
  const side = sideOf(car, i);
  jerk(car, side, i < 2 ? 0.35 : 0.65);
  car.blowT = game.simTime;
  out.set(side * Math.cos(heading), 0.4, -side * Math.sin(heading)).normalize();
  game.blood?.spray(at, out, 10, 1, 2.5 + 0.15 * Math.abs(speed), 0.8, 0.006, 0.02, 0, DROP.DUST);
}

/** A front tyre pulls the car to its side, a rear one throws its tail about. */
function jerk(car: Car, side: number, turn: number): void {
  const k = Math.min(1.6, Math.abs(car.speed) / FULL);
  car.spinV += side * (car.speed < 0 ? -1 : 1) * turn * k;
  car.rollV -= 0.6 * side * Math.min(1, k);
}

/** From the bare rim of wheel i. */
export function rimSparks(car: Car, i: number): void {
  const { x, z } = hubOf(car, i, at);
  car.vel(out).multiplyScalar(-0.35);
  for (let n = 0; n < 3; n++) {
    const vx = out.x + uniform(-1.25, 1.25);
    const vz = out.z + uniform(-1.25, 1.25);
    const size = uniform(0.01, 0.018);
    car.game.fire?.flames.spawn(
      x,
      car.pos.y + 0.03,
      z,
      vx,
      uniform(0, 1.6),
      vz,
      size,
      0,
      uniform(0.06, 0.16),
      1.6,
    );
  }
}
