// ignition.ts: how a vehicle comes to burn, and how powder puts it out.

import type { Vector3 } from 'three';
import { FRACTION } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { mark, UP } from '../../fx/blood/mark';
import { BR } from '../../fx/paint/brushes';
import type { Car } from '../car';
import type { CarSpec } from '../specs/spec';
import type { CarFire } from './records';

export const DEEP = 0.66; // share under water from which nothing burns on a car
const FIRST_FLAME = 0.04; // level

/**
 * Sets it on fire, or lets its fire grow; `life` in s. A larger fire stays as it is. `from`: where it begins, in the car's
 * frame; at its tank when not said.
 */
export function startBurn(car: Car, target: number, life = 150, from: Readonly<Vector3> | null = null): void {
  if (car.sub > DEEP) return;
  if (!car.burn) {
    car.radHeat = 0; // what its neighbours gave is spent, or two would light each other for ever
    car.burn = newFire(car.spec, life, from);
  }
  const { burn } = car;
  burn.target = Math.max(burn.target, target);
  burn.life = Math.max(burn.life, life);
  if (target >= 1) burn.reach = Number.POSITIVE_INFINITY; // a burst tank throws fire through all of it
}

const SEED = 0.6; // m round where a bus begins to burn

function newFire({ bus, fuel }: CarSpec, life: number, from: Readonly<Vector3> | null): CarFire {
  const [x, , z] = fuel?.core ?? [0, 0, 0];
  return {
    level: FIRST_FLAME,
    target: 0,
    t: FRACTION,
    life,
    x: from?.x ?? x,
    z: from?.z ?? z,
    reach: bus ? SEED : Number.POSITIVE_INFINITY,
    acc: FRACTION,
    sacc: FRACTION,
    dmgT: FRACTION,
    sootT: FRACTION,
    radT: FRACTION,
    warnT: FRACTION,
  };
}

// ---- from outside

const CATCHES = 55; // flame heat

/** Burning fuel heats it by k, at a point and a normal in its own frame. */
export function vehFlame(car: Car, lp: Vector3, ln: Vector3, k: number): void {
  car.flameHeat += k;
  if (chance(0.5)) singe(car, lp, ln);
  const burnsWell = car.burn && car.burn.target >= 0.6;
  if (!burnsWell && car.flameHeat > CATCHES * (car.spec.flameK ?? 1)) startBurn(car, 0.6, 120, lp);
}

function singe({ game: { blood }, mover }: Car, lp: Vector3, ln: Vector3): void {
  if (!blood || !mover.blood) return;
  const face = blood.surf.bodyFace(mover.blood, ln.x, ln.y, ln.z);
  const r = uniform(0.12, 0.24);
  mark(blood.surf, face, BR.SOOT, lp, ln, UP, r, r, 0.5, Math.random(), 0.5);
}

/** A puff of powder damps its fire by k, and cools what burns. Returns the level that is left. */
export function vehExtinguish(car: Car, k: number): number {
  const { burn, fuel } = car;
  if (!burn) return 0;
  burn.level = Math.max(0, burn.level - k);
  burn.target = Math.max(0, burn.target - 1.4 * k); // it goes on dying down between two puffs
  if (fuel) fuel.heat = Math.max(0, fuel.heat - 6 * k);
  car.flameHeat = Math.max(0, car.flameHeat - 40 * k);
  if (burn.target > 0.01 || burn.level >= 0.05) return burn.level;
  car.burn = null;
  return 0;
}
