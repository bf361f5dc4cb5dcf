// colliders.ts: people meet the leaves of open doors, and those that lie about.

import { Matrix4, Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { Mover } from '../../world/movers';
import type { Car } from '../car';
import type { DoorState } from './door-state';

const MEETS = 0.06; // rad from which an open door stands out
const STILL = 0.01; // rad/s: wakes nobody who lies beside it

const M = new Matrix4();
const arm = new Vector3();
const spin = new Vector3();
const at = new Vector3();

/** On every substep, after the doors have moved. */
export function colliders(car: Car): void {
  for (const door of car.doorSt) {
    const { mv, off } = door;
    mv.active = off !== null || (!door.latched && door.a > MEETS);
    if (!mv.active) continue;
    if (off) {
      mv.pos.copy(off.pos);
      mv.quat.copy(off.q);
      mv.vel.copy(off.v);
      mv.angVel.copy(off.w);
      mv.still = off.rest > 0;
    } else follow(car, door);
  }
}

/** With the car, and by its own swing. */
function follow(car: Car, door: DoorState): void {
  const { mat, pos, tumble, yawRate } = car;
  const { d, mv, om, M: leaf } = door;
  M.multiplyMatrices(mat, leaf);
  mv.pos.set(...d.box.c).applyMatrix4(M);
  mv.quat.setFromRotationMatrix(M);
  mv.still = car.mover.still && Math.abs(om) < STILL;
  car.vel(mv.vel);
  mv.angVel.set(0, 0, 0);
  turn(mv, tumble ? spin.copy(tumble.w) : spin.set(0, yawRate, 0), at.copy(tumble?.C ?? pos));
  if (om === 0) return;
  // A gull wing yields to nobody: its true swing would throw people through the air
  if (d.gw) mv.angVel.y += door.k * om;
  else {
    const [x, z] = d.hinge;
    spin
      .set(0, 1, 0)
      .transformDirection(mat)
      .multiplyScalar(door.k * om);
    turn(mv, spin, at.set(x, 0, z).applyMatrix4(mat));
  }
}

/** v += w x r */
function turn({ pos, vel, angVel }: Mover, w: Vector3, pivot: Vector3): void {
  angVel.add(w);
  vel.add(arm.subVectors(pos, pivot).cross(w).negate());
}

/** A body at a world point pushes the leaf with an impulse of j N s. */
export function doorReact(
  car: Car,
  door: DoorState,
  x: number,
  y: number,
  z: number,
  jx: number,
  jy: number,
  jz: number,
): void {
  const { off, d } = door;
  if (off) {
    off.v.x += jx / d.mass;
    off.v.y += jy / d.mass;
    off.v.z += jz / d.mass;
    off.rest = 0;
    return;
  }
  if (door.latched || door.grab || d.gull) return;
  const s = Math.sin(car.heading);
  const c = Math.cos(car.heading);
  at.set(x, y, z).applyMatrix4(car.inv);
  const torque = (at.z - d.hinge[1]) * (jx * c - jz * s) - (at.x - d.hinge[0]) * (jx * s + jz * c);
  door.om += clamp((door.k * torque) / (d.mass * door.I3), -6, 6);
  if (d.bus === undefined) door.target = null;
}
