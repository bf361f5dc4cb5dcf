// outline.ts: a car on the ground, as a rectangle that turns with it. Dents shorten it, front gear lengthens it.

import type { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { Car } from '../car';
import type { Rectangle } from './overlap';

/** A point on the outline and the direction that was asked for, in the car's frame; the point in the world, too. */
export interface Contact {
  lx: number;
  lz: number;
  nlx: number;
  nlz: number;
  wx: number;
  wz: number;
}

export function center(car: Car, out: Vector3): Vector3 {
  const off = (car._ef() - car.ext.b) / 2;
  out.x = car.pos.x + Math.sin(car.heading) * off;
  out.y = 0;
  out.z = car.pos.z + Math.cos(car.heading) * off;
  return out;
}

/** How it lies on the ground. */
export function lieOf(car: Car, out: Rectangle): Rectangle {
  const s = Math.sin(car.heading);
  const c = Math.cos(car.heading);
  const off = (car._ef() - car.ext.b) / 2;
  out.x = car.pos.x + s * off;
  out.z = car.pos.z + c * off;
  out.halfLength = car._ha();
  out.halfWidth = car.spec.wid / 2;
  out.fx = s;
  out.fz = c;
  return out;
}

export function axes({ heading }: Car, out: number[]): number[] {
  const s = Math.sin(heading);
  const c = Math.cos(heading);
  out[0] = s;
  out[1] = c;
  out[2] = c;
  out[3] = -s;
  return out;
}

export function contact(car: Car, ox: number, oz: number, nx: number, nz: number, out: Contact): Contact {
  const { pos, heading, ext } = car;
  const s = Math.sin(heading);
  const c = Math.cos(heading);
  const front = car._ef();
  const side = car.spec.wid / 2;
  const dx = ox - pos.x;
  const dz = oz - pos.z;
  let lx = clamp(dx * c - dz * s, -side, side);
  let lz = clamp(dx * s + dz * c, -ext.b, front);
  const nlx = nx * c - nz * s;
  const nlz = nx * s + nz * c;
  if (Math.abs(nlz) > Math.abs(nlx)) lz = nlz > 0 ? front : -ext.b;
  else lx = nlx > 0 ? side : -side;
  out.lx = lx;
  out.lz = lz;
  out.nlx = nlx;
  out.nlz = nlz;
  out.wx = pos.x + lx * c + lz * s;
  out.wz = pos.z + lz * c - lx * s;
  return out;
}
