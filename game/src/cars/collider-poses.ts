// collider-poses.ts: colliders and interaction points follow the car.

import { Matrix4, Quaternion, Vector3 } from 'three';
import { setXYZ } from '../core/maths';
import type { Mover } from '../world/movers';
import type { Car } from './car';
import { placeHandles } from './doors/pose';
import { attitude } from './driving/attitude';

const HALF_BUMPER = 0.14; // m, along the car
const SCOOP = 0.13; // m over the ground, where a plough begins
const ENTRY = 1; // m over the ground, where one gets in
const RESTS = 0.05; // m/s and rad/s below which it wakes nobody who lies beside it
const ONE = new Vector3(1, 1, 1);
const UP = new Vector3(0, 1, 0);

/** How the colliders stand and move: their frame, its rotation, and the car's turn about a point. */
const frame = new Matrix4();
const rotation = new Quaternion();
const velocity = new Vector3();
const spin = new Vector3();
const pivot = new Vector3();

const yaw = new Vector3();
const arm = new Vector3();

export function syncMover(car: Car): void {
  const { mat, pos, tumble } = car;
  mat.compose(pos, attitude(car, rotation), ONE);
  car.inv.copy(mat).invert();
  car.poses++;
  frame.copy(mat);
  car.vel(velocity);
  spin.copy(tumble?.w ?? yaw.setY(car.yawRate));
  pivot.copy(tumble?.C ?? pos);
  for (const { mv } of car.cabinSlices) {
    if (!mv) continue;
    mv.pos.copy(mv.lc);
    place(mv);
  }
  if (!tumble) {
    // While it drives, what people meet follows its heading alone; on its roof it hits them with its roof.
    rotation.setFromAxisAngle(UP, car.heading);
    frame.compose(pos, rotation, ONE);
  }
  placeColliders(car);
  placeHandles(car);
  const [x, z] = car.spec.door;
  car.intPos.set(x, ENTRY, z).applyMatrix4(frame);
}

function placeColliders(car: Car): void {
  const { mover, upper, bumpers, spec, ext } = car;
  mover.half.z = (ext.f + ext.b) / 2;
  mover.rad = mover.half.length();
  mover.still = rests(car);
  setXYZ(mover.pos, 0, (spec.y0 + (spec.hoodY ?? spec.y1)) / 2, (ext.f - ext.b) / 2);
  place(mover);
  for (const m of upper) {
    setXYZ(m.pos, m.lc.x, m.lc.y, Math.min(m.lc.z, ext.f - 0.3)); // a crushed front pushes them back
    place(m);
    m.quat.multiply(m.lq);
    m.still = mover.still;
  }
  const top = spec.bump[0] + spec.bump[1];
  for (const m of bumpers) {
    const bottom = m.sg > 0 && scoops(car) ? SCOOP : spec.bump[0];
    m.half.y = (top - bottom) / 2;
    m.rad = m.half.length();
    setXYZ(m.pos, 0, (top + bottom) / 2, m.sg > 0 ? car._ef() - HALF_BUMPER : HALF_BUMPER - ext.b);
    place(m);
    m.still = mover.still;
  }
}

/** Who lies low passes under a bumper, but not under a plough or a ramp. */
const scoops = ({ gearEq }: Car): boolean => Boolean(gearEq?.lift || gearEq?.ramp);

/** From its place in the car's frame to the world. v = V + w x r */
function place(m: Mover): void {
  m.pos.applyMatrix4(frame);
  m.quat.copy(rotation);
  m.vel.crossVectors(spin, arm.subVectors(m.pos, pivot)).add(velocity);
  m.angVel.copy(spin);
}

function rests({ hoist, yawRate }: Car): boolean {
  return !hoist && velocity.length() < RESTS && Math.abs(yawRate) < RESTS;
}
