// gear-dents.ts: gear on a car's nose bends before the car does.

import type { Car } from '../car';

const LEAST = 0.002; // m
const MOST = 0.15; // m
const SINKS = 0.2; // m down for each m back

/** Around a point of the nose, wherever along the car its bars stand. */
export function gearDent({ gear }: Car, lx: number, ly: number, depth: number, rad = 0.32): void {
  if (!gear || depth < LEAST) return;
  const { position, aRest } = gear.geometry.attributes;
  for (let i = 0; i < position.count; i++) {
    const d2 = (position.getX(i) - lx) ** 2 + (position.getY(i) - ly) ** 2;
    if (d2 >= rad * rad) continue;
    const was = position.getZ(i);
    const z = Math.max(aRest.getZ(i) - MOST, was - depth * (1 - d2 / rad ** 2) ** 2);
    position.setZ(i, z);
    position.setY(i, position.getY(i) - SINKS * (was - z));
  }
  position.needsUpdate = true;
  gear.geometry.computeVertexNormals();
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
