// vehicle.ts: where a car meets its tank, its battery and its fire.

import { Vector3 } from 'three';
import { chance } from '../../core/random';
import type { Car } from '../car';
import type { VehicleHit } from '../ray-vehicles';
import { batteryStep, blastBattery, coolBattery, crashBattery, newBattery, shootBattery } from './battery';
import { burnStep } from './burning';
import { blastTank, crashTank, shootTank } from './holes';
import { DEEP, startBurn } from './ignition';
import { leak } from './leak';
import { newTank } from './tank';
import { heatTank } from './tank-fire';

const FIREBALL = 60; // kPa

const from = new Vector3();
const way = new Vector3();

/** All of it fresh: of a new car, and of one made whole. */
export function vehInit(car: Car): void {
  car.fuel = newTank(car.spec);
  car.batt = newBattery(car.spec);
  car.burn = null;
  car.glassHeat = null;
  car.char = car.flameHeat = car.radHeat = 0;
  if (car.charU) car.charU.uChar.value = 0;
  for (const patch of car.game.fire?.patches ?? []) if (patch.host === car) patch.fuel = 0;
}

/** One physics substep of h s. */
export function vehStep(car: Car, h: number): void {
  if (h <= 0) return;
  if (car.sub > DEEP) quench(car);
  const { fuel, spec } = car;
  if (fuel && spec.fuel && !fuel.done) {
    leak(car, fuel, spec.fuel, h);
    heatTank(car, fuel, spec.fuel, h);
  }
  if (car.batt) batteryStep(car, h);
  if (car.burn) burnStep(car, h);
}

/** Nothing burns on it any more, nor is about to. */
export function quench(car: Car): void {
  car.burn = null;
  coolBattery(car);
  if (car.fuel) car.fuel.heat = 0;
}

/** A bullet or fragment of E J went into the body. */
export function vehShot(car: Car, { hit }: VehicleHit, dir: Vector3, frag: boolean, E = 500): void {
  from.copy(hit.p);
  way.copy(dir).transformDirection(car.inv);
  if (car.fuel) shootTank(car, from, way, frag, E);
  else shootBattery(car, from, way, frag);
}

/** A blow at a point of its frame dented it `depth` m, at `impact` m/s. */
export function vehCrash(car: Car, lx: number, ly: number, lz: number, depth: number, impact: number): void {
  crashTank(car, lx, ly, lz, depth, impact);
  crashBattery(car, lx, ly, lz, depth, impact);
}

/** A blast of p kPa reached it at a point of its frame. What it leaves whole, its fireball brings nearer to burning. */
export function vehBlast(car: Car, p: number, lp: Vector3): void {
  if (p > FIREBALL && car.sub <= DEEP) {
    if (chance(Math.min(0.9, (p - FIREBALL) / 400))) startBurn(car, Math.min(0.9, 0.35 + p / 1500));
    if (car.fuel && !car.fuel.done) car.fuel.heat += Math.min(6, p / 100);
  }
  blastTank(car, p, lp);
  blastBattery(car, p, lp);
}
