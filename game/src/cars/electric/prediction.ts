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
const normal = new Vector3();

/** Circles on the ground. */
export class Obstacles {
  n = 0;
  list = new Float64Array(3 * 64); // x, z and radius of each, m
  since = Number.NEGATIVE_INFINITY; // s of world time

  add(x: number, z: number, r: number): void {
    if (3 * this.n === this.list.length) {
      const more = new Float64Array(2 * this.list.length);
      more.set(this.list);
      this.list = more;
    }
    const o = 3 * this.n++;
    this.list[o] = x;
    this.list[o + 1] = z;
    this.list[o + 2] = r;
  }
}

export const halfWidth = ({ spec }: Car): number => spec.wid / 2;
export const halfLength = ({ spec }: Car): number => spec.len / 2 + LONGER;

export function gather({ car, obstacles }: EvTech): void {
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
    if (meetsCircle(car, obstacles, x, z, s, c, way) || meetsWall(car, x, z, s, c, way)) return t;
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
function meetsWall(car: Car, x: number, z: number, s: number, c: number, way: number): boolean {
  const { world } = car.game;
  const y = car.pos.y + PROBE.y;
  const ahead = way * (halfLength(car) - 0.15);
  const side = halfWidth(car) - 0.2;
  for (let k = -1; k <= 1; k++) {
    const px = x + c * k * side + s * ahead;
    const pz = z - s * k * side + c * ahead;
    if (world.sphere(px, y, pz, PROBE.r, normal) > 0) return true;
  }
  return false;
}
