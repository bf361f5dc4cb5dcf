// walls.ts: keeps a car out of the map's boxes. What reaches less far up into its underside than into its side lifts
// it instead; what hits it low and hard may roll it over.

import { Vector3 } from 'three';
import { clamp, FRACTION } from '../../core/maths';
import { chance } from '../../core/random';
import type { World } from '../../world/world';
import type { Car } from '../car';
import { pressEnd } from '../shell/dents';
import { type Contact, contact } from './outline';

const CLEARANCE = 0.35; // m: lower steps are the wheels' affair
const BOUNCE = 0.1;
const HARMLESS = 2.5; // m/s
const HEAD_ON = 0.9; // cosine between its way and a wall that presses its whole end flat
export const HIT_PAUSE = 0.12; // s between two damages

const near = new Int32Array(128);
const axes = Float64Array.of(1, 0, 0, 1, 0, 1, 1, 0); // x and z: the world's two, ahead, to the left
const center = new Vector3();
const v = new Vector3();
const touch: Contact = { lx: 0, lz: 0, nlx: 0, nlz: 0, wx: 0, wz: 0 };

// Kept here, since a number that is handed on may cost memory each time
const body = { base: FRACTION, roof: FRACTION }; // m
const box = { dx: FRACTION, dz: FRACTION, halfX: FRACTION, halfZ: FRACTION }; // from its middle to the car's, m

/** Where it reaches deepest into the underside, m ahead of the car's middle. */
const edge = { z: FRACTION };

/** How the box overlaps the outline: by how much, and which way out is the shortest. */
const overlap = { depth: FRACTION, nx: FRACTION, nz: FRACTION };

export function meetWalls(car: Car, world: World, base = car.pos.y, roof = car.pos.y + car.spec.y1): void {
  body.base = base;
  body.roof = roof;
  car._center(center);
  const r = car._ha() + 0.3;
  const [x0, z0] = [Math.floor(center.x - r), Math.floor(center.z - r)]; // whole metres cost no memory
  const count = world.boxesIn(x0, z0, Math.ceil(center.x + r), Math.ceil(center.z + r), near);
  for (let i = 0; i < count; i++) meetBox(car, world.boxes, near[i] * 6);
}

function meetBox(car: Car, boxes: Float32Array, k: number): void {
  const top = boxes[k + 4];
  if (top <= lowest(car) || boxes[k + 1] >= body.roof) return;
  if (!overlaps(car, boxes, k)) return;
  const below = top - underside(car, boxes, k);
  if (below <= 0) return;
  if (below < overlap.depth && !car.tumble) {
    carry(car, below);
    return;
  }
  const { nx, nz, depth } = overlap;
  car.pos.x += nx * depth;
  car.pos.z += nz * depth;
  car.vel(v);
  const closing = -(v.x * nx + v.z * nz);
  if (closing <= 0) return;
  car.setVel(v.x + (1 + BOUNCE) * closing * nx, v.z + (1 + BOUNCE) * closing * nz);
  if (closing < HARMLESS || car._hitCD > 0) return;
  car._hitCD = HIT_PAUSE;
  dent(car, boxes, k, closing);
}

/** No box that ends lower can touch its underside, however it is tilted. */
function lowest({ pitch, spec }: Car): number {
  return body.base + CLEARANCE - (Math.abs(pitch) * spec.len) / 2;
}

/** Lowest point of the underside over a box. A car that rolls over is as low everywhere as it is somewhere. */
function underside(car: Car, boxes: Float32Array, k: number): number {
  if (car.tumble) return body.base + CLEARANCE;
  const { pos, ext, pitch } = car;
  const fx = axes[4];
  const fz = axes[5];
  const { halfX, halfZ } = box;
  const ahead = (boxes[k] + halfX - pos.x) * fx + (boxes[k + 2] + halfZ - pos.z) * fz;
  const reach = halfX * Math.abs(fx) + halfZ * Math.abs(fz);
  edge.z = pitch > 0 ? Math.max(-ext.b, ahead - reach) : Math.min(car._ef(), ahead + reach);
  return body.base + CLEARANCE + pitch * edge.z;
}

