// obstacles.ts: what a shark's body can't swim through: the edge of the sea, piers, containers and cars. Rays only steer it.

import { Vector3 } from 'three';
import type { Car } from '../cars/car';
import { clamp } from '../core/maths';
import type { Shark } from './shark';

/** Where along its body it is kept out of them, m ahead of its middle, and how thick it is there. */
const BODY: readonly (readonly [z: number, r: number])[] = [
  [1.75, 0.2],
  [0.9, 0.35],
  [0, 0.42],
  [-1.2, 0.2],
];
const LONGEST = 2; // m from its middle to the end of all of them
const SNOUT = 1; // m: what lies further ahead may reach into a car, after who sits there
const CAR_NEAR = 7; // m
const BACKS_OFF = 3; // m/s, with whom it drags out of a car

const at = new Vector3();
const push = new Vector3();

export function keepOut(s: Shark, dt: number): void {
  const { p, yaw, pitch, mode } = s;
  const { world, cars } = s.game;
  const { x0, x1, z0, z1 } = world.pool;
  const level = Math.cos(pitch);
  const nearWall = world.sphereDyn(p.x, p.y, p.z, LONGEST, push) > 0;
  for (const [z, r] of BODY) {
    const dx = Math.sin(yaw) * level * z;
    const dy = Math.sin(pitch) * z;
    const dz = Math.cos(yaw) * level * z;
    p.x = clamp(p.x + dx, x0 + r, x1 - r) - dx;
    p.z = clamp(p.z + dz, z0 + r, z1 - r) - dz;
    const depth = nearWall ? world.sphereDyn(p.x + dx, p.y + dy, p.z + dz, r, push) : 0;
    if (depth > 0) p.addScaledVector(push, depth);
    if (mode === 'charge' && z > SNOUT) continue;
    for (const car of cars) {
      if (car.pos.distanceToSquared(p) > CAR_NEAR * CAR_NEAR) continue;
      at.set(p.x + dx, p.y + dy, p.z + dz);
      if (isIn(car, r)) p.add(push.clampLength(0, BACKS_OFF * dt));
    }
  }
}

/** Whether a sphere at `at` is in a car's body. Writes the shortest way out to a side of it, in the world, to `push`. */
function isIn({ inv, mat, spec }: Car, r: number): boolean {
  at.applyMatrix4(inv);
  if (at.y < spec.y0 || at.y > spec.y1) return false;
  const x = spec.wid / 2 + r - Math.abs(at.x);
  const z = spec.len / 2 + r - Math.abs(at.z);
  if (x <= 0 || z <= 0) return false;
  push.set(x < z ? Math.sign(at.x) : 0, 0, x < z ? 0 : Math.sign(at.z));
  push.transformDirection(mat).multiplyScalar(Math.min(x, z));
  return true;
}
