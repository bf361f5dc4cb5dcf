// car-detour.ts: the way around a vehicle that stands between a walker and its goal. Walkers keep to one side of it:
// who chose anew in each frame would turn about at its end and walk into its body.

import { Vector3 } from 'three';
import type { Car } from '../../cars/car';
import { clamp01, flat } from '../../core/maths';
import type { FloorPoint } from '../../world/course';
import type { Creature } from '../creature/creature';
import type { Brain } from './brain';
import { footprint } from './footprint';
import { enterRect, intoCar, outOfCar } from './obstacles';

const GAP = 0.35; // m between a walker and the body
const BERTH = 1; // m, that a way may pass beside a vehicle without a thought
const CORNER_GAP = 0.7; // m, when it goes round a corner
const REACHED = 0.35; // m from a corner
const FORGETS = 0.6; // s that the straight way has been clear

const here = new Vector3(); // in the footprint's frame
const there = new Vector3();
const line = new Vector3();
const corner = new Vector3();

/** The corner to walk to first, in `out`, or `goal` itself. `b`: the mind of a person or an animal. */
export function carDetour(
  b: Pick<Brain, '_carDet'>,
  { game: { cars }, time: now }: Creature,
  pos: Vector3,
  goal: Vector3,
  out: Vector3,
): Vector3 {
  if (!cars.length) return goal;
  const car = firstInTheWay(cars, pos, goal);
  if (!car) {
    if (b._carDet && now - b._carDet.clearT > FORGETS) b._carDet = null;
    return goal;
  }
  const known = b._carDet?.car === car ? b._carDet : null;
  const side = known?.side ?? shorterSide(car, pos, goal);
  if (known) known.clearT = now;
  else b._carDet = { car, side, clearT: now };
  return tangentCorner(car, pos, goal, side, out) ? out : goal;
}

function firstInTheWay(cars: readonly Car[], pos: Vector3, goal: Vector3): Car | null {
  let first: Car | null = null;
  let nearest = 1; // share of the way
  for (let n = 0; n < cars.length; n++) {
    const car = cars[n];
    if (isFarOff(car, pos, goal) || !car.group.visible) continue;
    const print = footprint(car);
    const hw = print.hw + GAP;
    const hl = print.hl + GAP;
    if (passesAt(print, pos, goal) > Math.max(hw, hl) + 0.5) continue;
    intoCar(car, pos.x - print.x, pos.z - print.z, here);
    intoCar(car, goal.x - print.x, goal.z - print.z, there);
    // Who has just got out, and a goal against the body, are left to the feeling for obstacles.
    if (inside(here, hw, hl) || inside(there, hw, hl)) continue;
    const enters = enterRect(here, line.subVectors(there, here), hw, hl);
    if (enters > nearest) continue;
    nearest = enters;
    first = car;
  }
  return first;
}

/** Most are: asked without a fraction that the engine would allocate. */
function isFarOff(car: Car, a: Vector3, b: Vector3): boolean {
  const { x, z } = car.pos;
  const r = (car.tumble ? car.rolledReach : car.reach) + BERTH;
  if (Math.min(a.x, b.x) > x + r || Math.max(a.x, b.x) < x - r) return true;
  return Math.min(a.z, b.z) > z + r || Math.max(a.z, b.z) < z - r;
}

const inside = (p: Vector3, hw: number, hl: number): boolean => Math.abs(p.x) < hw && Math.abs(p.z) < hl;

/** m from c to the line between two points. */
function passesAt(c: FloorPoint, a: Vector3, b: Vector3): number {
  const dx = b.x - a.x;
  const dz = b.z - a.z;
  const along = ((c.x - a.x) * dx + (c.z - a.z) * dz) / (dx * dx + dz * dz || 1);
  const t = clamp01(along);
  return flat(a.x + dx * t - c.x, a.z + dz * t - c.z);
}

function shorterSide(car: Car, pos: Vector3, goal: Vector3): 1 | -1 {
  return wayRound(car, pos, goal, 1) <= wayRound(car, pos, goal, -1) ? 1 : -1;
}

function wayRound(car: Car, pos: Vector3, goal: Vector3, side: 1 | -1): number {
  if (!tangentCorner(car, pos, goal, side, corner)) return Number.POSITIVE_INFINITY;
  return flat(corner.x - pos.x, corner.z - pos.z) + flat(goal.x - corner.x, goal.z - corner.z);
}

const at = new Vector3();

/** Writes the outermost corner on one side of the way, seen by the walker: 1 its right. False: it stands on it. */
function tangentCorner(car: Car, pos: Vector3, goal: Vector3, side: 1 | -1, out: Vector3): boolean {
  const print = footprint(car);
  const hw = print.hw + CORNER_GAP;
  const hl = print.hl + CORNER_GAP;
  const fx = goal.x - pos.x;
  const fz = goal.z - pos.z;
  let widest = Number.NEGATIVE_INFINITY;
  for (let k = 0; k < 4; k++) {
    outOfCar(car, k === 0 || k === 3 ? hw : -hw, k < 2 ? hl : -hl, at);
    const vx = at.x + print.x - pos.x;
    const vz = at.z + print.z - pos.z;
    const angle = side * Math.atan2(fx * vz - fz * vx, fx * vx + fz * vz);
    if (flat(vx, vz) < REACHED || angle <= widest) continue;
    widest = angle;
    out.set(pos.x + vx, 0, pos.z + vz);
  }
  return widest > Number.NEGATIVE_INFINITY;
}
