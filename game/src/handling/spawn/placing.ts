// placing.ts: finds the place that the player points at: a floor with room above it, the water, or a free seat.

import { Vector3 } from 'three';
import type { Car } from '../../cars/car';
import type { CarSeat } from '../../cars/specs/spec';
import type { Game } from '../../game';
import { liesOn } from '../../player/seats';
import type { SeatPoint } from '../../ports';
import type { Seat } from '../../world/course';
import { floorBefore } from '../../world/floor';
import type { World } from '../../world/world';
import { doorAhead } from '../reach';
import { hasHeadroom, toFreePlace } from './free-place';
import type { SpawnKind } from './kinds';

/** A vehicle with room for passengers, and one of its seats. */
export interface Ride {
  readonly car: Car;
  readonly sl: CarSeat;
}

/** Where the next body goes. */
export class Place {
  readonly p = new Vector3(); // m, under the feet
  heading = 0; // rad
  valid = false;
  seat: Seat | null = null;
  ride: Ride | null = null;
  low = false; // the seat is a car's, close to its floor
}

const REACH = 35; // m
const NOWHERE = 12; // m ahead, where nothing is in reach
const FLAT = 0.7; // least height of a ground's normal
const SPLASH = 0.25; // m above the water, from where a body falls in
const LAP = 0.3; // m above a seat, where it is pointed at
const BESIDE = 0.4; // m between the crosshair and that point
const BEHIND = 0.5; // m behind what is aimed at: a chair's own back may hide its seat, a wall must not

const normal = new Vector3();
const lap = new Vector3();
const carSeat: SeatPoint = { x: 0, y: 0, z: 0, fx: 0, fz: 1 };

export function findPlace(
  game: Game,
  eye: Vector3,
  ahead: Vector3,
  kind: SpawnKind,
  out: Place,
  seats = true,
): void {
  const { p } = out;
  out.seat = out.ride = null;
  out.low = false;
  const t = aimedGround(game, eye, ahead, kind, out);
  if (seats && pickSeat(game, eye, ahead, Math.min(REACH, t + BEHIND), out)) return;
  if (out.valid) out.valid = toFreePlace(game, p, kind);
  out.heading = Math.atan2(eye.x - p.x, eye.z - p.z); // faces the player
}

/** Returns how far away the surface is, Infinity without one. */
function aimedGround(game: Game, o: Vector3, d: Vector3, kind: SpawnKind, out: Place): number {
  const { world } = game;
  const { p } = out;
  const solid = world.raycast(o.x, o.y, o.z, d.x, d.y, d.z, REACH, normal);
  const ground = Math.min(solid, world.toWater(o, d, REACH));
  const t = doorAhead(game, o, d, Math.min(ground, REACH));
  if (t >= REACH) {
    p.set(o.x + NOWHERE * d.x, 0, o.z + NOWHERE * d.z);
    out.valid = false;
    return Number.POSITIVE_INFINITY;
  }
  p.copy(o).addScaledVector(d, t);
  if (t < ground) {
    out.valid = false;
    return t;
  }
  out.valid = t === solid && normal.y > FLAT && hasHeadroom(world, p, kind);
  if (!world.inHole(p.x, p.z)) return t;
  const { water } = world.pool;
  if (water < p.y - REACH)
    out.valid = false; // a pit without any
  else if (!out.valid || p.y <= water + 0.05) {
    p.y = water + SPLASH;
    out.valid = true;
  }
  return t;
}

// ---- seats

/** Takes the nearest free seat that is pointed at, if there is one. */
function pickSeat(game: Game, o: Vector3, d: Vector3, reach: number, out: Place): boolean {
  let nearest = reach;
  for (const car of game.cars) {
    const sl = car.seatOnRay(o, d, nearest);
    if (!sl) continue;
    car.seatWorld(sl, carSeat);
    const away = Math.hypot(carSeat.x - o.x, carSeat.y - o.y, carSeat.z - o.z);
    if (away >= nearest) continue;
    nearest = away;
    out.ride = { car, sl };
  }
  for (const seat of game.world.seats) {
    const t = alongRay(seat, o, d);
    if (t > nearest || !isFree(game, seat)) continue;
    nearest = t;
    out.seat = seat;
  }
  if (out.seat) sitOnSeat(game.world, out.seat, out);
  else if (out.ride) sitInCar(out.ride, out);
  return (out.seat ?? out.ride) !== null;
}

/** How far along the ray a seat lies, Infinity where the ray passes it by. */
function alongRay({ x, y, z }: Seat, o: Vector3, d: Vector3): number {
  lap.set(x, y + LAP, z).sub(o);
  const t = lap.dot(d);
  return t >= 0.3 && lap.lengthSq() - t * t <= BESIDE ** 2 ? t : Number.POSITIVE_INFINITY;
}

function isFree({ creatures }: Game, seat: Seat): boolean {
  if (seat.player || (seat.by && creatures.includes(seat.by))) return false;
  return !creatures.some((c) => liesOn(c, seat));
}

function sitOnSeat(world: World, seat: Seat, out: Place): void {
  out.ride = null;
  out.p.set(seat.x, floorBefore(world, seat), seat.z);
  out.heading = Math.atan2(seat.fx, seat.fz);
  out.valid = true;
}

function sitInCar({ car, sl }: Ride, out: Place): void {
  carSeat.low = 0;
  car.seatWorld(sl, carSeat);
  out.p.set(carSeat.x, carSeat.floorY ?? carSeat.y, carSeat.z);
  out.heading = car.heading;
  out.low = carSeat.low !== 0;
  out.valid = true;
}
