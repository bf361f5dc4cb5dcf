// prediction.ts: where an electric car will be in the next seconds, and when it first touches somebody or something.
// Everything else is taken to stand still.

import { Vector3 } from 'three';
import { G } from '../../core/gravity';
import { clamp } from '../../core/maths';
import type { Car } from '../car';
import type { EvTech } from './ev-tech';

export const DECEL = 9.3; // m/s2 of full braking
const STEP = 0.08; // s
const GRIP = 0.85; // of a kind that names none
const LONGER = 0.05; // m at either end
const RANGE = 40; // m
const FRESH = 0.04; // s of world time that what was gathered still holds
const PROBE = { y: 0.65, r: 0.22 }; // m, of walls: over the car's base
const BESIDE = 0.25; // m round the car within which somebody is not ahead of it

const at = new Vector3();
const near = new Int32Array(1024); // boxes in reach; with more of them, all are looked through

/** What the car may run into, as seen from above. */
export class Obstacles {
  since = Number.NEGATIVE_INFINITY; // s of world time
  n = 0;
  list = new Float64Array(3 * 64); // x, z and radius of each circle, m
  walls = 0;
  boxes = new Float64Array(5 * 64); // x0, z0, x1, z1, and the square of how near a probe may come

  add(x: number, z: number, r: number): void {
    if (3 * this.n === this.list.length) this.list = doubled(this.list);
    const o = 3 * this.n++;
    this.list[o] = x;
    this.list[o + 1] = z;
    this.list[o + 2] = r;
  }
}

function doubled(list: Float64Array): Float64Array<ArrayBuffer> {
  const more = new Float64Array(2 * list.length);
  more.set(list);
  return more;
}

export const halfWidth = ({ spec }: Car): number => spec.wid / 2;
export const halfLength = ({ spec }: Car): number => spec.len / 2 + LONGER;

/** For a look of T s ahead. */
export function gather({ car, obstacles }: EvTech, T: number): void {
  const { game, pos } = car;
  if (game.simTime - obstacles.since <= FRESH) return;
  obstacles.since = game.simTime;
  obstacles.n = 0;
  const { creatures, player, cars } = game;
  for (let i = 0; i < creatures.length; i++) {
    const { rag, def, ride, inCab } = creatures[i];
    if (ride || inCab || rag.rideCar) continue;
    const o = 3 * def.ROOT;
    const x = rag.x[o];
    const z = rag.x[o + 2];
    if (isNear(pos, x, z) && !isBeside(car, x, z)) obstacles.add(x, z, def.kind === 'animal_s' ? 0.15 : 0.2);
  }
  if (!player.vehicle && isNear(pos, player.position.x, player.position.z)) {
    obstacles.add(player.position.x, player.position.z, 0.2);
  }
  for (let i = 0; i < cars.length; i++) {
    const other = cars[i];
    if (other !== car && other.group.visible && isNear(pos, other.pos.x, other.pos.z))
      addCar(obstacles, other);
  }
  gatherWalls(car, obstacles, Math.ceil(Math.abs(car.speed) * T + car.spec.len));
}

/** Asked for here, since a question for each probe would cost memory. */
function gatherWalls({ game: { world }, pos }: Car, obstacles: Obstacles, reach: number): void {
  const x = Math.round(pos.x);
  const z = Math.round(pos.z);
  const found = world.boxesIn(x - reach, z - reach, x + reach, z + reach, near);
  const all = found === near.length;
  const count = all ? world.boxCount : found;
  const y = pos.y + PROBE.y;
  obstacles.walls = 0;
  for (let i = 0; i < count; i++) {
    const k = 6 * (all ? i : near[i]);
    const beyond = Math.max(0, world.boxes[k + 1] - y, y - world.boxes[k + 4]);
    if (beyond >= PROBE.r) continue;
    if (world.boxes[k] > x + reach || world.boxes[k + 3] < x - reach) continue;
    if (world.boxes[k + 2] > z + reach || world.boxes[k + 5] < z - reach) continue;
    if (5 * obstacles.walls === obstacles.boxes.length) obstacles.boxes = doubled(obstacles.boxes);
    const o = 5 * obstacles.walls++;
    obstacles.boxes[o] = world.boxes[k];
    obstacles.boxes[o + 1] = world.boxes[k + 2];
    obstacles.boxes[o + 2] = world.boxes[k + 3];
    obstacles.boxes[o + 3] = world.boxes[k + 5];
    obstacles.boxes[o + 4] = PROBE.r ** 2 - beyond ** 2;
  }
}

