// cabin.ts: a drone in the car out of which it is launched. The air in there goes with the car, and takes it along.

import { Matrix4, Vector3 } from 'three';
import type { Car } from '../../cars/car';
import { probe } from './contacts';
import type { DroneTool } from './drone';

const GRACE = 0.6; // s in which it may brush along the cabin that it starts in
const OFF = 0.22; // m from the driver's eye
const LAUNCH = 0.6; // m/s ahead
const GLIDES = 0.25; // m until it hovers, and a little more
const BACK = 0.05; // m
const FARTHEST = 1; // m
const GLASS = 0.4; // m by which slanted windows reach beyond a cabin

const stood = new Matrix4(); // into the cabin's frame, as it was when the drone last went along
const eye = new Vector3();
const at = new Vector3();

/** It starts before its pilot's eyes: farther back where it would touch a window or a seat, which sets its warhead off. */
export function enterCabin(d: DroneTool, car: Car, look: Vector3): void {
  const { pos, vel, air, K } = d;
  d.cabin = car;
  d.inCarT = GRACE;
  stood.copy(car.inv);
  car.vel(air).multiplyScalar(d.worldRate);
  vel.copy(air).addScaledVector(look, LAUNCH);
  eye.set(...car.spec.eye).applyMatrix4(car.mat);
  for (let back = 0; back < FARTHEST; back += BACK) {
    pos.copy(eye).addScaledVector(look, OFF - back);
    if (!K.wire || !probe(d.game, d, pos, at.copy(pos).addScaledVector(look, GLIDES), look)) return;
  }
  pos.copy(eye).addScaledVector(look, OFF);
}

export function leaveCabin(d: DroneTool): void {
  d.cabin = null;
  d.inCarT = 0;
  d.air.set(0, 0, 0);
}

/** Before it flies on: the air goes as fast as the car does now. */
export function feelAir(d: DroneTool): void {
  const { cabin, air, vel } = d;
  if (!cabin) return;
  if (d.t < d.inCarT || isInside(d, cabin)) {
    vel.sub(air);
    cabin.vel(air).multiplyScalar(d.worldRate);
    vel.add(air);
  } else leaveCabin(d);
}

function isInside({ pos }: DroneTool, { spec, inv }: Car): boolean {
  const { cab } = spec;
  if (!cab) return false;
  const { x, y, z } = at.copy(pos).applyMatrix4(inv);
  const along = z > cab.z0 - GLASS && z < cab.z1 + GLASS;
  return along && Math.abs(x) < cab.hw && y > cab.floor && y < spec.y1;
}

/**
 * Once the car has moved: as far as it really came, which in a long frame is less than its speed says. Returns where the drone
 * is in the car as it is drawn, between two substeps.
 */
export function rideAlong({ pos }: DroneTool, { mat, inv, body }: Car): Vector3 {
  pos.applyMatrix4(stood).applyMatrix4(mat);
  stood.copy(inv);
  body.updateWorldMatrix(true, false);
  return at.copy(pos).applyMatrix4(inv).applyMatrix4(body.matrixWorld);
}
