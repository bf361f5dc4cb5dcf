// contacts.ts: what a drone or its bomb touches on its way.

import { type Quaternion, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { mayMeet } from '../../body/creature/picking';
import type { Car } from '../../cars/car';
import type { Game } from '../../game';
import type { DroneKind, DroneRecord } from './kinds';

export interface DroneHit {
  readonly p: Vector3;
  readonly n: Vector3; // out of the surface, towards where the drone came from
  d: number; // m along the way
  c: Creature | null;
  i: number; // its particle
  car: Car | null;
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
  car: null,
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

/** The nearest thing between two points. The record is shared: copy what you keep. `leaves`: whoever is around `a` lets go. */
export function cast(game: Game, a: Vector3, b: Vector3, leaves = false): DroneHit | null {
  const length = way.subVectors(b, a).length();
  if (length < 1e-6) return null;
  way.divideScalar(length);
  const fraction = game.world.segmentDyn(a.x, a.y, a.z, b.x, b.y, b.z, normal);
  hit.d = Number.POSITIVE_INFINITY;
  if (fraction <= 1) meet(fraction * length, normal);
  const reach = length + BEHIND;
  meetBodies(game, a, reach, leaves);
  meetPanels(game, a, reach);
  meetCars(game, a, reach);
  if (hit.d === Number.POSITIVE_INFINITY) return null;
  hit.p.copy(a).addScaledVector(way, hit.d);
  return hit;
}

function meet(d: number, n: Vector3): void {
  hit.d = d;
  hit.n.copy(n);
  hit.c = hit.car = null;
  hit.solid = hit.wire = false;
}

function meetBodies({ creatures }: Game, a: Vector3, reach: number, leaves: boolean): void {
  for (const c of creatures) {
    if (!mayMeet(c, a, way, reach)) continue;
    const pick = c.pick(a, way, Math.min(reach, hit.d));
    if (!pick || pick.t >= hit.d || (leaves && pick.t === 0)) continue;
    meet(pick.t, normal.copy(way).negate());
    hit.c = c;
    hit.i = pick.particle;
  }
}

/** Fixed windows only crack: the world's own boxes stand behind them. */
function meetPanels({ doors }: Game, a: Vector3, reach: number): void {
  const found = doors?.raycast(a, way, Math.min(reach, hit.d));
  if (!found || found.door.window || found.t >= hit.d) return;
  normal.copy(found.wn);
  if (normal.dot(way) > 0) normal.negate();
  meet(found.t, normal);
}

function meetCars({ cars, rayVehicles }: Game, a: Vector3, reach: number): void {
  if (cars.length === 0) return;
  const found = rayVehicles?.(cars, a, way, Math.min(reach, hit.d));
  if (found && found.t < hit.d) {
    meet(found.t, found.wn);
    hit.car = found.car;
  }
  for (const car of cars) {
    if (car.pos.distanceToSquared(a) > (car.spec.len / 2 + CABIN) ** 2) continue;
    const t = car.raySolids(a, way, Math.min(reach, hit.d), normal);
    if (t < 0 || t >= hit.d) continue;
    meet(t, normal);
    hit.car = car;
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
