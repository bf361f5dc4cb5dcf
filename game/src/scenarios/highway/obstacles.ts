// obstacles.ts: what a driver on the highway sees ahead, and whether a lane is free.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Car } from '../../cars/car';
import type { Game } from '../../game';
import type { HighwaySlot } from './slot';

const ON_ROAD = 15.5; // m, |x|
const PERSON = 0.4; // m, half as wide
const MARGIN = 0.25; // m
const OVERHEAD = 2; // m: the player is on the footbridge

// A vehicle that lies across the road takes up its length of it
const sine = (car: Car): number => Math.abs(Math.sin(car.heading));
const cosine = (car: Car): number => Math.abs(Math.cos(car.heading));
const across = (car: Car): number => sine(car) * car.spec.len + cosine(car) * car.spec.wid;
const along = (car: Car): number => cosine(car) * car.spec.len + sine(car) * car.spec.wid;

const isOnFoot = (c: Creature): boolean => !c.rag.rideCar;
const xOf = ({ rag, def }: Creature): number => rag.x[3 * def.ROOT];
const zOf = ({ rag, def }: Creature): number => rag.x[3 * def.ROOT + 2];

/** The nearest obstacle. */
export interface Ahead {
  gap: number; // m along the road
  v: number; // m/s along the way that one drives
}

const ahead: Ahead = { gap: 0, v: 0 };
const velocity = new Vector3();

/** Within `look` m, on its own way or in the lane that it steers to. The record is shared: use it at once. */
export function lookAhead({ cars, creatures, player }: Game, T: HighwaySlot, look: number): Ahead {
  ahead.gap = Number.POSITIVE_INFINITY;
  ahead.v = 0;
  for (const car of cars) {
    if (car === T.car || !car.group.visible) continue;
    const near = car.pos.z - (T.dir * along(car)) / 2;
    meet(T, look, car.pos.x, near, across(car) / 2, car.vel(velocity).z * T.dir);
  }
  for (const c of creatures) {
    if (isOnFoot(c) && Math.abs(xOf(c)) < ON_ROAD) meet(T, look, xOf(c), zOf(c), PERSON, 0);
  }
  const { x, y, z } = player.position;
  if (!player.vehicle && y < OVERHEAD && Math.abs(x) < ON_ROAD) meet(T, look, x, z, PERSON, 0);
  return ahead;
}

function meet(T: HighwaySlot, look: number, x: number, z: number, half: number, v: number): void {
  const { car, dir, lane } = T;
  const a = (z - car.pos.z) * dir;
  if (a <= 0 || a > look || a >= ahead.gap) return;
  const reach = car.spec.wid / 2 + half + MARGIN;
  if (Math.abs(x - car.pos.x) >= reach && Math.abs(x - lane) >= reach) return;
  ahead.gap = a;
  ahead.v = v;
}

const BESIDE = { cars: 0.6, people: 0.8 }; // m left free

/** No vehicle and nobody on foot at x = `lx`, from `a0` to `a1` m along the way that `self` drives. */
export function laneClear(
  { cars, creatures }: Game,
  self: Car,
  lx: number,
  dir: number,
  a0: number,
  a1: number,
): boolean {
  const { pos, spec } = self;
  for (const car of cars) {
    if (car === self || !car.group.visible) continue;
    const a = (car.pos.z - pos.z) * dir;
    const beside = Math.abs(car.pos.x - lx) >= (across(car) + spec.wid) / 2 + BESIDE.cars;
    if (!beside && a > a0 - car.spec.len && a < a1 + car.spec.len) return false;
  }
  for (const c of creatures) {
    if (!isOnFoot(c) || Math.abs(xOf(c) - lx) >= spec.wid / 2 + BESIDE.people) continue;
    const a = (zOf(c) - pos.z) * dir;
    if (a > a0 && a < a1) return false;
  }
  return true;
}
