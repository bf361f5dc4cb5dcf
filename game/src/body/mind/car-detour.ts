// car-detour.ts: the way around a vehicle that stands between a walker and its goal. Walkers keep to one side of it:
// who chose anew in each frame would turn about at its end and walk into its body.

import { Vector3 } from 'three';
import type { Car } from '../../cars/car';
import { clamp01, flat } from '../../core/maths';
import type { Game } from '../../game';
import type { FloorPoint } from '../../world/course';
import { floorAt } from '../../world/floor';
import type { Creature } from '../creature/creature';
import type { Human } from '../human/human';
import type { Brain } from './brain';
import { type Footprint, footprint, isBelow, openPrint } from './footprint';
import { enterRect, inCar, intoCar, KNEES, obstacleRay, outOfCar } from './obstacles';

const GAP = 0.35; // m between a walker and the body
const BERTH = 1; // m, that a way may pass beside a vehicle without a thought
const CORNER_GAP = 0.7; // m, when it goes round a corner
const REACHED = 0.35; // m from a corner
const BODY = 0.25; // m, half as wide as who walks
const FORGETS = 0.6; // s that the straight way has been clear

const here = new Vector3(); // in the footprint's frame
const there = new Vector3();
const line = new Vector3();
const corner = new Vector3();

/** The corner to walk to first, in `out`, or `goal` itself. `b`: the mind of a person or an animal. */
export function carDetour(
  b: Pick<Brain, '_carDet'>,
  { game, time: now }: Creature,
  pos: Vector3,
  goal: Vector3,
  out: Vector3,
): Vector3 {
  const { cars } = game;
  if (!cars.length) return goal;
  const car = firstInTheWay(cars, pos, goal);
  if (!car) {
    if (b._carDet && now - b._carDet.clearT > FORGETS) b._carDet = null;
    return goal;
  }
  const known = b._carDet?.car === car ? b._carDet : null;
  const side = known?.side ?? shorterSide(game, car, pos, goal);
  if (known) known.clearT = now;
  else b._carDet = { car, side, clearT: now };
  return tangentCorner(car, pos, goal, side, out) ? out : goal;
}

