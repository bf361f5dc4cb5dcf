// floating.ts: what water does to a car that drives, falls or is lowered into a pool.

import type { World } from '../../world/world';
import type { Car } from '../car';
import { floodCabin } from './cabin-level';
import { drag } from './drag';
import { immerse, LIFT } from './immersion';

const FOOTPRINT = 0.55; // of its outline, as far as that carries a bus
const DRIES = 0.02; // 1/s ashore
// 1/s of its buoyancy that leaks away: always, more by the share under water, and x for a wreck
const LEAKS = 0.012;
const LEAKS_DEEP = 0.03;
const WRECK = 1.6;

/** One substep in or out of the water: the buoyancy in N. */
export function water(car: Car, h: number, world: World): number {
  const over = world.inHole(car.pos.x, car.pos.z);
  if (!over && !car.bilge.wet) return 0;
  car.bilge.wet = true;
  const { cab, car: sealed } = car.spec;
  return sealed && cab ? floodCabin(car, cab, h, world, over) : floatHull(car, h, world, over);
}

/** Without a cabin that keeps water out for a while, all of it fills alike. */
function floatHull(car: Car, h: number, world: World, over: boolean): number {
  const { spec, dmg, bilge } = car;
  const deep = immerse(car, world, over);
  if (!over) {
    car.flood = Math.max(0, car.flood - DRIES * h);
    bilge.wet = car.flood > 0;
  }
  if (deep === 0) return 0;
  const wreck = dmg.crackT > 0 ? WRECK : 1;
  car.flood = Math.min(1, car.flood + (LEAKS + LEAKS_DEEP * car.sub) * wreck * h);
  drag(car, h, deep, world);
  return LIFT * spec.len * spec.wid * FOOTPRINT * deep * (1 - car.flood);
}
