// loose-parts.ts: small parts that may come off: an inner mirror, or a motorbike's lamps and plate.

import { type Object3D, Quaternion, Vector3 } from 'three';
import { uniform } from '../../core/random';
import { isInCabin } from '../aboard/room';
import type { Car } from '../car';
import { anySpin, type FallenPart, fall, SMALL } from './falling';
import { fallInCabin } from './falling-in-cabin';

export interface LoosePart {
  readonly mesh: Object3D;
  readonly r: number; // m, its middle over the ground when it lies there
  readonly parent: Object3D; // where it belongs,
  readonly p0: Vector3; // and how it is fixed there
  readonly q0: Quaternion;
  deb: FallenPart | null; // it has fallen off
}

/** A part that hangs on the car already. */
export function addLoose(car: Car, mesh: Object3D, r: number): LoosePart {
  const { parent, position, quaternion } = mesh;
  if (!parent) throw new Error('A loose part must hang on its car first.');
  const part: LoosePart = { mesh, r, parent, p0: position.clone(), q0: quaternion.clone(), deb: null };
  car.loose.push(part);
  return part;
}

/** False: it is off already. */
export function dropLoose(car: Car, part: LoosePart | null, kick: number): boolean {
  if (!part || part.deb) return false;
  const { game } = car;
  const { mesh } = part;
  const v = new Vector3(uniform(-1.5, 1.5), uniform(0.8, 2.3), uniform(-1.5, 1.5)).multiplyScalar(kick);
  v.applyQuaternion(new Quaternion().setFromRotationMatrix(car.inv)); // also off a car on its side it jumps up
  part.deb = { v, w: anySpin(4.5, 3, 4.5), rest: 0 };
  car._litter = true;
  if (!isInCabin(car, mesh.position)) leaveCar(car, part.deb, mesh);
  game.audio.tink(0.5, mesh.getWorldPosition(new Vector3()));
  return true;
}

/** Its speed was one within the car. */
function leaveCar(car: Car, { v, w }: FallenPart, mesh: Object3D): void {
  const turn = new Quaternion().setFromRotationMatrix(car.mat);
  v.applyQuaternion(turn).add(car.vel(new Vector3()));
  w.applyQuaternion(turn);
  car.game.world.scene.attach(mesh);
}

export function moveLoose(car: Car, h: number): void {
  for (const part of car.loose) {
    if (!part.deb) continue;
    const { mesh, parent, deb, r } = part;
    if (mesh.parent !== parent) fall(car.game.world, mesh, deb, r, 0, h, SMALL);
    else if (isInCabin(car, mesh.position)) fallInCabin(car, mesh, deb, r, h);
    else leaveCar(car, deb, mesh); // out of a window or a door
  }
}

export function fixLoose({ loose }: Car): void {
  for (const part of loose) {
    if (!part.deb) continue;
    part.deb = null;
    part.parent.add(part.mesh);
    part.mesh.position.copy(part.p0);
    part.mesh.quaternion.copy(part.q0);
  }
}
