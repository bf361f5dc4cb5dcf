// obstacles.ts: what stands in a walker's way: walls, locked doors, vehicles and their open doors. Moving things are
// not in the navigation grid, so people and animals feel for them with rays.

import { Vector3 } from 'three';
import type { Car } from '../../cars/car';
import { clamp, FRACTION, flat } from '../../core/maths';
import type { Game } from '../../game';
import { floorAt } from '../../world/floor';
import type { Mover } from '../../world/movers';
import { FAR } from '../../world/rays';
import type { World } from '../../world/world';
import { bodyPrint, cabinPrint, type Footprint, footprint, isBelow } from './footprint';

const CAR_GAP = 0.5; // m, that people keep from a vehicle they choose a place beside
export const KNEES = 0.6; // m over the floor, at which walkers feel for obstacles
const ELBOWS = 0.35; // m

const from = new Vector3();
const way = new Vector3();
const ray = new Float64Array(FAR + 1);

/** What walkers feel for, in one record: as arguments the engine would allocate each of these numbers. */
const feeler = {
  x: FRACTION,
  y: FRACTION,
  z: FRACTION,
  dx: FRACTION, // unit direction
  dz: FRACTION,
  far: FRACTION, // m
  margin: FRACTION, // m by which doors and vehicles are grown
  met: FRACTION, // m to the first obstacle, Infinity when the way is clear
};

/**
 * m from (px, pz) along a unit direction to the first obstacle `over` the floor there, Infinity when the way is clear.
 * Doors and vehicles are grown by `margin`; a vehicle may be reported from a little beyond maxT. Writes the
 * obstacle's outward normal.
 */
export function obstacleRay(
  game: Game,
  px: number,
  pz: number,
  dx: number,
  dz: number,
  maxT: number,
  nOut: Vector3,
  over = KNEES,
  margin = ELBOWS,
): number {
  feeler.x = px;
  feeler.y = floorAt(game.world, px, pz) + over;
  feeler.z = pz;
  feeler.dx = dx;
  feeler.dz = dz;
  feeler.far = maxT;
  feeler.margin = margin;
  feel(game, nOut);
  return feeler.met;
}

function feel(game: Game, nOut: Vector3): void {
  meetWalls(game, nOut);
  // Most vehicles are far away, and their doors with them but for those that were torn off.
  const { cars } = game;
  const { x, y, z, far, margin } = feeler;
  for (let n = 0; n < cars.length; n++) {
    const car = cars[n];
    const { pos, doorSt } = car;
    const reach = far + margin + (car.tumble ? car.rolledReach : car.reach); // also on its side
    const isNear = (x - pos.x) ** 2 + (z - pos.z) ** 2 < reach * reach;
    if (isNear && !isBelow(car, y)) {
      meetBody(car, bodyPrint(car), nOut);
      const cabin = cabinPrint(car);
      if (cabin) meetBody(car, cabin, nOut);
    }
    for (let i = 0; i < doorSt.length; i++) {
      if ((isNear || doorSt[i].off) && doorSt[i].mv.active) meetLeaf(doorSt[i].mv, nOut);
    }
  }
}

/** Walls and locked doors. */
function meetWalls({ world, doors }: Game, nOut: Vector3): void {
  const { x, y, z, dx, dz, far, margin } = feeler;
  const up = world.hills?.slope(x, z, dx, dz, far) ?? 0;
  const share = 1 / Math.sqrt(1 + up * up); // m on the ground for each m of the ray
  ray[0] = x;
  ray[1] = y;
  ray[2] = z;
  ray[3] = share * dx;
  ray[4] = share * up;
  ray[5] = share * dz;
  ray[FAR] = far / share;
  world.alongRay(ray, nOut);
  feeler.met = share * ray[FAR];
  if (!doors) return;
  const open = Math.min(feeler.met, far);
  const locked = doors.ray2D(x, z, dx, dz, open, margin, nOut);
  if (locked < open) feeler.met = locked;
}

function meetBody(car: Car, print: Footprint, nOut: Vector3): void {
  const { x, z, dx, dz, far, margin } = feeler;
  const wx = x - print.x;
  const wz = z - print.z;
  const hw = print.hw + margin;
  const hl = print.hl + margin;
  const reach = Math.max(hw, hl) + far;
  if (wx * wx + wz * wz > reach * reach) return;
  intoCar(car, wx, wz, from);
  intoCar(car, dx, dz, way);
  const enters = enterRect(from, way, hw, hl);
  if (Math.max(0, enters) >= feeler.met) return;
  outward(from, way, hw, hl, enters, nOut);
  outOfCar(car, nOut.x, nOut.z, nOut).normalize();
  feeler.met = Math.max(0, enters);
}

