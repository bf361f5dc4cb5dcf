// falling-in-cabin.ts: what comes off inside a car tumbles about in its cabin, and rides along on a seat or the floor.

import { type Object3D, Quaternion, Vector3 } from 'three';
import { pull } from '../../core/gravity';
import { Upholstery } from '../aboard/upholstery';
import type { Car } from '../car';
import { drift, type FallenPart, layOnFace, SETTLED, STILL } from './falling';

const BOUNCE = 0.2;
const FRICTION = 0.9; // on cloth and carpet
const TURNS = 20; // 1/s, that it loses of its spin where it lies
const LIES_DOWN = 13; // 1/s
const FACE = new Vector3(0, 0, 1);

const toCar = new Quaternion();
const felt = new Vector3(); // m/s in a substep that weight and the car's own motion give it
const at = new Vector3();
const normal = new Vector3();

/** One substep of h s, in the car's frame, after the car has moved. It is a ball of r m. */
export function fallInCabin(car: Car, mesh: Object3D, part: FallenPart, r: number, h: number): void {
  if (h <= 0 || (part.rest > SETTLED && car._m0.equals(car.mat))) return;
  const { position, quaternion } = mesh;
  const { v, w } = part;
  toCar.setFromRotationMatrix(car.inv);
  car.vel(felt).sub(car._vPre).negate();
  felt.y -= pull() * h;
  v.add(felt.applyQuaternion(toCar));
  drift(position, quaternion, part, h);
  car._padding ??= Upholstery.ofCabin(car);
  at.copy(position).applyMatrix4(car.mat);
  const deep = car._padding.floorPen(at.x, at.y, at.z, r, normal);
  if (deep <= 0) {
    part.rest = 0;
    return;
  }
  normal.applyQuaternion(toCar);
  position.addScaledVector(normal, deep);
  const into = -v.dot(normal);
  if (into > 0) v.addScaledVector(normal, into);
  const slides = v.length();
  v.multiplyScalar(slides > 0 ? Math.max(0, 1 - (FRICTION * Math.max(0, into)) / slides) : 0);
  if (into > 0.5) v.addScaledVector(normal, BOUNCE * into);
  w.multiplyScalar(Math.exp(-TURNS * h));
  layOnFace(quaternion, FACE, 1 - Math.exp(-LIES_DOWN * h), normal);
  part.rest = v.lengthSq() < STILL ** 2 ? part.rest + h : 0;
}
