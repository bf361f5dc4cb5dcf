// fallen.ts: a door that is torn off tumbles to the ground and lies there flat.

import { Quaternion, Vector3 } from 'three';
import type { Car } from '../car';
import { anySpin, fly, layOnFace } from '../damage/falling';
import type { DoorDef } from '../specs/spec';
import type { DoorState, LooseDoor } from './door-state';

const OUTSIDE = new Vector3(1, 0, 0); // its painted side, or the other one
const SETTLED = 1.5; // s
const OUTWARDS = 1.5; // m/s, from the car's side
const ABOVE = 0.6; // m over its middle, from where the ground is looked for
const BOUNCE = 0.2;
// 1/s on the ground
const SLIDES = 19.5;
const TURNS = 34.5;
const LIES_DOWN = 6;

const corner = new Vector3();
const lowest = new Vector3();
const turn = new Quaternion();

export function detachDoor(car: Car, door: DoorState): void {
  if (door.off) return;
  const { mat, body, cabinSlices, game } = car;
  const { d, M } = door;
  const pos = new Vector3(...d.box.c).applyMatrix4(M).applyMatrix4(mat);
  const q = new Quaternion().setFromRotationMatrix(mat).multiply(turn.setFromRotationMatrix(M));
  const out = corner.set(OUTWARDS * d.sg, 0, 0).applyQuaternion(turn.setFromRotationMatrix(mat));
  const v = car.vel(new Vector3()).add(out);
  v.y += 1;
  door.off = { pos, q, pos0: pos.clone(), q0: q.clone(), v, w: anySpin(2, 1.5, 2), rest: 0 };
  car.lostDoors++;
  door.latched = false;
  door.target = null;
  door.om = 0;
  // The car's mesh still draws it, and may itself be out of the picture
  body.frustumCulled = false;
  for (const { mesh } of cabinSlices) mesh.frustumCulled = false;
  game.audio.clank(1, pos);
  car._doorPose();
}

export const lies = ({ rest }: LooseDoor): boolean => rest > SETTLED;

/** One substep of h s. It meets the ground, with its lowest corner, and the car that lost it. */
export function fallOn(car: Car, { d }: DoorState, leaf: LooseDoor, h: number): void {
  const { pos, q, pos0, q0, v, w } = leaf;
  pos0.copy(pos);
  q0.copy(q);
  if (lies(leaf) || h <= 0) return;
  fly(pos, q, leaf, h);
  keepBeside(car, d, leaf);
  findLowest(d.box.h, q);
  const ground = car.game.world.groundAt(pos.x + lowest.x, pos.z + lowest.z, pos.y + ABOVE);
  const sunk = ground - (pos.y + lowest.y);
  if (sunk <= 0) return;
  pos.y += sunk;
  if (v.y < 0) v.y *= -BOUNCE;
  v.x *= Math.exp(-SLIDES * h);
  v.z *= Math.exp(-SLIDES * h);
  w.multiplyScalar(Math.exp(-TURNS * h));
  layOnFace(q, OUTSIDE, Math.min(1, LIES_DOWN * h));
  leaf.rest = v.lengthSq() < 0.05 && w.lengthSq() < 0.1 ? leaf.rest + h : 0;
}

/** A blast pushes both the same way: the car stops first, and would come to stand on its door. */
function keepBeside({ pos, heading, spec, speed, slide }: Car, { sg, box }: DoorDef, leaf: LooseDoor): void {
  const s = Math.sin(heading);
  const c = Math.cos(heading);
  const x = leaf.pos.x - pos.x;
  const z = leaf.pos.z - pos.z;
  const aside = sg * (x * c - z * s);
  if (aside > spec.wid / 2 + box.h[1] || Math.abs(x * s + z * c) > spec.len / 2) return;
  const { v } = leaf;
  const vx = v.x - s * speed - slide.x;
  const vz = v.z - c * speed - slide.y;
  const lacks = OUTWARDS - sg * (vx * c - vz * s);
  if (lacks <= 0) return;
  v.x += sg * c * lacks;
  v.z -= sg * s * lacks;
}

/** Of the box's corners, from its middle. */
function findLowest([hx, hy, hz]: readonly [number, number, number], q: Quaternion): void {
  lowest.set(0, Number.POSITIVE_INFINITY, 0);
  for (let i = 0; i < 8; i++) {
    corner.set(i & 1 ? hx : -hx, i & 2 ? hy : -hy, i & 4 ? hz : -hz).applyQuaternion(q);
    if (corner.y < lowest.y) lowest.copy(corner);
  }
}
