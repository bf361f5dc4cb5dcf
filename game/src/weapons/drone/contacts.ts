// contacts.ts: what a drone or its bomb touches on its way.

import { Line3, type Object3D, type Quaternion, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { mayMeet } from '../../body/creature/picking';
import type { Car } from '../../cars/car';
import type { Panel } from '../../doors/records';
import type { Game } from '../../game';
import { rayMover } from '../../world/mover-shapes';
import { Mover } from '../../world/movers';
import type { DroneKind, DroneRecord } from './kinds';

export interface DroneHit {
  readonly p: Vector3;
  readonly n: Vector3; // out of the surface, towards where the drone came from
  d: number; // m along the way
  c: Creature | null;
  i: number; // its particle
  moves: Readonly<Vector3> | null; // m/s of world time, of what it belongs to, if that is no fixed part of the map
  on: Object3D | null; // and on which whatever lies there rides along
  solid: boolean; // a seat, a dashboard or another large part of a cabin
  wire: boolean; // by the trigger wire
}

/** The body as its contacts see it. */
export interface Shape {
  readonly kind: DroneKind;
  readonly K: DroneRecord;
  readonly quat: Quaternion;
}

const WIRE = 0.39; // m from the centre to the tips of the trigger wires: 0.3 past the nose
const BARREL = 0.5; // m from the centre to the rifle's muzzle
const BODY = 0.1; // m from the centre to its skin, whichever way it goes
const ARM = 0.14; // m from the centre to a propeller's middle, times the frame's scale
const BEHIND = 0.05; // m by which whatever has a skin is also met just past the end
const OFF_WALL = 0.01; // m between a wall and the arm that ends there
const CABIN = 2; // m around a car in which its seats are asked for

const hit: DroneHit = {
  p: new Vector3(),
  n: new Vector3(),
  d: 0,
  c: null,
  i: 0,
  moves: null,
  on: null,
  solid: false,
  wire: false,
};
const way = new Vector3();
const normal = new Vector3();
const tip = new Vector3();
const ahead = new Vector3();
const side = new Vector3();
const from = new Vector3();
const to = new Vector3();
const inside = new Vector3();
const bone = new Line3();
const onBone = new Vector3();
const away = new Vector3();
const UP = new Vector3(0, 1, 0);
const only: Car[] = [];
const onPart = new Vector3();
const partSpeed = new Vector3(); // m/s

/**
 * The nearest thing between two points. The record is shared: copy what you keep. `leaves`: whoever is around `a` lets go on
 * the way out.
 */
export function cast(game: Game, a: Vector3, b: Vector3, leaves = false): DroneHit | null {
  const length = setOut(a, b);
  if (length === 0) return null;
  meetThings(game, a, b, length);
  for (const c of game.creatures) meetBody(c, a, length + BEHIND, leaves);
  return nearest(a);
}

/** The same without people and animals. */
export function castAtThings(game: Game, a: Vector3, b: Vector3): DroneHit | null {
  const length = setOut(a, b);
  if (length === 0) return null;
  meetThings(game, a, b, length);
  return nearest(a);
}

function meetThings(game: Game, a: Vector3, b: Vector3, length: number): void {
  const { world } = game;
  const fraction = world.segmentInFlight(a.x, a.y, a.z, b.x, b.y, b.z, normal);
  if (fraction <= 1) {
    meet(fraction * length, normal);
    if (world.machine) goesWith(world.machine, a);
    else if (world.segDyn) rides(world.segDyn.vel, world.segDyn.mesh);
  }
  meetPanels(game, a, length + BEHIND, null);
  meetCars(game, game.cars, a, length + BEHIND);
}

/** The same of one machine. */
function castAtMachine(m: Mover, a: Vector3, b: Vector3): DroneHit | null {
  const length = setOut(a, b);
  const t = length > 0 ? rayMover(m, a, way, length, normal) : Number.POSITIVE_INFINITY;
  if (t > length) return null;
  meet(t, normal);
  goesWith(m, a);
  return nearest(a);
}

/** The point that was met, which also turns with it. */
function goesWith(m: Mover, a: Vector3): void {
  onPart.copy(a).addScaledVector(way, hit.d).sub(m.pos);
  rides(partSpeed.crossVectors(m.angVel, onPart).add(m.vel), m.drawn);
}

/** The same of one vehicle and those who ride it. */
function castAtVehicle(game: Game, car: Car, a: Vector3, b: Vector3): DroneHit | null {
  const length = setOut(a, b);
  if (length === 0) return null;
  const reach = length + BEHIND;
  for (const c of game.creatures) if (c.rag.rideCar === car) meetBody(c, a, reach, false);
  if (hit.c) rides(car.mover.vel, null);
  for (const { ents } of car.glass) meetPanels(game, a, reach, ents);
  only[0] = car;
  meetCars(game, only, a, reach);
  return nearest(a);
}

/** Writes `way`. The length is 0 where there is none. */
function setOut(a: Vector3, b: Vector3): number {
  hit.d = Number.POSITIVE_INFINITY;
  const length = way.subVectors(b, a).length();
  if (length < 1e-6) return 0;
  way.divideScalar(length);
  return length;
}

function nearest(a: Vector3): DroneHit | null {
  if (hit.d === Number.POSITIVE_INFINITY) return null;
  hit.p.copy(a).addScaledVector(way, hit.d);
  return hit;
}

function meet(d: number, n: Vector3): void {
  hit.d = d;
  hit.n.copy(n);
  hit.c = hit.moves = hit.on = null;
  hit.solid = hit.wire = false;
}

function rides(speed: Readonly<Vector3>, on: Object3D | null): void {
  hit.moves = speed;
  hit.on = on;
}

function meetBody(c: Creature, a: Vector3, reach: number, leaves: boolean): void {
  if (!mayMeet(c, a, way, reach)) return;
  const pick = c.pick(a, way, Math.min(reach, hit.d));
  if (!pick || pick.t >= hit.d || (leaves && pick.t === 0 && leadsOut(c, a))) return;
  meet(pick.t, normal.copy(way).negate());
  hit.c = c;
  hit.i = pick.particle;
}

/** Whether the way takes it farther from the skin, or less deep. */
function leadsOut(c: Creature, a: Vector3): boolean {
  return toSkin(c, inside.copy(a).addScaledVector(way, 0.01)) > toSkin(c, a);
}

/** m from a point to the nearest skin; below 0 within a body. Writes `away`, from the bone under that skin. */
function toSkin({ def, rag: { x, pickOff } }: Creature, p: Vector3): number {
  let least = Number.POSITIVE_INFINITY;
  for (let i = 0; i < def.PICK_CAPSULES.length; i++) {
    if (pickOff[i]) continue;
    const [a, b, radius] = def.PICK_CAPSULES[i];
    bone.start.fromArray(x, 3 * a);
    bone.end.fromArray(x, 3 * b);
    const middle = a === b ? bone.start : bone.closestPointToPoint(p, true, onBone);
    const d = middle.distanceTo(p) - radius;
    if (d >= least) continue;
    least = d;
    away.subVectors(p, middle);
  }
  return least;
}

/** Whoever has moved onto a drone pushes it off their skin. True where they have; p is moved. */
export function leaveBodies({ creatures }: Game, p: Vector3): boolean {
  let pushed = false;
  for (const c of creatures) {
    if (!mayMeet(c, p, UP, BODY)) continue;
    const deep = BODY - toSkin(c, p);
    if (deep <= 0) continue;
    p.addScaledVector(away.normalize(), deep);
    pushed = true;
  }
  return pushed;
}

/** Fixed windows only crack: the world's own boxes stand behind them. */
function meetPanels({ doors }: Game, a: Vector3, reach: number, list: readonly Panel[] | null): void {
  const found = doors?.raycast(a, way, Math.min(reach, hit.d), list);
  if (!found || found.door.window || found.t >= hit.d) return;
  normal.copy(found.wn);
  if (normal.dot(way) > 0) normal.negate();
  meet(found.t, normal);
  const { attach } = found.door.door;
  if (attach?.mover) rides(attach.mover.vel, attach.body);
}

function meetCars({ rayVehicles }: Game, cars: readonly Car[], a: Vector3, reach: number): void {
  if (cars.length === 0) return;
  const found = rayVehicles?.(cars, a, way, Math.min(reach, hit.d));
  if (found && found.t < hit.d) {
    meet(found.t, found.wn);
    rides(found.moves, found.part === 'door' ? null : found.car.body);
  }
  for (const car of cars) {
    if (car.pos.distanceToSquared(a) > (car.spec.len / 2 + CABIN) ** 2) continue;
    const t = car.raySolids(a, way, Math.min(reach, hit.d), normal);
    if (t < 0 || t >= hit.d) continue;
    meet(t, normal);
    rides(car.mover.vel, car.body);
    hit.solid = true;
  }
}

/** The whole drone on its way from p0 to p1, with its wires or its barrel along the look `fw`. Shared as by `cast`. */
export function probe(
  game: Game,
  { kind, K, quat }: Shape,
  p0: Vector3,
  p1: Vector3,
  fw: Vector3,
): DroneHit | null {
  return (
    (K.wire && probeWires(game, p0, p1, fw)) ||
    (kind === 'rifle' && probeBarrel(game, p0, p1, fw)) ||
    probeBody(game, p0, p1) ||
    probeArms(game, K.fs, quat, p0, p1)
  );
}

/** Its body and arms alone, where a vehicle or a machine sees it come from p0 to p1. */
export function probeMoving(
  game: Game,
  { K, quat }: Shape,
  by: Car | Mover,
  p0: Vector3,
  p1: Vector3,
): DroneHit | null {
  side.set(ARM * K.fs, 0, 0).applyQuaternion(quat);
  for (const k of [0, 1, -1]) {
    from.copy(p0).addScaledVector(side, k);
    to.copy(p1).addScaledVector(side, k);
    const found = by instanceof Mover ? castAtMachine(by, from, to) : castAtVehicle(game, by, from, to);
    if (found) return found;
  }
  return null;
}

function probeWires(game: Game, p0: Vector3, p1: Vector3, fw: Vector3): DroneHit | null {
  tip.copy(p0).addScaledVector(fw, WIRE);
  const found = cast(game, p0, tip) ?? cast(game, tip, ahead.subVectors(p1, p0).add(tip));
  if (found) found.wire = true;
  return found;
}

/** Only on the way in: a muzzle that touches a wall must not hold the drone there. */
function probeBarrel(game: Game, p0: Vector3, p1: Vector3, fw: Vector3): DroneHit | null {
  const found = cast(game, p1, tip.copy(p1).addScaledVector(fw, BARREL), true);
  return found && found.n.dot(ahead.subVectors(p1, p0)) < 0 ? found : null;
}

/** The camera sits ahead of the middle: nearer to a wall it would look through it. */
function probeBody(game: Game, p0: Vector3, p1: Vector3): DroneHit | null {
  const length = ahead.subVectors(p1, p0).length();
  return length > 1e-6 ? cast(game, p0, ahead.multiplyScalar(BODY / length).add(p1), true) : null;
}

function probeArms(game: Game, fs: number, quat: Quaternion, p0: Vector3, p1: Vector3): DroneHit | null {
  side.set(ARM * fs, 0, 0).applyQuaternion(quat);
  return probeArm(game, p0, p1) ?? probeArm(game, p0, p1, side.negate());
}

/** An arm that was turned into a wall ends there: from inside, every way out would count as a hit. */
function probeArm(game: Game, p0: Vector3, p1: Vector3, arm = side): DroneHit | null {
  from.addVectors(p0, arm);
  if (!castAlong(game, p0, p1)) return null;
  const wall = cast(game, p0, from);
  if (wall) from.copy(p0).addScaledVector(arm, Math.max(0, wall.d - OFF_WALL) / arm.length());
  return castAlong(game, p0, p1);
}

/** From `from`, as far as p0 is from p1. */
const castAlong = (game: Game, p0: Vector3, p1: Vector3): DroneHit | null =>
  cast(game, from, to.subVectors(p1, p0).add(from), true);
