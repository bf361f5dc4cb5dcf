// struck-by-box.ts: a moving box runs into a car, or a car into it: a train, a wrecking ball, a container.

import { Vector3 } from 'three';
import type { FloorPoint } from '../../world/course';
import type { Mover } from '../../world/movers';
import { outOfSide, takeOutline, wayAlong } from '../../world/outline';
import type { Car } from '../car';
import { dent, HARMLESS, shift, tripByChance, turn } from '../driving/collisions';
import { type Contact, lieOf } from '../driving/outline';
import { overlap, reach, rectangle } from '../driving/overlap';
import { isParked } from '../driving/parked';
import { HIT_PAUSE } from '../driving/walls';

const BOUNCE = 0.1;
const UNDERSIDE = 0.1; // m: what reaches less far up passes below a car,
const ROOF = 0.15; // m: what begins higher up lies on it
const PINNED = 0.6; // m: so deep in a machine a wall holds it, through which it would be pressed

/** What happened, for the box. One shared record: read it before the next call. */
export interface Blow {
  nx: number; // unit direction from the car to the box
  nz: number;
  way: number; // m by which a free box has to give way along it
  J: number; // N s that the box receives along it; 0 while the two part
  x: number; // where
  y: number;
  z: number;
  dents: number; // m/s of an impact that did damage, else 0
}

const blow: Blow = { nx: 0, nz: 0, way: 0, J: 0, x: 0, y: 0, z: 0, dents: 0 };
const lie = rectangle();
const touch: Contact = { lx: 0, lz: 0, nlx: 0, nlz: 0, wx: 0, wz: 0 };
const side: FloorPoint = { x: 0, z: 0 };
const v = new Vector3();
const u = new Vector3();
const arm = new Vector3();

/**
 * Parts the two, and gives the car its share of the momentum and of the damage, as another car would. A machine goes on
 * as it was driven; a `free` box gives way by its share, which its owner sees to. Null when they don't touch.
 */
export function strikeCar(car: Car, m: Mover, free = false): Blow | null {
  if ((m.still && isParked(car)) || !touches(car, m)) return null;
  const { spec, mass } = car;
  const share = m.mass / (m.mass + mass);
  const { depth, nx, nz } = overlap;
  if (!free && depth > PINNED) return null;
  shift(car, free ? -depth * share : -depth);
  car._contact(m.pos.x, m.pos.z, nx, nz, touch);
  const y = Math.min(spec.y1, Math.max(spec.hitY + 0.05, lowest(m) - car.pos.y));
  blow.nx = nx;
  blow.nz = nz;
  blow.way = depth * (1 - share);
  blow.x = touch.wx;
  blow.y = car.pos.y + y;
  blow.z = touch.wz;
  blow.J = blow.dents = 0;
  const closing = closingSpeed(car, m);
  if (closing <= 0) return blow;
  blow.J = (1 + BOUNCE) * closing * mass * share;
  car.push((-nx * blow.J) / mass, (-nz * blow.J) / mass);
  turn(car, touch, -blow.J);
  if (closing >= HARMLESS && car._hitCD <= 0) {
    car._hitCD = HIT_PAUSE;
    blow.dents = closing;
    dent(car, touch, y, share, closing);
  }
  tripByChance(car);
  return blow;
}

/** Fills `overlap`, from the car to the box. */
function touches(car: Car, m: Mover): boolean {
  const { pos, spec, tumble, hoist, roofCrush } = car;
  const far = m.rad + spec.len;
  if (!m.active || hoist || Math.abs(pos.x - m.pos.x) > far || Math.abs(pos.z - m.pos.z) > far) return false;
  const low = tumble ? tumble.C.y - spec.hcg : pos.y + spec.y0 + UNDERSIDE;
  const high = tumble ? tumble.C.y + spec.hcg : pos.y + spec.y1 - roofCrush - ROOF;
  if (!takeOutline(m, low, high)) return false;
  lieOf(car, lie);
  overlap.depth = Number.POSITIVE_INFINITY;
  for (let i = 0; outOfSide(i, side); i++) if (!leaves(side.x, side.z)) return false;
  const { fx, fz } = lie;
  return leaves(fx, fz) && leaves(-fx, -fz) && leaves(fz, -fx) && leaves(-fz, fx);
}

/** Whether the car has any way to go in this direction until it is clear of the box; keeps the shortest. */
function leaves(dx: number, dz: number): boolean {
  const way = wayAlong(lie.x, lie.z, reach(lie, dx, dz), dx, dz);
  if (way <= 0) return false;
  if (way < overlap.depth) {
    overlap.depth = way;
    overlap.nx = -dx;
    overlap.nz = -dz;
  }
  return true;
}

/** m/s at which the touching places near each other. */
function closingSpeed(car: Car, { pos, vel, angVel }: Mover): number {
  arm.set(blow.x, blow.y, blow.z).sub(pos);
  u.crossVectors(angVel, arm).add(vel);
  car.vel(v).sub(u);
  return v.x * blow.nx + v.z * blow.nz;
}

/** Height of the box's lowest corner. */
function lowest({ pos, quat: { x, y, z, w }, half }: Mover): number {
  const up = Math.abs(1 - 2 * (x * x + z * z)) * half.y;
  return pos.y - Math.abs(2 * (x * y + w * z)) * half.x - up - Math.abs(2 * (y * z - w * x)) * half.z;
}
