// driver-exit.ts: where the player stands after leaving the driver's seat.

import { Vector3 } from 'three';
import { inCar } from '../../body/mind/obstacles';
import type { Car } from '../car';

const BESIDE = 0.53; // m
const BODY = 0.35; // m, radius
const HIPS = 0.9; // m over the feet

const normal = new Vector3();
const up = new Vector3();

/** The driver's side, the other one, before the nose, behind the tail; on the roof where all four are blocked. */
export function exitPoint(car: Car, out: Vector3): Vector3 {
  const { wid, len, door, y1 } = car.spec;
  const side = Math.sign(door[0]) * (wid / 2 + BESIDE);
  const end = len / 2 + BESIDE;
  for (const x of [side, -side]) if (isFreeBeside(car, pastRoof(car, x), door[1], out)) return out;
  if (isFreeBeside(car, 0, end, out) || isFreeBeside(car, 0, -end, out)) return out;
  return out.copy(car.pos).setY(car.pos.y + y1 + 0.05);
}

/** `lx` m to the left, or further that way: past the roof of a car that lies on that side. */
export function pastRoof({ mat, heading, spec }: Car, lx: number): number {
  const side = Math.sign(lx);
  up.set(0, 1, 0).transformDirection(mat);
  const leans = side * (up.x * Math.cos(heading) - up.z * Math.sin(heading));
  return side * Math.max(Math.abs(lx), leans * spec.y1 + BESIDE);
}

/** Whether somebody can stand or swim at that point of the car's frame. Writes it in any case, in the world. */
export function isFreeBeside(
  { pos, heading, game, sub }: Car,
  lx: number,
  lz: number,
  out: Vector3,
): boolean {
  const { world } = game;
  const s = Math.sin(heading);
  const c = Math.cos(heading);
  const x = pos.x + lx * c + lz * s;
  const z = pos.z - lx * s + lz * c;
  const ground = world.groundAt(x, z, pos.y + 1);
  const swims = sub > 0 && world.inHole(x, z);
  out.set(x, swims ? Math.max(ground, pos.y) : ground, z); // not on the bottom under a car that floats
  // Who walks is kept out of pools
  const walled = swims ? world.sphere(x, out.y + HIPS, z, BODY, normal) > 0 : world.blocked(x, z, BODY);
  return !walled && !inCar(game, x, z, BODY);
}