/** An open or torn-off door of a vehicle: who has just got out must not walk into it. */
function meetLeaf(leaf: Mover, nOut: Vector3): void {
  const { x, y, z, dx, dz, far, margin } = feeler;
  from.set(x, y, z).sub(leaf.pos);
  const reach = leaf.rad + margin + far;
  if (from.lengthSq() > reach * reach || Math.abs(from.y) > leaf.half.y + 0.3) return;
  from.applyQuaternion(leaf.inv);
  way.set(dx, 0, dz).applyQuaternion(leaf.inv);
  const hw = leaf.half.x + 0.7 * margin;
  const hl = leaf.half.z + 0.7 * margin;
  const enters = enterRect(from, way, hw, hl);
  if (Math.max(0, enters) >= feeler.met) return;
  outward(from, way, hw, hl, enters, nOut);
  nOut.applyQuaternion(leaf.quat).setY(0).normalize();
  feeler.met = Math.max(0, enters);
}

const BARS = 0.7; // m from the middle of a threshold

/** Whether who stops there keeps everybody else from passing a door. */
export function inDoorway({ doorSpecs }: Pick<World, 'doorSpecs'>, x: number, z: number): boolean {
  for (const { kind, x: hx, z: hz, a0 = 0, w } of doorSpecs) {
    if (kind === 'pane') continue;
    const ux = Math.cos(a0);
    const uz = -Math.sin(a0);
    const along = clamp((x - hx) * ux + (z - hz) * uz, 0, w);
    if (flat(x - hx - ux * along, z - hz - uz * along) < BARS) return true;
  }
  return false;
}

// ---- a vehicle's footprint

/** Turns a horizontal world vector into a vehicle's frame: x to its left, z ahead. */
export function intoCar({ heading }: Car, x: number, z: number, out: Vector3): Vector3 {
  const c = Math.cos(heading);
  const s = Math.sin(heading);
  return out.set(x * c - z * s, 0, x * s + z * c);
}

export function outOfCar({ heading }: Car, x: number, z: number, out: Vector3): Vector3 {
  const c = Math.cos(heading);
  const s = Math.sin(heading);
  return out.set(x * c + z * s, 0, z * c - x * s);
}

/** Whether a point lies on a vehicle, or nearer to it than `margin`. */
export function inCar({ cars }: Game, x: number, z: number, margin = CAR_GAP): boolean {
  for (const car of cars) if (covers(car, x, z, margin)) return true;
  return false;
}

/** The same of one vehicle. Leaves the point's place in the footprint's frame in `from`. */
export function covers(car: Car, x: number, z: number, margin: number): boolean {
  const print = footprint(car);
  intoCar(car, x - print.x, z - print.z, from);
  return Math.abs(from.x) < print.hw + margin && Math.abs(from.z) < print.hl + margin;
}

/** Writes the nearest place beside the vehicle that a point lies on. False when it lies on none. */
export function standOutsideCar({ cars }: Game, x: number, z: number, margin: number, out: Vector3): boolean {
  for (const car of cars) {
    if (!car.group.visible || !covers(car, x, z, margin)) continue;
    const print = footprint(car);
    const hw = print.hw + margin;
    const hl = print.hl + margin;
    if (hw - Math.abs(from.x) < hl - Math.abs(from.z)) from.x = from.x < 0 ? -hw : hw;
    else from.z = from.z < 0 ? -hl : hl;
    outOfCar(car, from.x, from.z, out);
    out.x += print.x;
    out.z += print.z;
    return true;
  }
  return false;
}

// ---- rays against a rectangle about the origin, in the plane

/** Where the ray p + t d enters |x| <= hw, |z| <= hl: negative from inside, Infinity when it misses. */
export function enterRect(p: Vector3, d: Vector3, hw: number, hl: number): number {
  const enters = Math.max(enterSlab(p.x, d.x, hw), enterSlab(p.z, d.z, hl));
  const leaves = Math.min(leaveSlab(p.x, d.x, hw), leaveSlab(p.z, d.z, hl));
  return enters > leaves || leaves < 0 ? Number.POSITIVE_INFINITY : enters;
}

const PARALLEL = 1e-9;

function enterSlab(p: number, d: number, half: number): number {
  if (Math.abs(d) >= PARALLEL) return (-Math.sign(d) * half - p) / d;
  return Math.abs(p) <= half ? Number.NEGATIVE_INFINITY : Number.POSITIVE_INFINITY;
}

const leaveSlab = (p: number, d: number, half: number): number =>
  Math.abs(d) >= PARALLEL ? (Math.sign(d) * half - p) / d : Number.POSITIVE_INFINITY;

/** From inside it points away from the middle, else out of the side that the ray enters. */
function outward(p: Vector3, d: Vector3, hw: number, hl: number, enters: number, out: Vector3): void {
  if (enters < 0) out.set(p.x / hw, 0, p.z / hl);
  else if (enterSlab(p.x, d.x, hw) >= enterSlab(p.z, d.z, hl)) out.set(-Math.sign(d.x), 0, 0);
  else out.set(0, 0, -Math.sign(d.z));
}
