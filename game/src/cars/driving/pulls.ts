// pulls.ts: impulses from outside: blasts and ropes.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { Car } from '../car';

/** rad/s that a push can turn a car with, at most. */
export const MOST_SPIN = 3;
/** Share of a blow's torque that turns a car. */
export const TURNS = 0.6;
/** 1/s at which a car stops turning by itself. */
export const SPIN_FADES = 2.5;

const v = new Vector3();
const arm = new Vector3();

export function push(car: Car, dvx: number, dvz: number): void {
  car.vel(v);
  car.setVel(v.x + dvx, v.z + dvz);
}

export function ropePull(
  car: Car,
  px: number,
  py: number,
  pz: number,
  jx: number,
  jy: number,
  jz: number,
): void {
  if (isCarried(car)) return;
  const { spec, tumble, pos } = car;
  if (tumble) {
    tumble.V.x += jx / spec.mass;
    tumble.V.y += jy / spec.mass;
    tumble.V.z += jz / spec.mass;
    arm
      .set(px, py, pz)
      .sub(tumble.C)
      .cross(v.set(jx, jy, jz));
    tumble.w.add(arm.applyMatrix3(tumble.Iw));
    tumble.sleep = false;
    tumble.rest = 0;
    car.vy = tumble.V.y;
    car.setVel(tumble.V.x, tumble.V.z);
  } else {
    push(car, jx / spec.mass, jz / spec.mass);
    car.vy += jy / spec.mass;
    const turn = ((pz - pos.z) * jx - (px - pos.x) * jz) / spec.iYaw;
    car.spinV = clamp(car.spinV + turn, -MOST_SPIN, MOST_SPIN);
  }
  car._syncMover();
}

export function ropeInv(car: Car, px: number, pz: number, nx: number, nz: number): number {
  if (isCarried(car)) return 0;
  const { mass, iYaw } = car.spec;
  if (car.tumble) return 3 / mass; // it turns about any axis: reckoned as twice its own inverse mass
  const arm = (pz - car.pos.z) * nx - (px - car.pos.x) * nz;
  return 1 / mass + arm ** 2 / iYaw;
}

/** Something else decides where it is. */
export const isCarried = ({ hoist, rocket }: Car): boolean => hoist !== null || (rocket?.active ?? false);
