// hub.ts: where a wheel is in the world.

import type { Vector3 } from 'three';
import type { Car } from '../car';

/** Its hub, however the car leans on its springs. */
export function hubOf({ spec, pos, heading }: Car, i: number, out: Vector3): Vector3 {
  const s = Math.sin(heading);
  const c = Math.cos(heading);
  const [x, z] = spec.W[i];
  return out.set(pos.x + x * c + z * s, pos.y + spec.wr, pos.z - x * s + z * c);
}

/** 1 where its outer side looks to the car's left, -1 to its right. */
export const sideOf = ({ spec }: Car, i: number): number => Math.sign(spec.W[i][0]) || 1;