function firstInTheWay(cars: readonly Car[], pos: Vector3, goal: Vector3): Car | null {
  let first: Car | null = null;
  let nearest = 1; // share of the way
  for (let n = 0; n < cars.length; n++) {
    const car = cars[n];
    if (isFarOff(car, pos, goal) || !car.group.visible || isBelow(car, pos.y)) continue;
    const print = printFor(car, pos, goal);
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

/** Its open doors belong to it, unless the walker or the goal is among them. */
function printFor(car: Car, pos: Vector3, goal: Vector3): Footprint {
  const print = openPrint(car);
  return covers(car, print, pos) || covers(car, print, goal) ? footprint(car) : print;
}

function covers(car: Car, print: Footprint, { x, z }: Vector3): boolean {
  return inside(intoCar(car, x - print.x, z - print.z, here), print.hw + GAP, print.hl + GAP);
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

function shorterSide(game: Game, car: Car, pos: Vector3, goal: Vector3): 1 | -1 {
  return wayRound(game, car, pos, goal, 1) <= wayRound(game, car, pos, goal, -1) ? 1 : -1;
}

function wayRound(game: Game, car: Car, pos: Vector3, goal: Vector3, side: 1 | -1): number {
  if (!tangentCorner(car, pos, goal, side, corner) || isShut(game, car, pos, goal, side)) {
    return Number.POSITIVE_INFINITY;
  }
  return flat(corner.x - pos.x, corner.z - pos.z) + flat(goal.x - corner.x, goal.z - corner.z);
}

const middle = new Vector3();
const at = new Vector3(); // a corner, seen from there

/**
 * Writes the vehicle's outermost corner on one side, seen by the walker: 1 its right. False: it stands on it. Angles count
 * from the vehicle's middle: counted from the way, the corner that was just passed would be the outermost again.
 */
function tangentCorner(car: Car, pos: Vector3, goal: Vector3, side: 1 | -1, out: Vector3): boolean {
  const print = printFor(car, pos, goal);
  middle.set(print.x, 0, print.z);
  let widest = Number.NEGATIVE_INFINITY;
  for (let k = 0; k < 4; k++) {
    toCorner(car, print.hw, print.hl, k);
    const vx = at.x + print.x - pos.x;
    const vz = at.z + print.z - pos.z;
    const angle = side * offLine(pos, middle, vx, vz);
    if (flat(vx, vz) < REACHED || angle <= widest) continue;
    widest = angle;
    out.set(pos.x + vx, 0, pos.z + vz);
  }
  return widest > Number.NEGATIVE_INFINITY;
}

/** Writes `at`. */
function toCorner(car: Car, hw: number, hl: number, k: number): void {
  const x = hw + CORNER_GAP;
  const z = hl + CORNER_GAP;
  outOfCar(car, k === 0 || k === 3 ? x : -x, k < 2 ? z : -z, at);
}

/** rad to the right of the line from pos to `to`. */
function offLine(pos: Vector3, to: Vector3, vx: number, vz: number): number {
  const fx = to.x - pos.x;
  const fz = to.z - pos.z;
  return Math.atan2(fx * vz - fz * vx, fx * vx + fz * vz);
}

const normal = new Vector3();

/** Whether a wall, a guard rail or another vehicle on that side is so near that nobody passes between them. */
function isShut(game: Game, car: Car, pos: Vector3, goal: Vector3, side: 1 | -1): boolean {
  const { world } = game;
  const { x, z, hw, hl } = printFor(car, pos, goal);
  const knees = floorAt(world, x, z) + KNEES;
  for (let k = 0; k < 4; k++) {
    toCorner(car, hw, hl, k);
    if (side * offLine(pos, goal, at.x + x - pos.x, at.z + z - pos.z) <= 0) continue;
    const d = flat(at.x, at.z);
    if (world.raycast(x, knees, z, at.x / d, 0, at.z / d, d, normal) < d) return true;
    if (world.blocked(x + at.x, z + at.z, BODY) || inCar(game, x + at.x, z + at.z, GAP)) return true;
  }
  return false;
}

// ---- beside it

const FLANK = 1.2; // m from its body
const HUGS = 0.5; // m from it, on the way back

/**
 * Who comes no farther between a vehicle and a wall, before its open door, say, goes back to its other end. Writes that
 * to `out`; false where nobody is so trapped.
 */
export function backAlongCar(h: Human, pos: Vector3, goal: Vector3, out: Vector3): boolean {
  const { game } = h;
  const { cars } = game;
  for (let n = 0; n < cars.length; n++) {
    const car = cars[n];
    if (isFarOff(car, pos, pos) || !car.group.visible) continue;
    const { x, z, hw, hl } = footprint(car);
    intoCar(car, pos.x - x, pos.z - z, here);
    intoCar(car, goal.x - x, goal.z - z, there);
    if (!inside(here, hw + FLANK, hl + GAP) || Math.abs(here.x) < hw) continue;
    const side = Math.sign(here.x);
    outOfCar(car, side, 0, out);
    if (obstacleRay(game, pos.x, pos.z, out.x, out.z, FLANK, normal, KNEES, 0) >= FLANK) continue; // not shut in
    const end = there.z > here.z ? -1 : 1;
    outOfCar(car, side * (hw + HUGS) - here.x, end * (hl + CORNER_GAP) - here.z, out);
    const d = flat(out.x, out.z);
    const shuts = end < 0 && !h.medic && !h.cop && shutsBehind(car);
    if (!shuts && obstacleRay(game, pos.x, pos.z, out.x / d, out.z / d, d, normal, KNEES, 0) < d) continue;
    out.add(pos).setY(0);
    return true;
  }
  return false;
}

/** Shuts the open doors between `here` and the vehicle's tail: hinged at the front, they swing away from who stands there. */
function shutsBehind(car: Car): boolean {
  let shuts = false;
  for (const door of car.doorSt) {
    const { d, mv, off } = door;
    if (!mv.active || off || d.gull || d.bus !== undefined) continue;
    if (d.sg !== Math.sign(here.x) || d.hinge[1] > here.z) continue;
    car.toggleDoor(door, false);
    shuts = true;
  }
  return shuts;
}
