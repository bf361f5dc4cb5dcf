// gear-dents.ts: gear on a car's nose bends before the car does.

import type { Car } from '../car';
import { tiltNormal } from '../details/slope';

const LEAST = 0.002; // m
const MOST = 0.15; // m
const SINKS = 0.2; // m down for each m back

/** Around a point of the nose, wherever along the car its bars stand. */
export function gearDent({ gear }: Car, lx: number, ly: number, depth: number, rad = 0.32): void {
  if (!gear || depth < LEAST) return;
  const { position, normal, aRest } = gear.geometry.attributes;
  for (let i = 0; i < position.count; i++) {
    const x = position.getX(i) - lx;
    const y = position.getY(i) - ly;
    const near = 1 - (x * x + y * y) / rad ** 2;
    if (near <= 0) continue;
    const was = position.getZ(i);
    const back = Math.min(depth * near ** 2, was - aRest.getZ(i) + MOST);
    position.setZ(i, was - back);
    position.setY(i, position.getY(i) - SINKS * back);
    const steep = (-4 * back) / (near * rad ** 2); // of `near` squared, for each metre from the middle
    tiltNormal(normal, i, steep * x, steep * y);
  }
  position.needsUpdate = normal.needsUpdate = true;
  gear.geometry.computeBoundingSphere();
}

/** Swallows part of a frontal dent. What is left of it for the car, m. */
export function absorb(car: Car, lx: number, ly: number, depth: number): number {
  const { gearEq, gearHp } = car;
  if (!gearEq) return depth;
  const take = Math.min(depth, gearEq.abs * gearHp);
  gearDent(car, lx, ly, 0.9 * take + 0.15 * depth);
  car.gearHp = Math.max(0, gearHp - depth / (3 * gearEq.abs));
  return (depth - take) * (1 - (1 - gearEq.crush) * gearHp);
}

const NOSE = 0.45; // m

export const meetsGear = ({ gearEq, spec }: Car, lz: number): boolean =>
  gearEq !== null && lz > spec.len / 2 - NOSE;
