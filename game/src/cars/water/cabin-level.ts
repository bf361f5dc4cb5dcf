// cabin-level.ts: the cabin of a car fills and drains through all its openings, and carries the car as long as there is air
// in it.

import { Vector3 } from 'three';
import { clamp, clamp01 } from '../../core/maths';
import type { World } from '../../world/world';
import type { Car } from '../car';
import type { Cabin } from '../specs/spec';
import { drag } from './drag';
import { immerse, LIFT } from './immersion';
import { EMPTY, findLevels } from './levels';
import { cabFlow } from './openings';
import { drain, drip, jets, WETS } from './spray';

const DRY = 0.04; // m under the floor, up to which the cabin counts as dry
const UNDER_ROOF = 0.02; // m: the cabin's air ends there
const OPEN_BODY = 0.1; // of its outline: underbody, tyres, boot and bonnet, which fill at once

const at = new Vector3();

/** The buoyancy in N. */
export function floodCabin(car: Car, cab: Cabin, h: number, world: World, over: boolean): number {
  const { spec, bilge } = car;
  const deep = immerse(car, world, over);
  findLevels(car, over ? world.pool.water : null);
  const holds = car.wLy > cab.floor - DRY;
  car.cabWet = over && (deep > 0 || holds);
  if (deep > 0) bilge.dripT = WETS;
  else if (bilge.dripT > 0) drip(car, h);
  if (!over && !holds) {
    car.flood = car.churn = bilge.inflow = bilge.jetN = 0;
    bilge.draining = false;
    bilge.wet = bilge.dripT > 0;
    return 0;
  }
  fill(car, cab, h);
  jets(car, h);
  if (deep === 0) {
    drain(car, cab, h);
    return 0;
  }
  drag(car, h, deep, world);
  const body = spec.len * spec.wid * OPEN_BODY * deep;
  const outside = clamp(car.oLy - cab.floor, 0, spec.y1 - cab.floor);
  const inside = clamp(car.wLy - cab.floor, 0, outside);
  return LIFT * (body + 2 * cab.hw * (cab.z1 - cab.z0 + 0.3) * (outside - inside));
}

function fill(car: Car, cab: Cabin, h: number): void {
  const { spec, bilge, oLy } = car;
  const before = car.wLy;
  const roof = spec.y1 - UNDER_ROOF;
  bilge.inflow = cabFlow(car, cab);
  const area = 2 * cab.hw * (cab.z1 - cab.z0 + 0.5);
  const highest = Math.max(before, Math.min(oLy, roof));
  const level = clamp(before + (bilge.inflow * h) / area, Math.min(before, oLy), highest);
  car.wLy = Math.max(cab.floor - EMPTY, level);
  // Full, it is part of the pool, as deep inside as outside. Lifted out, it holds no more than up to its roof.
  if (oLy > car.wLy && car.wLy >= roof - 0.001) car.wLy = oLy;
  else car.wLy = Math.min(car.wLy, Math.max(roof, oLy));
  car.flood = clamp01((car.wLy - cab.floor) / (roof - cab.floor));
  car.cabWY = at.set(0, car.wLy, bilge.zc).applyMatrix4(car.mat).y;
}
