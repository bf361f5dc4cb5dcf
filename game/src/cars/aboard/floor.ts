// floor.ts: the cabin's floor, for bodies that lie on it and for who walks there.

import { Vector3 } from 'three';
import type { Normal } from '../../body/ragdoll/ragdoll';
import type { Car } from '../car';
import { isOpen } from './gaps';

const STEP_OUT = 0.45; // m that a bus' door step reaches out of its wall
const DEEPEST = 0.4; // m under the floor, from where nothing is lifted onto it
const FROM_BELOW = 0.02; // m
const LEVEL = 0.5; // height of its upward axis, below which nobody walks on it

const at = new Vector3();

/** Height of the step in an open door of a bus, null elsewhere. */
export function stepAt(car: Car, l: Vector3): number | null {
  const { cab, bus } = car.spec;
  if (!bus || !cab || Math.abs(l.x) > cab.hw + STEP_OUT) return null;
  const side = l.x < 0 ? -1 : 1;
  for (const st of car.doorSt) {
    const { sg, gap } = st.d;
    if (sg === side && l.z > gap[0] && l.z < gap[1] && isOpen(car, st)) return cab.floor / 2;
  }
  return null;
}

function floorUnder(car: Car, l: Vector3): number | null {
  const { cab } = car.spec;
  if (!cab || l.z < cab.z0 || l.z > cab.z1) return null;
  return Math.abs(l.x) <= cab.hw + 0.05 ? cab.floor : stepAt(car, l);
}

/** How deep a sphere stands in it; writes the floor's normal. */
export function floorPen(car: Car, x: number, y: number, z: number, r: number, nOut: Normal): number {
  at.set(x, y, z).applyMatrix4(car.inv);
  const floor = floorUnder(car, at);
  if (floor === null) return 0;
  const deep = floor + r - at.y;
  if (deep <= 0 || deep > r + DEEPEST) return 0;
  const { elements: e } = car.mat;
  nOut.set(e[4], e[5], e[6]);
  return deep;
}

/** The ground at (x, z) for somebody whose feet are at `fromY`; `g` is what lies under the car. */
export function floorAt(car: Car, x: number, z: number, fromY: number, g: number): number {
  const { pos, spec, mat } = car;
  const dx = x - pos.x;
  const dz = z - pos.z;
  if (dx * dx + dz * dz > spec.len * spec.len) return g; // all feet on the map ask
  if (car._noFloor || mat.elements[5] < LEVEL) return g;
  at.set(x, fromY, z).applyMatrix4(car.inv);
  const floor = floorUnder(car, at);
  if (floor === null || at.y < floor - FROM_BELOW) return g;
  at.y = floor;
  return Math.max(g, at.applyMatrix4(car.mat).y);
}