/** An edge lifts the underside by so many metres, and the car tips over it. */
function carry(car: Car, by: number): void {
  const { mass, iPitch } = car.spec;
  const { z } = edge;
  const gives = 1 / mass + z ** 2 / iPitch; // 1/kg, there
  const falls = Math.max(0, -car.vy - z * car.pitchV);
  const up = 1 / (mass * gives);
  const round = z / (iPitch * gives);
  car.pos.y += up * by;
  car.vy += up * falls;
  car.pitch += round * by;
  car.pitchV += round * falls;
}

/** Separating axes: the world's two and the car's two. False when one of them parts box and car. */
function overlaps(car: Car, boxes: Float32Array, k: number): boolean {
  car._center(center);
  const s = Math.sin(car.heading);
  const c = Math.cos(car.heading);
  axes[4] = s;
  axes[5] = c;
  axes[6] = c;
  axes[7] = -s;
  box.halfX = (boxes[k + 3] - boxes[k]) / 2;
  box.halfZ = (boxes[k + 5] - boxes[k + 2]) / 2;
  box.dx = center.x - boxes[k] - box.halfX;
  box.dz = center.z - boxes[k + 2] - box.halfZ;
  overlap.depth = Number.POSITIVE_INFINITY;
  return alongAxis(car, 0) && alongAxis(car, 2) && alongAxis(car, 4) && alongAxis(car, 6);
}

function alongAxis(car: Car, i: number): boolean {
  const ax = axes[i];
  const az = axes[i + 1];
  const ahead = Math.abs(axes[4] * ax + axes[5] * az);
  const aside = Math.abs(axes[6] * ax + axes[7] * az);
  const reach = car._ha() * ahead + (car.spec.wid / 2) * aside;
  const d = box.dx * ax + box.dz * az;
  const depth = reach + box.halfX * Math.abs(ax) + box.halfZ * Math.abs(az) - Math.abs(d);
  if (depth <= 0) return false;
  if (depth >= overlap.depth) return true;
  const way = d < 0 ? -1 : 1;
  overlap.depth = depth;
  overlap.nx = way * ax;
  overlap.nz = way * az;
  return true;
}

function dent(car: Car, boxes: Float32Array, k: number, closing: number): void {
  const { pos, spec } = car;
  const { nx, nz } = overlap;
  const x = clamp(pos.x, boxes[k], boxes[k + 3]);
  const z = clamp(pos.z, boxes[k + 2], boxes[k + 5]);
  contact(car, x, z, -nx, -nz, touch);
  const bottom = Math.max(boxes[k + 1] - pos.y, 0.25);
  const ly = clamp(spec.hitY, bottom, Math.max(bottom, Math.min(boxes[k + 4] - pos.y, spec.y1)));
  const middle = -(box.dx * axes[6] + box.dz * axes[7]); // of the box, m to the car's left
  const reach = box.halfX * Math.abs(axes[6]) + box.halfZ * Math.abs(axes[7]);
  const { nlx, nlz } = touch;
  car.crash(touch.lx, ly, touch.lz, -nlx, 0, -nlz, (0.0034 * closing ** 2) / spec.stiff, closing);
  if (Math.abs(nlz) > HEAD_ON) pressEnd(car, nlz > 0 ? 1 : -1, middle - reach, middle + reach);
  if (car.tumble || spec.moto || !tripsOver(car, boxes[k + 4] - body.base, closing)) return;
  car.trip(v.set(-nx * closing, 0, -nz * closing));
}

/** Only something low, and rather from the side than head-on. */
function tripsOver({ spec }: Car, height: number, closing: number): boolean {
  if (height >= spec.hcg + 0.45) return false;
  const sideways = Math.abs(touch.nlx) > 1.2 * Math.abs(touch.nlz);
  const p = sideways ? clamp((closing - 6.5) / 10, 0, 0.8) : clamp((closing - 14) / 20, 0, 0.35);
  return chance(spec.bus ? 1.4 * p : p);
}
