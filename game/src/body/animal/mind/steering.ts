// steering.ts: how an animal gets to a point: by the grid's way, round what the grid doesn't know, and along walls.

import { Vector3 } from 'three';
import { FRACTION, flat } from '../../../core/maths';
import { uniform } from '../../../core/random';
import { floorAt } from '../../../world/floor';
import type { World } from '../../../world/world';
import { carDetour } from '../../mind/car-detour';
import { hasEdges, hopsLead, keepFromEdge, offFloor } from '../../mind/edges';
import { inCar, obstacleRay } from '../../mind/obstacles';
import { isOnCar, wayOffRoof } from '../../mind/off-roof';
import type { Animal } from '../animal';
import { DROP_MAX } from '../root-motion';
import type { AnimalBrain } from './animal-brain';

const SEES = 2.5; // m
const ROOM = 2; // m ahead that it is content with
const BETTER = 0.2; // m by which another way must be freer
const FAN = [0.6, -0.6, 1.2, -1.2, 1.8, -1.8] as const; // rad, positive to the left
const GRAZES = 0.6; // m to a wall along which it slides
const BRAKES = 6; // m/s2, of an animal 1 m high
const FOREFEET = 1.1; // x its height, m from its middle to where they land on a stroll
const CREEPS = 0.7; // m/s, however near a wall is
const STAYS = 5; // s, on a roof that is too high for it
const LEAP = 1; // m past a car's edge, where it would still feel for obstacles inside the car
const LEAPS = 1.5; // x the root of the height, m/s: slower off a bonnet it would fall on its nose

const goal = new Vector3();
const corner = new Vector3(); // of a vehicle
const way = new Vector3();
const normal = new Vector3();

export function steer(b: AnimalBrain, dest: Vector3, speed: number, arrive: number, brake: boolean): boolean {
  const { a } = b;
  const { root, Z } = a.loco;
  const d = flat(dest.x - root.x, dest.z - root.z);
  if (d < arrive) return true;
  const onCar = isOnCar(a, root, LEAP);
  const course = leadsDown(a, dest) ? dest : a.game.nav.waypoint(a, root, dest, goal);
  const next = onCar ? course : carDetour(b, a, root, course, corner);
  way.set(next.x - root.x, 0, next.z - root.z);
  if (way.lengthSq() < 1e-6) way.set(dest.x - root.x, 0, dest.z - root.z);
  way.normalize();
  let most = brake ? Math.min(speed, 0.5 + 1.5 * d) : speed;
  if (!onCar) {
    avoid(b, Math.min(ROOM, d));
    if (found.ahead < GRAZES) slide(b);
    most = Math.min(most, found.fastest);
  } else if (a.loco.mode === 'stand') most = Math.max(most, LEAPS * Math.sqrt(Z.H));
  a.want.copy(way).multiplyScalar(most);
  if (a.state !== 'burning' && hasEdges(a.world, root)) {
    keepFromEdge(a, root, FOREFEET * Z.H, BRAKES * Math.sqrt(Z.H));
  }
  return false;
}

/** Straight off what it stands on, or along it: the grid knows only the floor below. */
const leadsDown = ({ loco: { root, Z }, world }: Animal, { x, z }: Vector3): boolean =>
  offFloor(world, root) && hopsLead(world, root, x, z, DROP_MAX * Z.H);

/** m that are free, turned by `angle` from the way. */
function free({ a }: AnimalBrain, angle: number, far = SEES): number {
  const { root, Z } = a.loco;
  const stands = Math.max(0, root.y - floorAt(a.world, root.x, root.z)); // m over the floor, on a bridge
  const s = Math.sin(angle);
  const c = Math.cos(angle);
  const x = way.x * c + way.z * s;
  const z = way.z * c - way.x * s;
  return Math.min(far, obstacleRay(a.game, root.x, root.z, x, z, far, normal, stands + 0.5 * Z.H, 0.5));
}

/** What `avoid` has found out. */
const found = {
  ahead: FRACTION, // m that are free on the way
  fastest: FRACTION, // m/s, from which it still stops before a wall
};

/** Turns the way to a side that is freer. */
function avoid(b: AnimalBrain, need: number): void {
  const { def, loco } = b.a;
  const rootH = Math.sqrt(loco.Z.H);
  const stops = flat(loco.vel.x, loco.vel.z) ** 2 / (2 * BRAKES * rootH);
  const far = Math.max(SEES, def.reach + stops + 1);
  let best = free(b, 0, far);
  const ahead = best >= far ? Number.POSITIVE_INFINITY : Math.max(0, best - def.reach);
  found.fastest = Math.max(CREEPS, Math.sqrt(2 * BRAKES * rootH * ahead));
  found.ahead = best;
  if (best >= need) return;
  let turn = 0;
  for (let n = 0; n < FAN.length && best < SEES; n++) {
    const room = free(b, FAN[n]);
    if (room <= best + BETTER) continue;
    best = room;
    turn = FAN[n];
  }
  found.ahead = best;
  const s = Math.sin(turn);
  const c = Math.cos(turn);
  way.set(way.x * c + way.z * s, 0, way.z * c - way.x * s);
}

/** Along the wall that is there. */
function slide(b: AnimalBrain): void {
  if (free(b, 0) >= GRAZES) return; // looks for its normal
  const into = way.x * normal.x + way.z * normal.z;
  way.x -= 1.15 * into * normal.x;
  way.z -= 1.15 * into * normal.z;
  way.normalize();
}

export function wander(b: AnimalBrain, pos: Vector3, r0: number): void {
  const { game, loco, world } = b.a;
  if (isOnCar(b.a, loco.root)) {
    b.hasDest = wayOffRoof(b.a, pos, b.dest, DROP_MAX * loco.Z.H);
    if (!b.hasDest) b.idle = STAYS;
    return;
  }
  for (let n = 0; n < 10; n++) {
    const angle = uniform(0, 2 * Math.PI);
    const d = uniform(0.5 * r0, 1.5 * r0);
    const x = pos.x + d * Math.sin(angle);
    const z = pos.z + d * Math.cos(angle);
    if (world.blocked(x, z, 0.6) || byPit(world, x, z) || inCar(game, x, z, 0.8)) continue;
    b.dest.set(x, 0, z);
    b.hasDest = true;
    return;
  }
}

const AWAY = 0.8; // m

const byPit = (world: World, x: number, z: number): boolean =>
  !!world.holes &&
  (world.inHole(x - AWAY, z) ||
    world.inHole(x + AWAY, z) ||
    world.inHole(x, z - AWAY) ||
    world.inHole(x, z + AWAY));
