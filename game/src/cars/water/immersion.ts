// immersion.ts: how deep a car lies in a pool.

import { G } from '../../core/gravity';
import { clamp } from '../../core/maths';
import type { World } from '../../world/world';
import type { Car } from '../car';
import { splashIn } from './bow-wave';

export const LIFT = 1000 * G; // N/m3 of displaced water

/** m of water over its underside, or over its roof when that is below; `sub` becomes the share of the body that it covers. */
export function immerse(car: Car, world: World, over: boolean): number {
  const { y0, y1 } = car.spec;
  const was = car.sub;
  const up = car.mat.elements[5];
  const lowest = car.pos.y + up * (up > 0 ? 0.6 * y0 : y1);
  const deep = over ? clamp(world.pool.water - lowest, 0, y1 - y0) : 0;
  car.sub = deep / (y1 - y0);
  if (was === 0 && deep > 0) splashIn(car);
  if (car.vy < 0 && car.sub > was) car.vy *= heft(was) / heft(car.sub);
  return deep;
}

/** x its mass moves up and down with a car of which that share is under water: it stirs up twice its own in water. */
export const heft = (sub: number): number => 1 + 2 * sub;
