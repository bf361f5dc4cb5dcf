// outer-walls.ts: no car gets past a map's outer walls, however high it comes over them: their inner faces hold it up there,
// too, and it comes down inside.

import { Vector3 } from 'three';
import { FRACTION, flat } from '../../core/maths';
import { holdInside, TO_WALL } from '../../world/bounds';
import type { World } from '../../world/world';
import type { Car } from '../car';
import { lieOf } from './outline';
import { rectangle } from './overlap';

const WAITS = 5; // m outside: whatever is farther out was put there, and waits for its turn
const BACK = 0.1; // m in a substep, at most: the crane may have let it go out there
const CORNERS = [
  [1, 1],
  [1, -1],
  [-1, 1],
  [-1, -1],
] as const;

const lie = rectangle();
const corner = { x: FRACTION, z: FRACTION };
const v = new Vector3();

/** Whether it was past the walls before this substep already: on its way back inside they would push it out again. */
export function comesBack({ prevPos: { x, z } }: Car, world: World): boolean {
  if (!world.bounds) return false;
  corner.x = x;
  corner.z = z;
  holdInside(corner, world, TO_WALL);
  const off = flat(corner.x - x, corner.z - z);
  return off > 0 && off <= WAITS;
}

export function stayOnMap(car: Car, world: World): void {
  if (!world.bounds) return;
  const { x, z, fx, fz, halfLength, halfWidth } = lieOf(car, lie);
  let by = 0; // m
  let nx = 0; // back inside
  let nz = 0;
  for (const [front, left] of CORNERS) {
    const cx = x + front * halfLength * fx + left * halfWidth * fz;
    const cz = z + front * halfLength * fz - left * halfWidth * fx;
    corner.x = cx;
    corner.z = cz;
    holdInside(corner, world, TO_WALL);
    const off = flat(corner.x - cx, corner.z - cz);
    if (off <= by) continue;
    by = off;
    nx = (corner.x - cx) / off;
    nz = (corner.z - cz) / off;
  }
  if (by === 0 || by > WAITS + halfLength) return;
  car.pos.x += Math.min(by, BACK) * nx;
  car.pos.z += Math.min(by, BACK) * nz;
  car.vel(v);
  const out = -(v.x * nx + v.z * nz);
  if (out > 0) car.setVel(v.x + out * nx, v.z + out * nz);
}