const isNear = (pos: Vector3, x: number, z: number): boolean =>
  (x - pos.x) ** 2 + (z - pos.z) ** 2 < RANGE ** 2;

/** Who touches the car already would hold it for good. */
function isBeside({ pos, inv, spec }: Car, x: number, z: number): boolean {
  at.set(x, pos.y, z).applyMatrix4(inv);
  return Math.abs(at.x) < spec.wid / 2 + BESIDE && Math.abs(at.z) < spec.len / 2 + BESIDE;
}

/** A row of circles along its middle. */
function addCar(obstacles: Obstacles, { pos, heading, spec: { len, wid } }: Car): void {
  const r = wid / 2;
  const count = Math.max(2, Math.round((1.5 * len) / wid));
  const gap = (len - wid) / (count - 1);
  for (let i = 0; i < count; i++) {
    const along = i * gap - len / 2 + r;
    obstacles.add(pos.x + Math.sin(heading) * along, pos.z + Math.cos(heading) * along, r);
  }
}

/**
 * Seconds until the first contact, T when there is none before that. `steer`: -1..1, to the left. `poses` takes x, z,
 * heading and time of every step.
 */
export function foresee(
  { car, obstacles }: EvTech,
  steer: number,
  brakes: boolean,
  T: number,
  poses: number[] | null = null,
): number {
  const { spec } = car;
  const lock = (steer * spec.maxSteer) / (1 + 0.07 * Math.abs(car.speed));
  const most = (spec.latG ?? GRIP) * G;
  let { x, z } = car.pos;
  let { heading, speed: v, steer: angle } = car;
  for (let t = STEP; t <= T + 1e-6; t += STEP) {
    angle += 0.32 * (lock - angle);
    if (brakes) v = Math.sign(v) * Math.max(0, Math.abs(v) - DECEL * STEP);
    const limit = most / Math.max(1, Math.abs(v));
    heading += clamp((v * Math.tan(angle)) / spec.wb, -limit, limit) * STEP;
    const s = Math.sin(heading);
    const c = Math.cos(heading);
    x += v * s * STEP;
    z += v * c * STEP;
    poses?.push(x, z, heading, t);
    if (v === 0) return T;
    const way = Math.sign(v);
    if (meetsCircle(car, obstacles, x, z, s, c, way) || meetsWall(car, obstacles, x, z, s, c, way)) return t;
  }
  return T;
}

/** Not with its trailing quarter. */
function meetsCircle(
  car: Car,
  { list, n }: Obstacles,
  x: number,
  z: number,
  s: number,
  c: number,
  way: number,
): boolean {
  const hw = halfWidth(car);
  const hl = halfLength(car);
  for (let o = 0; o < 3 * n; o += 3) {
    const dx = list[o] - x;
    const dz = list[o + 1] - z;
    const r = list[o + 2];
    const along = dx * s + dz * c;
    if (Math.abs(along) < hl + r && along * way > -hl / 2 && Math.abs(dx * c - dz * s) < hw + r) return true;
  }
  return false;
}

/** With either corner or the middle of its leading end. */
function meetsWall(
  car: Car,
  { boxes, walls }: Obstacles,
  x: number,
  z: number,
  s: number,
  c: number,
  way: number,
): boolean {
  const ahead = way * (halfLength(car) - 0.15);
  const side = halfWidth(car) - 0.2;
  const mx = x + s * ahead;
  const mz = z + c * ahead;
  const reach = (side + PROBE.r) ** 2;
  for (let o = 0; o < 5 * walls; o += 5) {
    if (away2(boxes, o, mx, mz) >= reach) continue;
    for (let k = -side; k <= side; k += side) {
      if (away2(boxes, o, mx + c * k, mz - s * k) < boxes[o + 4]) return true;
    }
  }
  return false;
}

/** m2 on the ground from a spot to a box. */
function away2(boxes: Float64Array, o: number, x: number, z: number): number {
  const dx = Math.max(0, boxes[o] - x, x - boxes[o + 2]);
  const dz = Math.max(0, boxes[o + 1] - z, z - boxes[o + 3]);
  return dx * dx + dz * dz;
}
