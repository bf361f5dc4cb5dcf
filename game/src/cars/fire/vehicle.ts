// vehicle.ts: where a car meets its tank, its battery and its fire.

import type { Vector3 } from 'three';
import type { Car } from '../car';
import type { VehicleHit } from '../ray-vehicles';

/** All of it fresh: of a new car, and of one made whole. */
export function vehInit(_car: Car): void {}

/** One physics substep of h s. */
export function vehStep(_car: Car, _h: number): void {}

/** A bullet or fragment of E J went into the body. */
export function vehShot(_car: Car, _hit: VehicleHit, _dir: Vector3, _frag: boolean, _E = 500): void {}

/** A blow at a point of its frame dented it `depth` m, at `impact` m/s. */
export function vehCrash(
  _car: Car,
  _lx: number,
  _ly: number,
  _lz: number,
  _depth: number,
  _impact: number,
): void {}

/** A blast of p kPa reached it at a point of its frame. */
export function vehBlast(_car: Car, _p: number, _lp: Vector3): void {}

/** Share of its power that the fuel allows. */
export const fuelPower = (_car: Car): number => 1;
