// set-up.ts: the doors of a new car, all of them shut.

import { Matrix4, Vector3 } from 'three';
import { FRACTION } from '../../core/maths';
import type { Car } from '../car';
import type { DoorDef } from '../specs/spec';
import { addButtons } from './buttons';
import { doorReact } from './colliders';
import type { DoorState } from './door-state';
import { addHandle } from './handles';
import { doorHit } from './hinges';

/**
 * Keeps I3 at 0.03 or more, so that dividing by it doesn't give a tiny leaf a huge swing.
 */
const SHORTEST = 0.3; // m of a leaf, for its inertia

export function initDoors(car: Car): void {
  car.doorSt = car.spec.doors.map((d) => newDoor(car, d));
  for (const door of car.doorSt) addHandle(car, door);
  addButtons(car);
  car._doorPose();
}

/**
 * I3 is per kg, as for a rod turning about its end: a middle 0.5 m from the hinge gives a 1 m leaf
 * and 1/3.
 */
function newDoor(car: Car, d: DoorDef): DoorState {
  const { sg, dir, zc, hinge, box, mass } = d;
  const long = Math.max(SHORTEST, 2 * Math.abs(zc - hinge[1]));
  const mv = car.game.world.movers.add({ half: box.h, mass, owner: car, noPlayer: true });
  mv.active = false;
  // `k` turns the opening angle into a signed rotation about y, -1 if the product is 0. The
  // infinite times let the first rattle or bang through at once.
  const door: DoorState = {
    d,
    a: FRACTION,
    was: FRACTION,
    om: FRACTION,
    target: null,
    push: FRACTION,
    latched: true,
    life: 1 + FRACTION,
    minA: FRACTION,
    sag: FRACTION,
    off: null,
    jam: false,
    crush: FRACTION,
    k: sg * dir * Math.sign(zc - hinge[1]) > 0 ? 1 : -1,
    I3: long ** 2 / 3,
    M: new Matrix4(),
    M2: d.gull ? new Matrix4() : null,
    hp: new Vector3(),
    entry: null,
    hl: null,
    grab: false,
    grabT: -1,
    mv,
    rattleT: Number.NEGATIVE_INFINITY,
    bangT: Number.NEGATIVE_INFINITY,
    drawn: false,
  };
  // Set only now, since both callbacks need the finished state, which itself holds the mover.
  mv.onHit = (_, speed, weight) => doorHit(car, door, speed, weight);
  mv.react = (x, y, z, jx, jy, jz) => doorReact(car, door, x, y, z, jx, jy, jz);
  return door;
}
